import type { Leave } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, nowISO, today } from "../../base/dates";
import { $, write } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { isPM } from "../../core/access";
import { politeName, staffOf } from "../../core/people";
import { add, saveText } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import {
  type Annual,
  annualOf,
  HALF_LABEL,
  leaveWarning,
  lookAtDeciders,
  lvFirstStep,
  lvNotify,
  lvStatus,
  slashDay,
} from "../../domain/team/leave";
import { approverOf } from "../../domain/team/org";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { dayIn, wireDates } from "../../ui/fields/date-fields";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { option } from "../../ui/fields/options";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { daysLeft } from "./balances";
import { leaveText } from "./leave-words";

const KINDS = ["연차", "반차", "긴급 휴가", "공가"] as const satisfies Leave["kind"][];

const HALVES = Object.entries(HALF_LABEL).map(([value, label]) => ({ value, label }));

function balance(annual: Annual | null): Markup {
  if (!annual) return nothing;
  const { total, nextAt, nextAmount, years, months } = annual;
  const service = years ? `${years + 1}년차` : `${months + 1}개월차`;
  const about = !total && nextAt ? `${slashDay(nextAt)} 부터 ${nextAmount}일` : `/ ${total}일 · ${service}`;
  return html`<p class="row left-days"><span class="note">남은 연차</span>${daysLeft(annual, "t-a")}<span class="note">${about}</span></p>`;
}

async function send(entered: Leave): Promise<void> {
  if (entered.status === "ok") {
    toast(saveText(await add("leaves", entered), `${leaveText(entered)} 등록했어요`));
    return;
  }
  const [outcome] = await Promise.all([add("leaves", entered), lookAtDeciders(entered.staff)]);
  // The server says where it begins.
  const leave = find("leaves", entered.id) ?? entered;
  // Nobody is asked to approve what the server has refused.
  if (outcome !== "refused")
    lvNotify(leave, `연차 신청 · ${staffOf(leave.staff).name}`, `${leaveText(leave)} · 승인이 필요해요`);
  const next = lvStatus(leave) === "wait1" ? politeName(approverOf(leave.staff)) : "대표";
  toast(saveText(outcome, `${leaveText(leave)} 신청했어요 · ${next} 승인을 기다려요`));
}

function view(annual: Annual | null): Markup {
  const soonest = addDays(today(), 7);
  const people = DB.staff.map(({ id, name }) => option(id, name, S.me));
  return html`<form novalidate>
    <h2 class="mdl-t">휴가 신청</h2>
    <p class="mdl-s">최소 1주일 전에 신청해 주세요. 팀 근무표에 함께 표시돼요.</p>
    ${balance(annual)}
    ${isPM() && html`<label><span class="lbl">대상</span><select class="field pick" name="staff">${people}</select></label>`}
    <span class="lbl">종류</span>${chips(
      "kind",
      KINDS.map((value) => ({ value, label: value })),
      KINDS[0],
    )}
    <p class="hint">병가·경조사는 <b>긴급 휴가</b>로 신청해 주세요. 사유는 PM에게만 보여요.</p>
    <div id="lv-half" hidden><span class="lbl">반차 시간대</span>${chips("half", HALVES, "am")}</div>
    <div class="two">
      <label><span class="lbl" id="lv-from">시작일</span><input type="date" class="field" name="from" max="9999-12-31" value="${soonest}" data-focus></label>
      <label id="lv-to"><span class="lbl">종료일</span><input type="date" class="field" name="to" max="9999-12-31" value="${soonest}"></label>
    </div>
    <label><span class="lbl">사유 <span class="note">선택 · 본인과 PM만 볼 수 있어요</span></span><input class="field" name="note" maxlength="500" autocomplete="off" placeholder="예: 가족 행사"></label>
    <p class="hint t-warn" id="lv-warn" role="status"></p>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">신청</button></div>
  </form>`;
}

/** Asks for days off; a PM enters them, for anybody. */
export function leaveModal(): void {
  const annual = annualOf(S.me);
  const sheet = openModal(view(annual), true);
  const from = $<HTMLInputElement>("[name=from]", sheet);
  const to = $<HTMLInputElement>("[name=to]", sheet);
  if (!from || !to) return;

  // Until somebody has chosen the last day, it is the first one: a day off for tomorrow is no week.
  let hasEnd = false;
  const kind = (): Leave["kind"] => (chosenChips(sheet, "kind")[0] ?? KINDS[0]) as Leave["kind"];
  const asked = (): Pick<Leave, "kind" | "from" | "to"> => ({
    kind: kind(),
    from: from.value,
    to: (hasEnd && to.value) || from.value,
  });
  const follow = (): void => {
    const isHalf = kind() === "반차";
    if (isHalf) hasEnd = false;
    // Not while either is half written.
    const isBehind = !!dayIn(from) && dayIn(to) !== undefined && to.value < from.value;
    if (!hasEnd || isBehind) to.value = from.value;
    for (const [part, hidden] of [
      ["#lv-half", !isHalf],
      ["#lv-to", isHalf],
    ] as const)
      $(part, sheet)?.toggleAttribute("hidden", hidden);
    write($("#lv-from", sheet), isHalf ? "날짜" : "시작일");
    warn();
  };
  const warn = (): void => write($("#lv-warn", sheet), leaveWarning(asked(), annual));
  wireOneChip(sheet, "kind", follow);
  wireOneChip(sheet, "half");
  // Once it is written: on the way there, with the month alone, it may be a later day.
  wireDates(from, follow);
  from.addEventListener("input", warn);
  to.addEventListener("input", () => {
    hasEnd = true;
    warn();
  });
  warn();

  onSubmit(sheet, () => {
    const period = asked();
    if (!period.from) {
      toast("날짜를 정해주세요");
      return;
    }
    if (period.to < period.from) {
      toast("종료일이 시작일보다 빨라요");
      return;
    }
    const staff = (isPM() && fieldText(sheet, "staff")) || S.me;
    const leave = newRecord("leaves", {
      ...period,
      staff,
      status: isPM() ? "ok" : lvFirstStep(staff),
      half: period.kind === "반차" ? (chosenChips(sheet, "half")[0] as Leave["half"]) : null,
      note: fieldText(sheet, "note"),
      by: S.me,
      at: nowISO(),
    });
    closeModal();
    void send(leave);
  });
}

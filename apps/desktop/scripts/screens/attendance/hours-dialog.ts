import { newRecord } from "../../../../../contracts/new-record";
import { addDays } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { isPM } from "../../core/access";
import { changeMany, manyText } from "../../core/records/save-many";
import { DB, S } from "../../core/store";
import { ROSTER_DAYS, weekLabel } from "../../domain/team/roster";
import { thisWeek } from "../../domain/week";
import { personChips } from "../../pieces/people";
import { chips, chosenChips, wireManyChips, wireOneChip } from "../../ui/fields/chips";
import { onSubmit } from "../../ui/fields/form";
import { timeField } from "../../ui/fields/time-fields";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

interface HoursPreset {
  staff?: string;
  /** 0 Monday to 6 Sunday. */
  day?: number;
  /** The Monday of the one week they are for. Without one they repeat every week. */
  week?: string | null;
  start?: string;
  end?: string;
}

const REPEATS = [
  { value: "weekly", label: "매주 반복 · 정규" },
  { value: "once", label: "특정 주만 · 프리랜서" },
];

function view({ staff = S.me, day, week, start = "10:00", end = "19:00" }: HoursPreset): Markup {
  const monday = thisWeek();
  const next = addDays(monday, 7);
  const weeks = [
    { value: monday, label: `이번 주 · ${weekLabel(monday)}` },
    { value: next, label: `다음 주 · ${weekLabel(next)}` },
  ];
  const days = ROSTER_DAYS.map((label, at) => ({ value: String(at), label }));
  return html`<form novalidate>
    <h2 class="mdl-t">근무 추가</h2>
    <p class="mdl-s">요일·시간을 정하세요. 정규 근무는 매주 반복, 프리랜서는 특정 주만 선택하세요.</p>
    ${isPM() && html`<span class="lbl">팀원</span>${chips("staff", personChips(DB.staff), staff)}`}
    <span class="lbl">반복</span>${chips("repeat", REPEATS, week ? "once" : "weekly")}
    <div id="hr-week"${!week && html` hidden`}><span class="lbl">어느 주</span>${chips("week", weeks, week || monday)}</div>
    <span class="lbl">요일</span>${chips("days", days, day === undefined ? [] : String(day))}
    <div class="two">
      <label><span class="lbl">시작</span>${timeField(start, html`name="start"`)}</label>
      <label><span class="lbl">종료</span>${timeField(end, html`name="end"`)}</label>
    </div>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">추가</button></div>
  </form>`;
}

/** Adds working hours on one or several days of the week. */
export function scheduleModal(preset: HoursPreset = {}): void {
  const sheet = openModal(view(preset));
  wireOneChip(sheet, "staff");
  wireOneChip(sheet, "repeat", (value) => $("#hr-week", sheet)?.toggleAttribute("hidden", value !== "once"));
  wireOneChip(sheet, "week");
  // In the order in which they were chosen.
  let chosen = chosenChips(sheet, "days");
  wireManyChips(sheet, "days", (on) => {
    chosen = [...chosen.filter((one) => on.includes(one)), ...on.filter((one) => !chosen.includes(one))];
  });

  onSubmit(sheet, (field) => {
    const hours = { start: field("start"), end: field("end") };
    if (!chosen.length) {
      toast("요일을 하나 이상 선택하세요");
      return;
    }
    if (!hours.start || !hours.end || hours.start >= hours.end) {
      toast("시작·종료 시간을 확인하세요");
      return;
    }
    const isOnce = chosenChips(sheet, "repeat")[0] === "once";
    const blocks = chosen.map((one) =>
      newRecord("schedules", {
        ...hours,
        staff: chosenChips(sheet, "staff")[0] ?? preset.staff ?? S.me,
        day: Number(one),
        // A week shown that is neither of the two has no button, and stays chosen until one is pressed.
        week: isOnce ? (chosenChips(sheet, "week")[0] ?? preset.week ?? thisWeek()) : null,
      }),
    );
    closeModal();
    void changeMany((step) => step.add("schedules", blocks)).then((each) =>
      toast(manyText(each, { unit: "개" }, (count) => `근무 ${count}를 추가했어요`)),
    );
  });
}

import type { Brand, Task } from "../../../../contracts";
import { calledName } from "../../../../contracts/called";
import { cutText } from "../../../../contracts/values";
import { dayOf, today } from "../base/dates";
import { html, type Markup } from "../base/html";
import { dotted, 조사 } from "../base/korean";
import { DB, find, S } from "../core/store";
import { newBrand } from "../domain/brands/brands";
import type { Suggestion } from "../domain/intent/detect";
import { extractTask, ownWords, pickCommandLine } from "../domain/intent/names";
import { plain } from "../domain/sending/recipients";
import { parseWhen } from "../domain/tasks/parse-when";
import { newTask } from "../domain/tasks/task";
import { tellAssigned } from "../domain/tasks/tell";
import { leftMeanwhile } from "../domain/team/people";
import { mayAddBrand } from "../pieces/new-brand";
import { saveForm } from "../pieces/record-form";
import { onSubmit } from "../ui/fields/form";
import { option } from "../ui/fields/options";
import { timeField } from "../ui/fields/time-fields";
import { closeButton, openModal } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";

/** The one place where something found in a chat or a mail becomes a record: nothing does before somebody agrees. */

const WORDS: Record<Suggestion["kind"], { title: string; note: string }> = {
  task: { title: "업무로 추가", note: "내 업무 목록에 들어갑니다" },
  sched: { title: "일정으로 담기", note: "그 날짜에 배치됩니다" },
  crm: { title: "광고주로 추가", note: "고객관리에 새 리드로 등록됩니다" },
};
const QUOTED = 220;
const KEPT = 200;
const NAME = 120;

const brandFields = (name: string): Markup => html`
  <label><span class="lbl">브랜드 이름</span><input class="field" name="name" value="${name}" autocomplete="off" data-focus></label>
  <label><span class="lbl">담당자 <span class="note">선택</span></span><input class="field" name="contact" autocomplete="off" placeholder="예: 김민지 매니저"></label>`;

const taskFields = (isEvent: boolean, name: string, day: string, time: string | null): Markup => html`
  <label><span class="lbl">${isEvent ? "일정 이름" : "업무 이름"}</span><input class="field" name="name" value="${name}" autocomplete="off" data-focus></label>
  <div class="${time ? "three" : "two"}">
    <label><span class="lbl">담당</span><select class="field pick" name="owner">${DB.staff.map(({ id, name: person }) => option(id, person, S.me))}</select></label>
    <label><span class="lbl">${isEvent ? "날짜" : "기한"}</span><input type="date" class="field" name="day" max="9999-12-31" value="${day}"></label>
    ${time && html`<label><span class="lbl">몇 시</span>${timeField(time, html`name="time" data-later`)}</label>`}
  </div>`;

/** Who has written a letter: their address, and the advertiser whose it is. */
interface Sender {
  email?: string | undefined;
  crm?: string | undefined;
}

/**
 * Shows what was found in a message, and lets the person put it right. `at` is when the message was written: its
 * "내일" is the day after. `source` begins with "#" for a channel of the chat. A new advertiser keeps the address that
 * a mail came from: by it the conversation is found. A task belongs to the advertiser who has written, or else to the one
 * that its own name names, before the rest of the message. An agency writes for several from one address: there the named
 * one counts.
 */
export function sugConfirm(
  kind: Suggestion["kind"],
  text: string,
  who: string,
  at: string,
  source: string,
  found: string,
  { email = "", crm }: Sender = {},
): void {
  const { title, note } = WORDS[kind];
  const message = text.replace(/\s+/g, " ").trim();
  const written = dayOf(at);
  const own = ownWords(text);
  const { start, due, crm: named } = parseWhen(own, written || undefined);
  // A signature names the office hours.
  const { time } = parseWhen(pickCommandLine(own), written || undefined);
  const kept = cutText(message, KEPT);
  const from = source || "대화";
  // In the chat it was a colleague who wrote of the brand, and an address is nobody's name.
  const fields =
    kind === "crm"
      ? brandFields(source.startsWith("#") ? "" : calledName(who))
      : taskFields(kind === "sched", cutText(found || extractTask(message), NAME), due ?? today(), time);
  const quoted = message.length > QUOTED ? `${cutText(message, QUOTED)}…` : message;
  const sheet = openModal(
    html`<form novalidate><h2 class="mdl-t">${title}</h2><p class="mdl-s">${note}</p>
    <div class="tip quote"><div><div class="note">${dotted(who, written)}</div>${quoted}</div></div>
    ${fields}
    <div class="mdl-f">${closeButton("아니요")}<button class="btn pri">${title}</button></div></form>`,
    true,
  );

  onSubmit(sheet, async (field) => {
    const name = field("name");
    if (!name) return toast("내용을 적어주세요");
    if (kind === "crm") {
      if (!(await mayAddBrand(name))) return;
      const seen = newBrand({
        email,
        memo: `${from}에서 발견 · ${kept}`,
        source: source || "chat",
        collectedAt: today(),
      });
      const edit = (brand: Brand): void => {
        Object.assign(brand, { brand: name, contact: field("contact") || "—" });
      };
      const words = [
        `${조사(name, "을")} 광고주로 추가했어요`,
        "서버가 받지 않아 추가하지 못했어요",
      ] as const;
      return saveForm(sheet, "crm", { seen, isNew: true }, edit, words);
    }
    const day = field("day") || today();
    // A task does not begin after its end, where another day was chosen.
    const begins = kind === "task" && start && start < day ? start : day;
    const owner = field("owner") || S.me;
    const left = await leftMeanwhile([owner]);
    if (left) return toast(left);
    const about = parseWhen(name).crm ?? named;
    const isTheirs = !!email && plain(find("crm", about)?.email) === plain(email);
    const seen: Task = newTask({
      text: name,
      owner,
      start: begins,
      due: day,
      time: field("time") || null,
      crm: isTheirs ? about : (crm ?? about),
      memo: `${from}에서: ${kept}`,
    });
    const place = kind === "sched" ? "일정에" : "업무에";
    const words = [`${place} 담았어요 · ${day.slice(5)}`, "서버가 받지 않아 담지 못했어요"] as const;
    const outcome = await saveForm(sheet, "tasks", { seen, isNew: true }, () => {}, words);
    if (outcome !== "refused") tellAssigned(name, [owner], `${day} 마감`);
  });
}

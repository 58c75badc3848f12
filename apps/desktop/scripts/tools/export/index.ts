import { dayInName } from "../../base/dates";
import { $$ } from "../../base/dom";
import { download as handOver } from "../../base/download";
import { messageOf } from "../../base/errors";
import { html, type Markup } from "../../base/html";
import { nf } from "../../base/numbers";
import { toCSV } from "../../base/table";
import { isPM } from "../../core/access";
import { fillHooks } from "../../core/hooks";
import { isUnread } from "../../core/records/sync";
import { lookingAt } from "../../core/store";
import { lookForNeverLeft } from "../../domain/sending/never-left";
import { icon } from "../../ui/drawing/icons";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { businessSheets } from "./business-sheets";
import { peopleSheets } from "./people-sheets";
import type { Sheet } from "./sheet";
import { workSheets } from "./work-sheets";

const { tasks, projects, files, channels, uploads } = workSheets;
const { crm, acts, rates, proposals, scripts, mails, influencers } = businessSheets;
const { attend, capacity, staff } = peopleSheets;

/** Every table that can be taken out, in the order in which they are offered. */
export const SHEETS: Readonly<Record<string, Sheet>> = {
  tasks,
  projects,
  crm,
  acts,
  attend,
  capacity,
  rates,
  proposals,
  scripts,
  mails,
  files,
  channels,
  influencers,
  uploads,
  staff,
};
const WITH_MAILS: readonly Sheet[] = [crm, acts, mails];
const FOR_PMS: readonly Sheet[] = [attend, capacity, staff];

/** The mark at the start tells spreadsheets that the text is no local encoding. */
export function download(name: string, text: string): boolean {
  try {
    handOver(name, `\uFEFF${text}`, "text/csv;charset=utf-8;");
    return true;
  } catch (error) {
    console.error("[내보내기]", messageOf(error));
    toast("내보내기에 실패했어요");
    return false;
  }
}

export async function exportSheet(key: string): Promise<void> {
  if (!Object.hasOwn(SHEETS, key)) return;
  const sheet = SHEETS[key] as Sheet;
  // Only the server knows which of the mails written down have never left.
  if (WITH_MAILS.includes(sheet)) await lookForNeverLeft();
  const { result, names } = lookingAt(sheet.build);
  // Nobody sees later that a table was taken out too early.
  if (names.some(isUnread)) {
    toast("아직 불러오는 자료가 있어요 — 잠시 뒤 다시 내보내 주세요");
    return;
  }
  const { h, r } = result;
  if (!r.length) {
    toast("내보낼 자료가 없습니다");
    return;
  }
  const name = `코바리_${sheet.n}_${dayInName()}.csv`;
  if (download(name, toCSV(h, r))) toast(`${sheet.n} ${r.length}행을 내보냈어요`);
}

const entry = ([key, { n, d, count }]: [string, Sheet]): Markup => html`
  <button type="button" class="opt" data-sheet="${key}">
    <span class="line-t">${n}</span><span class="note one">${d}</span>
    <span class="note right">${nf(count())}행</span>${icon("download", "s")}
  </button>`;

export function exportModal(): void {
  const offered = Object.entries(SHEETS).filter(([, sheet]) => isPM() || !FOR_PMS.includes(sheet));
  const sheet = openModal(html`<h2 class="mdl-t">데이터 내보내기</h2>
    <p class="mdl-s">CSV 파일로 저장됩니다 — 엑셀 · 구글 시트에서 바로 열려요</p>
    <div>${offered.map(entry)}</div>
    <div class="mdl-f">${closeButton()}</div>`);
  for (const button of $$("[data-sheet]", sheet))
    button.addEventListener("click", () => void exportSheet(button.dataset.sheet ?? ""));
}

fillHooks({ exportSheet, exportModal });

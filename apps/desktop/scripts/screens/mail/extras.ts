import type { Staff } from "../../../../../contracts";
import { LARGEST } from "../../../backend/commands-files";
import { html, type Markup } from "../../base/html";
import { 조사 } from "../../base/korean";
import { staffOf } from "../../core/people";
import { render } from "../../core/render";
import { DB, S } from "../../core/store";
import { DRIVE } from "../../domain/files/files";
import type { MailFile } from "../../domain/sending/draft";
import { mailTab } from "../../domain/sending/mail-tabs";
import { copyAddress } from "../../domain/sending/sender";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { pickFiles } from "../../ui/fields/pick-files";
import type { Actions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { releaseFile } from "./draft";

/** Who gets a copy of the message on show. At first that is oneself alone. */
export function ccStaff(): string[] {
  if (mailTab() === "chat") return S.mailChatDraft?.cc ?? [S.me];
  S.mailCcStaff ??= [S.me];
  return S.mailCcStaff;
}

function copyTo(staff: string[]): void {
  if (mailTab() === "bulk") S.mailCcStaff = staff;
  else if (S.mailChatDraft) S.mailChatDraft.cc = staff;
}

function face(person: Staff, isIn: boolean): Markup {
  const { id, name } = person;
  const address = copyAddress(person);
  const title = `${name} · ${address || "이메일 없음"}${isIn ? " — 눌러서 빼기" : ""}`;
  return html`<button type="button" class="chip sm ${isIn && "on"}" data-id="${id}" data-a="cc" title="${title}" aria-pressed="${String(isIn)}">${av(id, "sm")}${name}${!address && html` <span class="cap">메일 없음</span>`}</button>`;
}

/** Everybody of the staff, to press who gets a copy. */
export function ccFaces(): Markup {
  const chosen = new Set(ccStaff());
  if (!DB.staff.length) return html`<p class="nil">등록된 팀원이 없어요</p>`;
  return html`<div class="strip" id="m-cc" role="group" aria-label="담당자 참조">${DB.staff.map((one) => face(one, chosen.has(one.id)))}</div>`;
}

export const ccNames = (): string =>
  ccStaff()
    .map((id) => staffOf(id).name)
    .join(" · ") || "누른 사람이 참조에 들어가요";

export const fileChips = (files: readonly MailFile[]): Markup =>
  html`${files.map(
    ({ name, size, url }) =>
      html`<button type="button" class="chip sm on" data-id="${url}" data-a="file-off" title="${size} · 이번 발송에만 첨부" aria-label="${name} 빼기">${name} ${icon("x", "s")}</button>`,
  )}`;

async function addFile(files: MailFile[]): Promise<void> {
  const [file] = await pickFiles({ one: true });
  if (!file) return;
  // It would never get through to the server, and of a film of half a gigabyte browsers make an empty attachment.
  if (file.size > LARGEST) return toast("95MB를 넘는 파일은 메일로 보낼 수 없어요");
  files.push({ name: file.name, url: URL.createObjectURL(file), size: DRIVE.humanSize(file.size) });
  render();
  toast(`${조사(file.name, "을")} 첨부했어요`);
}

/** Copies and files. `files` gives the list of the message on show, which is changed in place. */
export const extraActions = (files: () => MailFile[]): Actions => ({
  cc(id) {
    const chosen = ccStaff();
    copyTo(chosen.includes(id) ? chosen.filter((one) => one !== id) : [...chosen, id]);
    render();
  },
  "file-on": () => void addFile(files()),
  "file-off"(url) {
    const all = files();
    const at = all.findIndex((file) => file.url === url);
    const [file] = at < 0 ? [] : all.splice(at, 1);
    if (file) releaseFile(file);
    render();
  },
});

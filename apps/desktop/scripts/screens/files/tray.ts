import type { FileRecord } from "../../../../../contracts";
import { newId } from "../../../../../contracts";
import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { firstOf, 조사 } from "../../base/korean";
import type { FileTarget } from "../../core/hooks";
import { changeMany, countOf, manyText, someStand } from "../../core/records/save-many";
import { find } from "../../core/store";
import { logAct } from "../../domain/acts";
import { DRIVE, newFile, type StoredFile } from "../../domain/files/files";
import { linkFile } from "../../domain/files/links";
import { splitExt, upGlyph, upGuess } from "../../domain/files/names";
import type { FileKind } from "../../domain/words";
import { storeOn } from "../../pieces/file-drop";
import { icon } from "../../ui/drawing/icons";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { pickFiles } from "../../ui/fields/pick-files";
import { withButton } from "../../ui/fields/with-button";
import { wireActions } from "../../ui/hand/actions";
import { confetti } from "../../ui/layers/confetti";
import { askBeforeLeaving, closeButton, closeModal, onSheetEnd, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { kindChips, linkFields, linksIn, pickLinks } from "./links";
import { openFolder } from "./state";

const NONE = ["프로젝트 —", "업무 —"] as const;

/** A chosen file on its way into the box. What is typed about it stands in its fields. */
interface Line {
  id: string;
  file: File;
  isUnderWay: boolean;
  stored?: StoredFile;
  /** Lets go of it when it is taken out. */
  out: AbortController;
}

const lineView = ({ id, file }: Line, { proj, task }: FileTarget): Markup => {
  const [base, ending] = splitExt(file.name);
  return html`<li class="tray-l" data-id="${id}">
    <div class="row keep"><span aria-hidden="true">${upGlyph(file.name)}</span>
      <input class="field sm grow" name="base" value="${base}" aria-label="파일 이름" maxlength="200" autocomplete="off" spellcheck="false">
      <span class="note">${ending} ${DRIVE.humanSize(file.size)}</span><span class="tray-s" role="status"></span>
      <button type="button" class="ib sm" data-a="out" title="빼기" aria-label="${file.name} 빼기">${icon("x")}</button></div>
    <div class="row tray-k">${chips(`kind-${id}`, kindChips, upGuess(file.name))}<span class="tray-p">${linkFields({ proj: proj ?? "", task: task ?? "" }, NONE)}</span></div></li>`;
};

const trayView = (lines: readonly Line[], preset: FileTarget): Markup => html`
  <h2 class="mdl-t">자료 올리기</h2><p class="mdl-s" id="tray-n" role="status"></p>
  <ul class="tray">${lines.map((line) => lineView(line, preset))}</ul>
  <label><span class="lbl">공통 태그</span><input class="field" id="tray-tags" placeholder="쉼표로 구분 · 예: 견적, 2차" autocomplete="off"></label>
  <p class="hint">업무를 고르면 그 업무의 프로젝트·광고주가 함께 연결됩니다 · 업로드가 끝나지 않아도 지금 정해두면 됩니다</p>
  <div class="mdl-f">${closeButton("취소")}
    <button type="button" class="btn pri" id="tray-ok" disabled></button></div>`;

/** Says how far they are. What has failed is not counted: it would be an entry that nobody can open. */
function tell(sheet: HTMLElement, lines: readonly Line[]): void {
  const isUnderWay = lines.some((line) => line.isUnderWay);
  const count = lines.filter((line) => line.isUnderWay || line.stored).length;
  const [going, done] = DRIVE.connected
    ? ["드라이브에 저장됩니다", "드라이브 저장 완료"]
    : [
        "드라이브로 올리는 중… 그동안 이름과 연결을 정해두세요",
        "임시 보관 완료 (서버 연결 시 드라이브로 이동)",
      ];
  write($("#tray-n", sheet), `${count}개 · ${isUnderWay || !count ? going : done}`);
  const button = $<HTMLButtonElement>("#tray-ok", sheet);
  write(button, `${count}개 등록${isUnderWay ? " · 올리는 중" : ""}`);
  if (button) button.disabled = isUnderWay || !count;
}

/** The record of a line, as its fields say. */
function recordOf(sheet: HTMLElement, { id, file, stored }: Line, tags: string[]): FileRecord | undefined {
  const row = $(`[data-id="${id}"]`, sheet);
  const fields = row && $(".tray-p", row);
  if (!stored || !fields) return undefined;
  const typed = $<HTMLInputElement>("[name=base]", row)?.value.trim() || "파일";
  const name = typed + splitExt(file.name)[1];
  const [kind = "etc"] = chosenChips(row, `kind-${id}`) as FileKind[];
  const record = newFile(stored, {
    id,
    name,
    kind,
    parent: openFolder(),
    glyph: upGlyph(name),
    tags: [...tags],
  });
  linkFile(record, linksIn(fields));
  return record;
}

async function register(sheet: HTMLElement, lines: readonly Line[]): Promise<void> {
  const spot = $("#tray-ok", sheet)?.getBoundingClientRect();
  const tags = ($<HTMLInputElement>("#tray-tags", sheet)?.value ?? "")
    .split(",")
    .map((tag) => tag.trim())
    .filter(Boolean);
  const files = lines.flatMap((line) => recordOf(sheet, line, tags) ?? []);
  // After a refusal the dialog stays, and some of them may be in the box already.
  const fresh = files.filter(({ id }) => !find("files", id));
  const each = await changeMany((step) => step.add("files", fresh));
  const taken = countOf(each, "taken");
  if (fresh.length && !someStand(each)) return;
  const project = find("projects", files.find(({ proj }) => proj)?.proj);
  if (project)
    void logAct("memo", {
      proj: project.id,
      crm: project.crm,
      title: "자료 등록",
      desc: `${fresh.length - countOf(each, "refused")}개`,
    });
  if (taken === fresh.length) confetti(spot, 16);
  if (!countOf(each, "refused")) closeModal(sheet);
  const linked = project ? ` · ${project.title}에 연결` : "";
  // Some may have been waiting for the line: they go with the dialog.
  const missing = lines.flatMap(({ stored, file }) => (stored ? [] : file.name));
  const left = missing.length ? ` · ${조사(firstOf(missing, "개", 1), "은")} 올리지 못했어요` : "";
  toast(manyText(each, { unit: "개" }, (count) => `${count} 등록${linked}`) + left);
}

/** Takes files in. They are sent at once, while the person sorts them. */
export function uploadTray(files: readonly File[], preset: FileTarget = {}): void {
  let lines: Line[] = files.map((file) => ({
    id: newId(),
    file,
    isUnderWay: true,
    out: new AbortController(),
  }));
  const sheet = openModal(trayView(lines, preset), true);
  // Stored, they are in no folder yet: nobody would find them again.
  askBeforeLeaving(() => lines.length > 0);

  for (const line of lines) {
    wireOneChip(sheet, `kind-${line.id}`);
    const mark = $(`[data-id="${line.id}"] .tray-s`, sheet);
    const tried = (isUnderWay: boolean): void => {
      line.isUnderWay = isUnderWay;
      tell(sheet, lines);
    };
    if (mark)
      storeOn(mark, line.file, { scope: "file", proj: preset.proj }, { signal: line.out.signal, tried }).then(
        (stored) => {
          line.stored = stored;
          tried(false);
        },
        () => {},
      );
  }
  onSheetEnd(() => {
    for (const { out } of lines) out.abort();
  });
  wireActions(sheet, {
    link: (_, button) => pickLinks(button, NONE),
    out(id) {
      lines.find((line) => line.id === id)?.out.abort();
      lines = lines.filter((line) => line.id !== id);
      $(`[data-id="${id}"]`, sheet)?.remove();
      if (!lines.length) return closeModal();
      tell(sheet, lines);
      $("[data-a=out]", sheet)?.focus();
    },
  });
  const button = $<HTMLButtonElement>("#tray-ok", sheet);
  button?.addEventListener("click", () => void withButton(button, () => register(sheet, lines)));
}

/** The same from other screens, which know what the files belong to. */
export async function classifyFor(target: FileTarget, files?: readonly File[]): Promise<void> {
  const chosen = files?.length ? files : await pickFiles();
  if (chosen.length) uploadTray(chosen, target);
}

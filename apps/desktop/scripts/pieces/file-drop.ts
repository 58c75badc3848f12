import { $, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { refusalOf, type StoredFile, storeFile, type UploadAbout } from "../domain/files/files";
import { icon } from "../ui/drawing/icons";
import { type FileChoice, named, pickFiles } from "../ui/fields/pick-files";
import { toast } from "../ui/layers/toast";

/** A place to drop files on, or to press for choosing them. */
export const dropZone = (title: string, note: string): Markup =>
  html`<button type="button" class="drop">${icon("upload", "l")}<b>${title}</b><span class="note">${note}</span></button>`;

const carriesFiles = ({ dataTransfer }: DragEvent): boolean => !!dataTransfer?.types.includes("Files");

/** What was dropped. A folder comes as a file that nobody can read. */
function filesIn({ dataTransfer }: DragEvent): File[] {
  const items = [...(dataTransfer?.items ?? [])];
  const isFolder = (item: DataTransferItem) => item.webkitGetAsEntry()?.isDirectory;
  if (items.some(isFolder)) toast("폴더는 올릴 수 없어요 — 안에 있는 파일을 놓아 주세요");
  return named(items.flatMap((item) => (isFolder(item) ? [] : (item.getAsFile() ?? []))));
}

// A file let go beside its place would open instead of the application.
for (const type of ["dragover", "drop"] as const)
  window.addEventListener(type, (event) => {
    if (event.defaultPrevented || !carriesFiles(event)) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "none";
  });

/** Gives the files that are dropped on a place; where that is a button, also those chosen after a press. */
export function wireDrop(
  zone: HTMLElement | null,
  take: (files: File[]) => void,
  { signal, ...choice }: FileChoice & { signal?: AbortSignal } = {},
): void {
  const on = <Type extends "dragover" | "dragleave" | "drop">(
    type: Type,
    run: (event: HTMLElementEventMap[Type]) => void,
  ) => zone?.addEventListener(type, run, { signal });
  const given = (files: File[]) => files.length && take(choice.one ? files.slice(0, 1) : files);

  on("dragover", (event) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    zone?.classList.add("over");
  });
  on("dragleave", ({ relatedTarget }) => {
    if (!zone?.contains(relatedTarget as Node | null)) zone?.classList.remove("over");
  });
  on("drop", (event) => {
    zone?.classList.remove("over");
    if (!carriesFiles(event)) return;
    event.preventDefault();
    given(filesIn(event));
  });
  if (zone instanceof HTMLButtonElement)
    zone.addEventListener("click", async () => given(await pickFiles(choice)), { signal });
}

const share = (part: number): Markup => {
  const percent = Math.round(part * 100);
  return html`<span class="prog" role="progressbar" aria-valuenow="${percent}" style="--p:${percent}%"><span class="prog-b"></span>${percent}%</span>`;
};
const waiting = html`<span class="note">기다리는 중</span>`;
const done = html`<span class="row t-ok" title="올렸어요">${icon("check", "s")}</span>`;
const failed = (why: string, again: boolean): Markup =>
  html`<span class="t-bad">${why}</span>${again && html`<button type="button" class="btn sm" data-again>다시 올리기</button>`}`;

/**
 * Stores a file and shows on `mark` how far it is. What a broken line has cut off begins again by itself; after another
 * failure a button there tries again, and the promise goes on waiting for it. It fails once `signal` says that the file
 * was taken out. `tried` hears of each attempt: true when it begins, false when it has failed.
 */
export function storeOn(
  mark: HTMLElement,
  file: File,
  about: UploadAbout,
  { signal, tried }: { signal?: AbortSignal; tried?(isUnderWay: boolean): void } = {},
): Promise<StoredFile> {
  mark.classList.add("row");
  return new Promise((resolve, reject) => {
    signal?.addEventListener("abort", () => reject(signal.reason));
    const begin = async () => {
      fill(mark, waiting);
      tried?.(true);
      let isBroken = false;
      const broken = (why: string): void => {
        isBroken = true;
        fill(mark, failed(why, false));
        tried?.(false);
      };
      const progress = (part: number): void => {
        if (isBroken) tried?.(true);
        isBroken = false;
        fill(mark, share(part));
      };
      try {
        const stored = await storeFile(file, about, progress, { broken, signal });
        fill(mark, done);
        resolve(stored);
      } catch (error) {
        const refusal = refusalOf(error);
        fill(mark, failed(refusal || "올리지 못했어요", !refusal));
        $("[data-again]", mark)?.addEventListener("click", begin, { once: true });
        tried?.(false);
      }
    };
    void begin();
  });
}

import type { FileRecord } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { $$ } from "../../base/dom";
import { download } from "../../base/download";
import { html, type Markup, raw } from "../../base/html";
import { may } from "../../core/access";
import { reasonOf } from "../../core/reason";
import { changeAll, type Outcome, type Step, untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { DB, S } from "../../core/store";
import { withNews } from "../../domain/leaving/gate";
import { toast } from "../../ui/layers/toast";
import { UNLISTED } from "./page";
import { withPictures } from "./pictures";
import { sheetsFor } from "./sheets";

/** Fonts and pictures of a print window settle in this time. */
const SETTLE_MS = 600;
const FONTS = '<link rel="stylesheet" href="/fonts/pretendard.css">';

/**
 * A document that leaves the application: one file with the looks it needs, for a phone, a wide screen and A4 paper.
 * `body` is an element of the class `doc`.
 */
export function standalone(title: string, body: Markup, margins = "12mm 14mm"): string {
  const page = html`<!doctype html>
<html lang="ko">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
${UNLISTED}
<title>${title}</title>
</head>
<body class="sent"><div class="desk">${body}</div></body>
</html>`.text;
  const looks = `<style>\n${sheetsFor(page)}@page{size:A4;margin:${margins}}\n</style>\n`;
  return page.replace("</head>", () => `${looks}</head>`);
}

/** A document as its screen shows it at this moment, without what only serves for writing in it. */
export function paperOf(drawn: HTMLElement): Markup {
  const paper = drawn.cloneNode(true) as HTMLElement;
  for (const tool of $$(".no-print, .doc-x", paper)) tool.remove();
  // The hint in an empty place is drawn by a class that is removed here, so it becomes text.
  for (const place of $$("[data-ph]", paper)) {
    if (place.textContent) continue;
    place.textContent = place.dataset.ph ?? "";
    place.classList.add("doc-ph");
  }
  for (const button of $$("button", paper)) {
    const plain = document.createElement("span");
    for (const { name, value } of button.attributes)
      if (name === "class" || name === "style") plain.setAttribute(name, value);
    plain.append(...button.childNodes);
    button.replaceWith(plain);
  }
  for (const element of [paper, ...$$("*", paper)]) {
    element.classList.remove("doc-e");
    for (const { name } of [...element.attributes])
      if (/^(?:id|title|tabindex|contenteditable|spellcheck|role|aria-.*|data-.*)$/.test(name))
        element.removeAttribute(name);
  }
  // The page itself drew it.
  return raw(paper.outerHTML);
}

/** Hands a document to the person as a file that opens without a network, pictures included. */
export const savePage = async (page: string, name: string): Promise<void> =>
  download(name, await withPictures(page), "text/html;charset=utf-8");

async function printInWindow(page: string, news: readonly string[]): Promise<void> {
  const paper = window.open("", "_blank");
  if (!paper) return toast("팝업이 막혀 있어요 — 허용한 뒤 다시 눌러주세요");
  paper.document.write(await withPictures(page));
  paper.document.close();
  setTimeout(() => paper.print(), SETTLE_MS);
  toast(withNews('인쇄 창에서 "PDF 로 저장"을 골라주세요', news));
}

/**
 * Makes a PDF of a whole document, in the font of the screen, and hands it to the person under that name. In an
 * ordinary browser a print window has to do, and there is no file to go on with: `news` is told here then.
 */
export async function toPDF(
  page: string,
  name: string,
  news: readonly string[] = [],
): Promise<Blob | undefined> {
  const inFont = page.replace("<style>", () => `${FONTS}<style>`);
  const { kvosPDF } = globalThis;
  if (!kvosPDF?.make) {
    await printInWindow(inFont, news);
    return undefined;
  }
  const bytes = atob(await untilDone(withPictures(inFont).then(kvosPDF.make)));
  const pdf = new Blob([Uint8Array.from(bytes, (sign) => sign.charCodeAt(0))], { type: "application/pdf" });
  download(name, pdf, pdf.type);
  return pdf;
}

/** For whatever went wrong between the press and the file. */
export const pdfFailed = (error: unknown): void => toast(`PDF 를 만들지 못했어요 — ${reasonOf(error)}`);

export interface Filing {
  /** Where the server keeps it: "scripts", "contracts", "briefs". */
  folder: string;
  /** Its name there, when that is not the entry's. */
  storedAs?: string;
  content: Blob;
  /** What a new entry of the file box says. */
  entry: Partial<FileRecord> & Pick<FileRecord, "name">;
  /** The entry of the document's last edition, whose place this one takes. */
  isLast(file: FileRecord): boolean;
}

/**
 * Puts a document into the file box: one entry for each, however often it is made. `also` changes what belongs to the
 * same step. Nothing happens, and nothing is answered, where the person has no file box or no server keeps files.
 */
export async function fileDocument(
  { folder, storedAs, content, entry, isLast }: Filing,
  also?: (step: Step, path: string) => void,
): Promise<Outcome | undefined> {
  const { client } = server;
  if (!client?.internalUpload || !may("create", "files")) return undefined;
  const path = await untilDone(client.internalUpload(folder, storedAs ?? entry.name, content, content.type));
  const now = {
    name: entry.name,
    kind: "doc",
    size: `${Math.max(1, Math.round(content.size / 1024))}KB`,
    path,
  };
  return changeAll((step) => {
    // Looked up only now: a colleague may have filed it during the upload.
    const last = DB.files.find(isLast);
    if (last) step.change("files", last.id, (file) => void Object.assign(file, now));
    else step.add("files", newRecord("files", { type: "file", at: today(), by: S.me, ...entry, ...now }));
    also?.(step, path);
  });
}

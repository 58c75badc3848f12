import { $ } from "../../base/dom";
import { download } from "../../base/download";
import { html, type Markup } from "../../base/html";
import { askLayer } from "./ask";
import { toast } from "./toast";

/** The application's window shows next to nothing of a download. */
function save(name: string, file: Blob): void {
  download(name, file, file.type);
  toast(`내려받았어요 — ${name}`);
}

/** Korean programs also save text in an older encoding: the right one breaks fewer letters. */
async function textOf(file: Blob): Promise<string> {
  const text = await file.text();
  const older = new TextDecoder("euc-kr").decode(await file.arrayBuffer());
  return older.split("\uFFFD").length < text.split("\uFFFD").length ? older : text;
}

/**
 * What a file looks like within the page; nothing for a kind that only other programs read. Files come from
 * strangers too: a document gets a frame in which no script runs and from which nothing of the page is reached.
 */
async function preview(file: Blob, address: string, name: string): Promise<Markup | undefined> {
  const type = file.type.toLowerCase().split(";")[0] ?? "";
  if (type === "application/pdf")
    return html`<iframe class="viewer-v viewer-f" src="${address}" title="${name}"></iframe>`;
  if (type === "text/html")
    return html`<iframe class="viewer-v viewer-f" sandbox="" src="${address}" title="${name}"></iframe>`;
  if (type === "text/plain")
    return html`<pre class="viewer-v viewer-x" tabindex="0">${await textOf(file)}</pre>`;
  // Browsers draw neither the photos of some telephones nor those of scanners, and SVG may hold scripts.
  if (/^image\/(?!svg|hei[cf]|tiff)/.test(type))
    return html`<img class="viewer-v" src="${address}" alt="${name}">`;
  if (type.startsWith("video/"))
    return html`<video class="viewer-v" src="${address}" controls autoplay></video>`;
  if (type.startsWith("audio/"))
    return html`<audio class="viewer-v" src="${address}" controls autoplay></audio>`;
}

/** Shows a file over the page, or saves it under its name where only other programs read it. */
export async function showFile(address: string, name: string): Promise<void> {
  const file = await (await fetch(address)).blob();
  const content = await preview(file, address, name);
  if (!content) return save(name, file);
  const layer = html`<header class="viewer-h">
      <h2 class="mdl-t">${name}</h2>
      <button type="button" class="btn sm" data-save>파일로 저장</button>
      <button type="button" class="btn sm pri" data-close>닫기</button>
    </header>${content}`;
  await askLayer<null>(layer, (box, close) => {
    box.classList.add("viewer");
    $("[data-save]", box)?.addEventListener("click", () => save(name, file));
    $("[data-close]", box)?.addEventListener("click", () => close(null));
    $("[data-close]", box)?.focus();
  });
}

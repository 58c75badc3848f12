import { copyText } from "../../base/clipboard";
import { $ } from "../../base/dom";

let hiding = 0;

/** One short line at the foot of the window. A new one takes the place of the last; no text, no toast. */
export function toast(text: string): void {
  const element = $("#toast");
  if (!element || !text) return;
  element.textContent = text;
  element.classList.add("on");
  clearTimeout(hiding);
  hiding = window.setTimeout(() => element.classList.remove("on"), 2400);
}

/** Takes a text to the clipboard for the person, and says whether it is there. */
export async function copyAndTell(
  text: string,
  done: string,
  failed = "복사하지 못했어요 — 직접 긁어서 복사해 주세요",
): Promise<void> {
  toast((await copyText(text)) ? done : failed);
}

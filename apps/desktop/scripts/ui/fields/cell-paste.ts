import { $$ } from "../../base/dom";
import { parseCopied } from "../../base/table";
import { sayAt } from "../layers/say-at";
import { isInput } from "./field-text";

/** As the button of a table that takes whole lines is called. */
const LINES = "엑셀에서 붙여넣기";

const takesLines = (): boolean => $$("#view button").some(({ textContent }) => textContent?.trim() === LINES);

/** For sentences, which may have been copied with their line breaks. */
const WORDS = "[data-field=memo], [data-field=note], [data-field=address]";
/** Numbers below each other are a column, wherever they come from. */
const NUMBER = /^[\d.,\s-]+$/;

/**
 * Cells of a spreadsheet that are pasted into one here would run into each other: two prices became one. A single one
 * comes with a line break behind it, which it loses. Lines of a text stand beside each other.
 */
document.addEventListener("paste", (event) => {
  const { target, clipboardData } = event;
  if (!(target instanceof Element && target.matches(".cell")) || !isInput(target)) return;
  const copied = clipboardData?.getData("text/plain") ?? "";
  const hasLines = target instanceof HTMLTextAreaElement;
  const cells = parseCopied(copied).flat();
  // Several lines come by the browser's own road: line by line, a long text would hold up the window for seconds.
  const text = hasLines
    ? copied.replace(/^(.*)(?:\r\n?|\n)$/, "$1")
    : cells.join(" ").replace(/\s*\n\s*/g, " ");
  const isColumn =
    !target.matches(WORDS) ||
    /<table[\s>]/i.test(clipboardData?.getData("text/html") ?? "") ||
    cells.every((cell) => NUMBER.test(cell));
  const isSeveral = copied.includes("\t") || (!hasLines && cells.length > 1 && isColumn);
  if (!isSeveral && text === copied) return;
  event.preventDefault();
  if (!isSeveral) return void document.execCommand("insertText", false, text);
  const way = takesLines() ? ` — 여러 줄은 「${LINES}」로 넣어 주세요` : "";
  sayAt(target, `여러 칸을 한 칸에 붙여넣을 수 없어요${way}`);
});

import { $, $$ } from "../../../base/dom";
import { html } from "../../../base/html";

/** What comes from a word processor says by its styles what is bold or a list; only the markup itself stays here. */

const isBold = ({ style }: HTMLElement): boolean =>
  style.fontWeight === "bold" || Number(style.fontWeight) >= 600;
export const unwrap = (element: Element): void => element.replaceWith(...element.childNodes);

function markBold(body: HTMLElement): void {
  for (const element of $$("b[style], strong[style]", body))
    if (element.style.fontWeight && !isBold(element)) unwrap(element);
  for (const element of $$("span[style], p[style], td[style]", body)) {
    if (!isBold(element) || element.closest("b, strong") || !element.textContent?.trim()) continue;
    const bold = document.createElement("b");
    bold.append(...element.childNodes);
    element.append(bold);
  }
}

/** How a list begins whose numbers or points the paper can draw by itself; others keep theirs as text. */
function listFor(marker: string, isNext: boolean): "ol" | "ul" | undefined {
  if (/^[^\p{L}\p{N}]$|^o$/u.test(marker)) return "ul";
  return /^\d+\.$/.test(marker) && (isNext || marker === "1.") ? "ol" : undefined;
}

/** Some word processors write each entry of a list as a paragraph with its number in front. */
function joinLists(body: HTMLElement): void {
  for (const paragraph of $$("p[style*='mso-list']", body)) {
    const marker = $("[style*='mso-list:Ignore' i], [style*='mso-list: Ignore' i]", paragraph);
    const before = paragraph.previousElementSibling;
    const tag = marker && listFor(marker.textContent?.trim() ?? "", before?.localName === "ol");
    if (!tag) continue;
    marker.remove();
    const entry = document.createElement("li");
    entry.append(...paragraph.childNodes);
    const list = before?.localName === tag ? before : document.createElement(tag);
    if (list !== before) paragraph.before(list);
    list.append(entry);
    paragraph.remove();
  }
}

/** The paper's own looks for what was pasted. */
const LOOKS = { h1: "ct-h1", ol: "ct-ol", ul: "ct-ul", table: "ct-t", "h2, h3": "ct-a", p: "ct-p" };

const lines = (text: string): string => {
  const all = text.replace(/\r/g, "").split("\n");
  return all.length > 1
    ? html`${all.map((line) => html`<p class="ct-p">${line || html`<br>`}</p>`)}`.text
    : html`${text}`.text;
};

/** Pasted markup, or text without any, as wording. Whoever shows it cleans it. */
export function pastedWording(markup: string, text: string): string {
  if (!markup) return lines(text);
  // A document of its own, where nothing loads and nothing runs.
  const { body } = new DOMParser().parseFromString(markup, "text/html");
  for (const pill of $$("[data-hole]", body)) pill.replaceWith(`{{${pill.dataset.hole}}}`);
  for (const end of $$(".Apple-interchange-newline, style", body)) end.remove();
  markBold(body);
  joinLists(body);
  for (const span of $$("span, font", body)) unwrap(span);
  for (const [tags, look] of Object.entries(LOOKS))
    for (const element of $$(tags, body))
      if (!/\bct-/.test(element.className) && !element.closest("li p, td p")) element.className = look;
  // A line break between two paragraphs would become a third, empty one.
  return body.innerHTML.trim().replace(/\s+(?=<\/?(?:p|div|h\d|[ou]l|li|table|t[bhrd]\w*)\b)/g, "");
}

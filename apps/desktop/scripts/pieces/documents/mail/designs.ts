import { html, joined } from "../../../base/html";
import { INK, style } from "./parts";

/** Templates that leave as a designed page. Their own text is what programs show that draw no pages. */
const DESIGNS: Readonly<Record<string, string>> = {
  "t-cold": "assets/mail-cold.html",
  "t-warm": "assets/mail-warm.html",
  "t-followup": "assets/mail-followup.html",
  "t-processA-inf": "assets/mail-influencer.html",
};

export const hasHTMLTemplate = (templateId: string | undefined): boolean =>
  !!templateId && Object.hasOwn(DESIGNS, templateId);

const loaded = new Map<string, Promise<string | undefined>>();

async function load(address: string): Promise<string | undefined> {
  try {
    const answer = await fetch(address);
    return answer.ok ? await answer.text() : undefined;
  } catch {
    return undefined;
  }
}

/** The design of a template, for `mailFill`. One that could not be read stays away until the next start. */
export async function loadMailHTML(templateId: string | undefined): Promise<string | undefined> {
  const address = templateId && hasHTMLTemplate(templateId) ? DESIGNS[templateId] : undefined;
  if (!address) return undefined;
  const page = loaded.get(address) ?? load(address);
  loaded.set(address, page);
  return page;
}

/**
 * A design with somebody's own words below its greeting, which is the cell that names the recipient first. They may hold
 * placeholders like the page itself. Nothing where a page has no such place.
 */
export function withWords(page: string, words: readonly string[]): string | undefined {
  if (!words.length) return page;
  const end = page.indexOf("</td>", page.indexOf("{{brand}}"));
  if (end < 0) return undefined;
  const look = style(`margin:0 0 10px;font-size:14px;line-height:1.75;color:${INK};word-break:keep-all`);
  const added = words.map((text) => html`<div ${look}>${joined(text.split("\n"), html`<br>`)}</div>`);
  return page.slice(0, end) + html`${added}`.text + page.slice(end);
}

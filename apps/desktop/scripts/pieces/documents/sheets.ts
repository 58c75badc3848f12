import { $$ } from "../../base/dom";

/** What each sheet of the page says. It comes from the page's own server, which runs on this computer. */
const texts = new Map<string, string>();

/**
 * The sheet as it was written. What the browser gives of its rules lacks whatever a variable stands for, once a
 * later line changes a part of it.
 */
function textOf(sheet: Element): string {
  if (!(sheet instanceof HTMLLinkElement)) return sheet.textContent ?? "";
  const { href } = sheet;
  if (new URL(href).origin !== location.origin) return "";
  const known = texts.get(href);
  if (known !== undefined) return known;
  // Documents are made at a press, as text that is there at once.
  const request = new XMLHttpRequest();
  request.open("GET", href, false);
  request.send();
  if (request.status !== 200) throw new Error(`${href}: ${request.status}`);
  texts.set(href, request.responseText);
  return request.responseText;
}

/**
 * The blocks of a sheet or a rule: what stands before the brace, and what within. `own` stands in none of them. Comments
 * are gone by then.
 */
function blocksOf(css: string): { own: string; blocks: { head: string; body: string }[] } {
  const blocks: { head: string; body: string }[] = [];
  let own = "";
  let [depth, start, brace] = [0, 0, 0];
  for (const { 0: sign, index } of css.matchAll(/"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|[{};]/g)) {
    if (sign === "{" && depth++ === 0) brace = index;
    if (sign === "}" && --depth === 0)
      blocks.push({ head: css.slice(start, brace).trim(), body: css.slice(brace + 1, index) });
    if (depth === 0 && sign === ";") own += css.slice(start, index + 1);
    if (depth === 0 && (sign === "}" || sign === ";")) start = index + 1;
  }
  return { own: (own + css.slice(start)).trim(), blocks };
}

/** Whether a rule means anything in the document, at rest or under the pointer. */
function reaches(page: Document, selector: string): boolean {
  const atRest = selector
    .replace(/::[\w-]+(?:\([^)]*\))?|:(?:hover|active|focus[\w-]*)/g, "")
    // What stood alone there means every element.
    .replace(/(^|[,>+~])\s*(?=,|$)/g, "$1 *");
  try {
    return page.querySelector(atRest) !== null;
  } catch {
    return true;
  }
}

/**
 * What the document needs of a sheet, or of the rule `outer`. A rule within another comes out after it: telephones of
 * 2022 pass over those that stay inside.
 */
function rulesFor(page: Document, css: string, outer = ""): string {
  if (outer && !reaches(page, outer)) return "";
  const { own, blocks } = blocksOf(css);
  const kept = blocks.map(({ head, body }) => {
    if (!head.startsWith("@")) return rulesFor(page, body, head.replaceAll("&", `:is(${outer})`));
    const inner = /^@(?:media|supports|container|layer)\b/.test(head) && rulesFor(page, body, outer);
    return inner ? `${head}{${inner}}\n` : "";
  });
  return (outer && own ? `${outer}{${own}}\n` : "") + kept.join("");
}

const variablesIn = (text: string): string[] =>
  [...text.matchAll(/var\((--[\w-]+)/g)].map(([, name]) => name ?? "");

/** Without the variables that nothing goes by. */
function withoutUnused(css: string, elsewhere: readonly string[]): string {
  const used = new Set([...elsewhere, ...variablesIn(css)]);
  const left = css.replace(/(--[\w-]+):[^;{}]*;\s*/g, (own, name) => (used.has(name) ? own : ""));
  return left === css ? css : withoutUnused(left, elsewhere);
}

/** Rules found before, by what a document is built of. Its words need none. */
const found = new Map<string, string>();
const MOST_FOUND = 20;

/** The rules of the page's sheets that a document needs. Fonts stay behind: a reader has some of their own. */
export function sheetsFor(markup: string): string {
  const built = markup.replace(/>[^<]+/g, ">.");
  const known = found.get(built) ?? rulesOf(markup);
  if (found.size >= MOST_FOUND) found.clear();
  found.set(built, known);
  return known;
}

function rulesOf(markup: string): string {
  const page = new DOMParser().parseFromString(markup, "text/html");
  const css = $$('link[rel="stylesheet"]:not(#font-sheet), style')
    .map(textOf)
    .join("\n")
    .replace(/\/\*[\s\S]*?\*\//g, "")
    .replace(/\s+/g, " ");
  return withoutUnused(rulesFor(page, css), variablesIn(markup));
}

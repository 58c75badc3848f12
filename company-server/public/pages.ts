import type { Context } from "hono";
import { html, raw } from "hono/html";
import type { HtmlEscapedString } from "hono/utils/html";
import type { ContentfulStatusCode } from "hono/utils/http-status";

export type Part = HtmlEscapedString | Promise<HtmlEscapedString>;

const STYLE = `
:root { color-scheme: light dark; --ground: #f3f3f5; --surface: #fff; --ink: #1b1c1f; --ink-2: #4c4f56; --ink-3: #686b73;
  --line: rgb(16 18 24 / 12%); --hover: rgb(16 18 24 / 5%); --accent: #0071e3; --fault: #c22a1e; --done: #17713f; }
@media (prefers-color-scheme: dark) { :root { --ground: #0e0f12; --surface: #16181c; --ink: #eef0f4; --ink-2: #b9bdc7;
  --ink-3: #8f949f; --line: rgb(255 255 255 / 13%); --hover: rgb(255 255 255 / 6%); --accent: #4d9fef;
  --fault: #ff8a7d; --done: #5fd08f; } }
* { box-sizing: border-box; margin: 0; }
body { font: 14px/1.5 Pretendard, -apple-system, "Segoe UI", "Apple SD Gothic Neo", "Malgun Gothic", "Noto Sans CJK KR", sans-serif;
  color: var(--ink); background: var(--ground); word-break: keep-all; overflow-wrap: anywhere; padding: 48px 20px; }
main { max-width: 560px; margin: 0 auto; padding: 32px; border-radius: 16px; background: var(--surface);
  box-shadow: 0 1px 2px rgb(16 18 24 / 6%), 0 8px 24px rgb(16 18 24 / 7%), inset 0 0 0 1px var(--line); }
main.wide { max-width: 880px; }
h1 { font-size: 22px; letter-spacing: -.02em; } .lead { color: var(--ink-2); margin: 4px 0 20px; }
h2 { margin: 20px 0 6px; font-size: 12px; font-weight: 600; color: var(--ink-3); }
button, input, textarea, select { font: inherit; color: inherit; }
.person { display: flex; align-items: center; gap: 12px; width: 100%; padding: 8px 10px; border: 0; border-radius: 10px;
  background: none; text-align: left; cursor: pointer; }
.person:hover { background: var(--hover); }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 1px; }
.face { display: grid; place-items: center; flex: none; width: 34px; height: 34px; border-radius: 50%; color: #fff; font-weight: 650; }
.who { flex: 1; min-width: 0; } .who b { font-weight: 600; } .who small { display: block; color: var(--ink-3); }
.level { padding: 2px 8px; border-radius: 99px; background: var(--hover); color: var(--ink-2); font-size: 12px; font-weight: 600; }
.foot { display: flex; gap: 8px; margin-top: 20px; padding-top: 16px; border-top: 1px solid var(--line); }
.btn { display: inline-grid; place-items: center; min-height: 44px; padding: 0 16px; border: 1px solid var(--line); border-radius: 9px;
  background: none; color: inherit; font-weight: 600; text-decoration: none; cursor: pointer; }
.btn:hover, .btn.on { background: var(--hover); } .btn.main { border-color: #0071e3; background: #0071e3; color: #fff; }
article { padding: 16px 0; border-top: 1px solid var(--line); } article p { color: var(--ink-2); }
.row { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; margin-top: 10px; }
.field { display: grid; gap: 4px; margin-top: 14px; font-weight: 600; } .field > * { font-weight: 400; }
.field :is(input, textarea) { width: 100%; min-width: 0; height: 44px; padding: 0 12px; border: 1px solid var(--line);
  border-radius: 9px; font-size: 16px; background: var(--surface); }
.field textarea { height: 112px; padding: 10px 12px; resize: vertical; }
.field input[type=file] { height: auto; padding: 8px; font-size: 14px; }
.field [aria-invalid] { border-color: var(--fault); }
.field small { color: var(--ink-3); font-size: 13px; } .fault, .field .fault { color: var(--fault); font-weight: 600; }
.notice { margin-bottom: 16px; }
.check { display: flex; align-items: center; gap: 8px; min-height: 44px; margin-top: 8px; }
.check input { width: 20px; height: 20px; flex: none; }
.pick { position: absolute; opacity: 0; } .pick:checked + .btn { border-color: var(--accent); background: var(--hover); }
.pick:focus-visible + .btn { outline: 2px solid var(--accent); outline-offset: 1px; }
#person:checked ~ .of-business, #business:checked ~ .of-person { display: none; }
.parcel { display: grid; grid-template-columns: repeat(auto-fit, minmax(150px, 1fr)); gap: 0 10px; }
.done { color: var(--done); font-weight: 600; }
dl { display: grid; grid-template-columns: max-content minmax(0, 1fr); gap: 2px 14px; margin: 10px 0 0; } dt { color: var(--ink-3); } dd { margin: 0; }
a { color: var(--accent); } details summary { padding: 10px 0; cursor: pointer; }
@media (max-width: 600px) { body { padding: 12px; font-size: 16px; } main { padding: 24px 18px; } .foot .btn { flex: 1; } }
`;

/** A form that was refused, on its way back to whoever has filled it in. */
export interface Refused {
  typed: FormData;
  message: string;
  /** What is wrong, by the names of the fields. */
  faults: Readonly<Record<string, string>>;
}

const refusal = ({ message, faults }: Refused): Part =>
  html`<p class="fault notice" role="alert">${Object.keys(faults).some(Boolean) ? "표시된 칸을 다시 확인해 주세요." : message}</p>`;

/** Forms may lead on to the application's own loopback address, and nothing is loaded. */
const PAGE_HEADERS = {
  "Content-Security-Policy":
    "default-src 'none'; style-src 'unsafe-inline'; form-action 'self' http://127.0.0.1:*; frame-ancestors 'none'; base-uri 'none'",
  "Referrer-Policy": "same-origin",
  "Cache-Control": "no-store",
};

interface PageOptions {
  kind?: "wide" | "";
  status?: ContentfulStatusCode;
  /** The company's own site is there to be found; what was opened for somebody is not. */
  isListed?: boolean;
}

/** Answers with a page for a browser outside the application. */
export function showPage(
  c: Context,
  title: string,
  body: Part,
  { kind = "", status = 200, isListed = false }: PageOptions = {},
): Response | Promise<Response> {
  const refused: Refused | undefined = c.env?.refused;
  const page = html`<!doctype html>
<html lang="ko">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
${isListed ? "" : raw('<meta name="robots" content="noindex,nofollow">')}
<title>${title}</title>
<style>${raw(STYLE)}</style>
<main class="${kind}">${refused ? refusal(refused) : ""}${body}</main>
</html>`;
  return c.html(page, status, PAGE_HEADERS);
}

/** What was open to a customer, and is no longer. */
export const showClosed = (c: Context): Response | Promise<Response> =>
  showPage(c, "닫혔습니다", html`<h1>닫혔습니다</h1>`, { status: 404 });

import { html } from "hono/html";
import type { Page } from "playwright-core";
import type { Question } from "./window-host";

const draw = ({ title, message, detail, buttons }: Question) => html`<!doctype html>
<html lang="ko">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; }
  body { display: flex; flex-direction: column; gap: 8px; min-height: 100vh; margin: 0; padding: 24px; box-sizing: border-box;
    font: 14px/1.6 -apple-system, "Segoe UI", "Apple SD Gothic Neo", "Malgun Gothic", "Noto Sans CJK KR", sans-serif; word-break: keep-all; }
  p { margin: 0; } footer { display: flex; flex-direction: row-reverse; gap: 8px; margin-top: auto; }
  button { font: inherit; padding: 6px 16px; }
</style>
<b>${message}</b>
<p>${detail ?? ""}</p>
<footer>${buttons.map((label, index) => html`<button onclick="choose(${index})">${label}</button>`)}</footer>
</html>`;

/** Puts a question into an empty window. Closing the window answers like the last button. */
export async function askInPage(page: Page, question: Question): Promise<number> {
  const last = question.buttons.length - 1;
  const answered = new Promise<number>((answer) => {
    page.once("close", () => answer(last));
    page.exposeBinding("choose", (_, index: number) => answer(index)).catch(() => answer(last));
  });
  await page.setContent(String(await draw(question)));
  await page.focus("button").catch(() => {});
  const index = await answered;
  await page.close().catch(() => {});
  return index;
}

import type { Page } from "playwright-core";

const KEYS: Readonly<Record<string, string>> = {
  "⇥": "Tab",
  "⇤": "Shift+Tab",
  "↵": "Enter",
  "↓": "ArrowDown",
};

/** Types without a look at the window. Arrows among the letters are keys, and "…" a pause in which the server answers. */
export async function type(page: Page, text: string): Promise<void> {
  for (const part of text.split(/([⇥⇤↵↓…])/)) {
    const key = KEYS[part];
    if (part === "…") await page.waitForTimeout(500);
    else if (key) await page.keyboard.press(key);
    else await page.keyboard.type(part);
  }
}

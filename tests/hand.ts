import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";

/** What people do at a page, and what it tells them. */

/** The last short news. Its words stay when it has faded, and a busy computer may look only then. */
export const told = (page: Page, text: string) =>
  expect.poll(() => page.textContent("#toast")).toContain(text);

export const button = (within: Page | Locator, name: string | RegExp): Locator =>
  within.getByRole("button", { name, exact: true });
export const press = (within: Page | Locator, name: string | RegExp): Promise<void> =>
  button(within, name).click();

/** Presses a button of the question that is open. */
export const answer = (page: Page, name: string | RegExp): Promise<void> =>
  press(page.locator(".ask.on"), name);

/** The card of an advertiser. */
export const card = (page: Page, brand: string): Locator =>
  page.getByRole("dialog", { name: brand, exact: true });

/** Fills in fields by their labels. */
export async function fill(page: Page, fields: Readonly<Record<string, string>>): Promise<void> {
  for (const [label, text] of Object.entries(fields))
    await page.getByLabel(label, { exact: true }).fill(text);
}

/** Chooses one of many in a question, by typing. */
export async function choose(page: Page, question: string, words: string): Promise<void> {
  const asked = page.getByRole("dialog", { name: question });
  const field = asked.getByRole("combobox");
  await field.fill(words);
  await field.press("Enter");
  await asked.waitFor({ state: "detached" });
}

/** Somebody is about to close the window, is asked about what would be lost, and stays. */
export async function asksToClose(page: Page): Promise<void> {
  const question = page.waitForEvent("dialog");
  void page.close({ runBeforeUnload: true });
  const asked = await question;
  expect(asked.type()).toBe("beforeunload");
  await asked.dismiss();
  // Until the page runs again, the browser is still closing it, and would forget where it is sent next.
  await page.evaluate(() => {});
}

/** Whether whoever closes the window now would be asked: something is half written, or the server has yet to say that it has it. */
export const asksAtClosing = (page: Page): Promise<boolean> =>
  page.evaluate(() => !dispatchEvent(new Event("beforeunload", { cancelable: true })));

/** Brings into the window what a draw may replace at any moment. */
export const scrollTo = (place: Locator) =>
  place.evaluate((element) => element.scrollIntoView({ block: "center" }));

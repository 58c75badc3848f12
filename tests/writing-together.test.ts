import { afterAll, beforeAll, expect, test } from "vitest";
import { importInPage } from "../tools/page";
import { startWorkplace, type Workplace } from "./page";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace(undefined, { sources: true });
});
afterAll(() => office?.close());

test("two people write on one paper, a film plays and a third carries a card, while all is drawn all the time", async () => {
  const sitDown = async (person: string, make: boolean) => {
    const { page } = await office.open(person, { storage: { kvos_realtime: "on" } });
    const desk = importInPage<typeof import("./in-page/busy-desk")>(page, "tests/in-page/busy-desk.ts");
    await desk.show(make);
    const keyboard = await page.context().newCDPSession(page);
    return { page, desk, keyboard, field: (name: string) => page.locator(`[data-field="${name}"]`) };
  };
  const writer = await sitDown("100001", true);
  await expect
    .poll(async () => (await office.records("proposals")).some(({ id }) => id === "paper"))
    .toBe(true);
  const other = await sitDown("100002", false);
  const third = await sitDown("100003", false);
  await other.field("foot").waitFor();

  const typeKorean = async () => {
    await writer.field("lead").click();
    for (let at = 0; at < 12; at++) {
      for (const part of ["ㅎ", "하", "한"]) {
        await writer.keyboard.send("Input.imeSetComposition", {
          text: part,
          selectionStart: 1,
          selectionEnd: 1,
        });
        await writer.page.waitForTimeout(40);
      }
      await writer.keyboard.send("Input.insertText", { text: "한" });
      await writer.page.waitForTimeout(120);
    }
  };
  const typeLatin = async () => {
    await other.field("foot").click();
    for (const letter of "abcdefghijklmnopqrstuvwxyz") {
      await other.page.keyboard.type(letter);
      await other.page.waitForTimeout(60);
    }
    await other.page.keyboard.press("Tab");
    await other.page.keyboard.type("5000");
    await other.page.click("#pkg");
  };
  const carry = async () => {
    const card = third.page.locator('[data-id="a"]');
    for (const lane of ["완료", "진행중", "완료"]) {
      await card.dragTo(third.page.locator(`[data-lane="${lane}"]`));
      expect(await third.desk.laneOf("a")).toBe(lane);
    }
  };
  await Promise.all([typeKorean(), typeLatin(), carry()]);
  for (const { desk } of [writer, other, third]) expect(await desk.filmStarts()).toBe(1);
  await writer.page.keyboard.press("Tab");

  const written = {
    lead: "한".repeat(12),
    foot: "abcdefghijklmnopqrstuvwxyz",
    pkgDis: 5000,
    pkgOn: true,
  };
  await expect
    .poll(async () => (await office.records("proposals")).find(({ id }) => id === "paper"))
    .toMatchObject(written);
  // Each reads the other's words without asking for them.
  for (const { field } of [writer, other]) {
    await expect.poll(() => field("lead").textContent()).toBe(written.lead);
    await expect.poll(() => field("foot").inputValue()).toBe(written.foot);
  }
});

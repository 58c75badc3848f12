// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, test, vi } from "vitest";
import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { askOk, askText } from "./ask";
import { closeModal, openModal } from "./sheet";

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `<button id="from"></button><input id="search"><input id="cell" data-field="memo">
    <textarea id="letter"></textarea><div id="modal"><div id="modal-in"></div></div>`;
});
afterEach(() => {
  closeModal();
  vi.useRealTimers();
});

/** Whether the key does what it does elsewhere. */
const press = (key: string, more: KeyboardEventInit = {}): boolean =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more }),
  );
const click = (selector: string): void => {
  $(selector)?.dispatchEvent(new Event("pointerdown", { bubbles: true }));
  $(selector)?.focus();
};
const take = (inputType: string): void =>
  void document.activeElement?.dispatchEvent(new InputEvent("input", { bubbles: true, inputType }));
const write = (letter: string): void => {
  press(letter);
  take("insertText");
};
const type = (place: string, keys: readonly string[]): void => {
  click(place);
  for (const key of keys) (key.length > 1 ? press : write)(key);
};

describe("a dialog gets the keys", () => {
  test.each([
    ["a press", "#from", []],
    ["Enter on a button", "#from", ["Enter"]],
    ["Enter in a search", "#search", ["a", "Enter"]],
  ])("after %s", async (_, place, keys) => {
    type(place, keys);
    openModal(html`<input id="name" data-focus>`);
    await vi.advanceTimersByTimeAsync(80);
    expect(document.activeElement?.id).toBe("name");
    write("a");
    expect(press("Enter")).toBe(true);
  });

  it("after an Enter that first ends a Korean syllable", async () => {
    click("#search");
    press("Process", { keyCode: 229, code: "KeyG" });
    press("Process", { keyCode: 229, code: "Enter" });
    take("insertCompositionText");
    void askOk("업무로 등록할까요?");
    await vi.advanceTimersByTimeAsync(60);
    expect(document.activeElement?.textContent).toBe("확인");
    expect(press("Enter")).toBe(true);
    press("Escape");
  });

  it("at once where its person writes at once", async () => {
    click("#from");
    openModal(html`<input id="name" data-focus>`);
    write("a");
    expect(document.activeElement?.id).toBe("name");
    expect(press("Enter")).toBe(true);

    click("#from");
    const name = askText("부서 이름", "제작팀");
    write("a");
    expect(document.activeElement?.className).toBe("field");
    press("Enter");
    expect(await name).toBe("제작팀");
  });
});

test("a browser may fill a field of a dialog in by itself", () => {
  openModal(html`<input id="name">`);
  expect(() => $("#name")?.dispatchEvent(new Event("keydown", { bubbles: true }))).not.toThrow();
});

describe("a dialog or a question that opens by itself is not answered", () => {
  test.each([
    ["a letter", "#letter", ["a"]],
    ["a press into a text", "#letter", []],
    ["a word and Tab", "#cell", ["a", "Tab"]],
    ["a word and Enter in a table", "#cell", ["a", "Enter"]],
    ["a line that nothing takes", "#from", ["a", "Enter"]],
  ])("after %s", async (_, place, keys) => {
    type(place, keys);
    openModal(html`<input data-focus><button id="go">프로젝트 만들기</button>`);
    await vi.advanceTimersByTimeAsync(3000);
    expect(document.activeElement?.id).toBe("modal-in");
    press("b");
    expect(["Tab", " ", "Enter"].map((key) => press(key))).toEqual([false, false, false]);
    click("#go");
    expect(press("Enter")).toBe(true);
  });

  it("between the Enter that ends a search and the next words", async () => {
    type("#search", ["a", "Enter"]);
    await vi.advanceTimersByTimeAsync(100);
    openModal(html`<input data-focus>`);
    await vi.advanceTimersByTimeAsync(300);
    expect(document.activeElement?.id).toBe("search");
  });

  it("by a space after a long thought", async () => {
    type("#letter", ["a"]);
    void askOk("보낼까요?");
    await vi.advanceTimersByTimeAsync(5000);
    expect(document.activeElement?.className).toBe("ask-b");
    press("Escape");
  });
});

// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { $, $$ } from "../../base/dom";
import { html } from "../../base/html";

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
  document.body.innerHTML = `<button id="from"></button><div id="modal"><div id="modal-in"></div></div>`;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const states = () => $("#modal")?.className;

// First: the modules of earlier tests go on listening.
it("asks before a slip takes typed words away, and not about words that are kept elsewhere", async () => {
  const { modalOpen, openModal } = await import("./sheet");
  await import("./escape");
  const pressEscape = () =>
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  const type = (selector: string, text: string) => {
    const field = $<HTMLInputElement>(selector);
    if (field) field.value = text;
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  };
  const answer = async (label: string) => {
    $$("button", $(".ask.on") ?? document)
      .find(({ textContent }) => textContent?.includes(label))
      ?.click();
    await vi.advanceTimersByTimeAsync(300);
  };
  openModal(
    html`<input id="minutes"><input id="search" type="search"><input id="cell" data-field="memo"><input id="tick" type="checkbox">`,
  );
  $("#tick")?.click();
  type("#search", "보람");
  type("#cell", "적는 대로 저장");
  type("#minutes", "회의록");
  pressEscape();
  expect([modalOpen(), !!$(".ask.on")]).toEqual([true, true]);
  await answer("계속 쓰기");
  expect([modalOpen(), $<HTMLInputElement>("#minutes")?.value]).toEqual([true, "회의록"]);
  type("#minutes", "");
  pressEscape();
  expect(modalOpen()).toBe(false);
});

/** A dialog with a field and a button that sends it, and somebody's words in the field. */
async function written(words: string, send: () => Promise<unknown> = async () => {}) {
  const { openModal } = await import("./sheet");
  const { withButton } = await import("../fields/with-button");
  const { redraw } = await import("../drawing/redraw");
  const content = html`<label><input class="field" data-keep></label><div class="mdl-f"><button id="send" type="button">저장</button></div>`;
  const root = openModal(content);
  const field = $<HTMLInputElement>("input", root);
  if (!field) throw new Error("no field");
  field.value = words;
  field.dispatchEvent(new Event("input", { bubbles: true }));
  const button = $<HTMLButtonElement>("#send", root);
  return { root, field, draw: () => redraw(root, content), send: () => withButton(button, send) };
}

const onShow = () =>
  $("#modal")?.matches(".on:not(.closing)")
    ? $$("#modal-in > :not([hidden])").map(
        (root) => $<HTMLInputElement>("input", root)?.value ?? root.textContent,
      )
    : [];

it("keeps a dialog with words beneath whatever opens over it, and closes the one that is meant", async () => {
  const { closeModal, isShown, openModal, sheetHoldsWork } = await import("./sheet");
  const first = await written("회의록");
  const second = await written("견적");
  openModal(html`늦은 답`);
  expect(onShow()).toEqual(["늦은 답"]);
  expect([isShown(first.root), sheetHoldsWork(first.root)]).toEqual([false, true]);
  // Its save has been answered by now.
  closeModal(first.root);
  expect(onShow()).toEqual(["늦은 답"]);
  closeModal();
  expect(onShow()).toEqual(["견적"]);
  closeModal(first.root);
  expect(onShow()).toEqual(["견적"]);
  closeModal(second.root);
  expect([onShow(), sheetHoldsWork()]).toEqual([[], false]);
});

it.each([
  ["comes back with the words where that fails", false, ["회의록"]],
  ["stays away where it has closed", true, []],
])("a dialog that is left while it is being sent %s", async (_, works, after) => {
  const { closeModal, leaveDialog } = await import("./sheet");
  let answer = () => {};
  const answered = new Promise<void>((done) => {
    answer = done;
  });
  const { draw, field, root, send } = await written("회의록", async () => {
    await answered;
    if (works) closeModal(root);
  });
  const sending = send();
  const isHeld = () => !!field.closest("[inert]");
  draw();
  expect(isHeld()).toBe(true);
  // Nobody is asked: the words are on their way.
  expect(await leaveDialog()).toBe(true);
  expect(onShow()).toEqual([]);
  answer();
  await sending;
  await vi.advanceTimersByTimeAsync(0);
  expect([onShow(), isHeld()]).toEqual([after, false]);
});

it("shows new content at once when it is opened while it sinks away", async () => {
  const { closeModal, mdl, openModal } = await import("./sheet");
  openModal(html`하나`, true);
  mdl().classList.add("own");
  closeModal();
  expect(states()).toBe("on closing");
  openModal(html`둘`);
  vi.advanceTimersByTime(1000);
  expect(states()).toBe("on");
  expect(mdl().textContent).toBe("둘");
  expect(mdl().classList.contains("own")).toBe(false);
  closeModal();
  vi.advanceTimersByTime(260);
  expect(states()).toBe("");
});

it("closes at once when the system asks for reduced motion", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  const { closeModal, openModal } = await import("./sheet");
  openModal(html`하나`);
  closeModal();
  expect(states()).toBe("");
});

it("closes by a press outside, not by one that only ends there", async () => {
  const { openModal, modalOpen } = await import("./sheet");
  openModal(html`<p>글</p>`);
  const press = (at: Element | null) => at?.dispatchEvent(new Event("pointerdown", { bubbles: true }));
  press($("#modal-in"));
  $("#modal")?.click();
  expect(modalOpen()).toBe(true);
  press($("#modal"));
  $("#modal")?.click();
  expect(modalOpen()).toBe(false);
});

it("takes the focus, and gives it back to where it was", async () => {
  const { closeModal, openModal } = await import("./sheet");
  $("#from")?.focus();
  openModal(html`<input id="a"><input id="b" data-focus>`);
  vi.advanceTimersByTime(80);
  expect(document.activeElement?.id).toBe("b");
  closeModal();
  expect(document.activeElement?.id).toBe("from");
});

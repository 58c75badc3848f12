// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { $, $$ } from "../../base/dom";
import { html } from "../../base/html";
import { askDate, askDel, askOk, askPick, askText, questionHoldsWork } from "./ask";
import { modalOpen, openModal } from "./sheet";

const boxes = () => $$(".ask:not(.closing) .ask-b");
const press = (key: string, more: KeyboardEventInit = {}, at: Element = document.body) =>
  at.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more }));
const click = (selector: string) => $(`.ask:not(.closing) ${selector}`)?.click();
/** The answer so far; "open" while the question still waits. */
const answer = async (question: Promise<unknown>) => Promise.race([question, Promise.resolve("open")]);

beforeEach(() => {
  vi.useFakeTimers();
  vi.setSystemTime(new Date(2026, 7, 6, 15));
  document.body.innerHTML = `<div id="modal"><div id="modal-in"></div></div>`;
});
afterEach(() => {
  press("Escape");
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

describe("askDate", () => {
  it.each([
    [6, ["오늘8.06", "내일8.07", "1주 뒤8.13"]],
    [7, ["오늘8.07", "내일8.08", "이번 주 금요일8.14"]],
    [8, ["오늘8.08", "내일8.09", "이번 주 금요일8.14", "1주 뒤8.15"]],
  ])("offers each day once (August %i)", (day, offered) => {
    vi.setSystemTime(new Date(2026, 7, day, 15));
    void askDate("언제까지?");
    expect($$("[data-day]").map((button) => button.textContent)).toEqual(offered);
  });

  it("tells no date from no answer", async () => {
    const emptied = askDate("언제까지?");
    click("[data-ok]");
    expect(await emptied).toBe("");
    const cancelled = askDate("언제까지?");
    press("Escape");
    expect(await cancelled).toBeNull();
  });

  it("takes the date typed with Enter, which then presses nothing else", async () => {
    const question = askDate("언제까지?", { value: "2026-08-20" });
    const goesOn = press("Enter", {}, $(".ask .field") ?? undefined);
    expect(await question).toBe("2026-08-20");
    expect(goesOn).toBe(false);
  });

  it("does not take a half-typed date for none", async () => {
    const question = askDate("언제까지?", { value: "2026-08-20" });
    const field = $<HTMLInputElement>(".ask .field");
    if (!field) throw new Error("no field");
    field.value = "";
    Object.defineProperty(field, "validity", { value: { badInput: true } });
    field.reportValidity = () => false;
    click("[data-ok]");
    expect(await answer(question)).toBe("open");
  });
});

describe("a question over a filled sheet", () => {
  it("takes Escape for itself; the next one closes the sheet", async () => {
    openModal(html`<input class="field" value="적던 글">`);
    const question = askDel("「나무」");
    press("Escape");
    expect(await question).toBe(false);
    expect(modalOpen()).toBe(true);
    expect($<HTMLInputElement>("#modal-in .field")?.value).toBe("적던 글");
    press("Escape");
    expect(modalOpen()).toBe(false);
  });

  it("covers the sheet until the press that cancelled it is over", async () => {
    openModal(html`<p>글</p>`);
    const question = askOk("정말요?");
    const layer = $(".ask");
    layer?.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
    expect(await question).toBe(false);
    expect(layer?.isConnected).toBe(true);
    vi.advanceTimersByTime(200);
    expect(layer?.isConnected).toBe(false);
    expect(modalOpen()).toBe(true);
  });
});

it("leaves the Escape that ends a composition to the field", async () => {
  const question = askText("이름");
  press("Escape", { isComposing: true });
  expect(await answer(question)).toBe("open");
});

it("is put once, however fast Enter is pressed in the field that leads to it", () => {
  const field = document.createElement("input");
  field.addEventListener("keydown", () => void askDate("언제까지?"));
  document.body.append(field);
  field.focus();
  for (let times = 0; times < 2; times++) press("Enter", {}, document.activeElement ?? undefined);
  expect(boxes()).toHaveLength(1);
});

it("tells whoever hears it what it is about, and not its title alone", () => {
  void askOk("지울까요?", { desc: "되돌릴 수 없어요" });
  expect(boxes()[0]?.ariaDescribedByElements?.map(({ textContent }) => textContent)).toEqual([
    "되돌릴 수 없어요",
  ]);
});

it("comes up at once after a press, and else waits until nobody is in the middle of a word", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  const type = () =>
    field.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "insertCompositionText" }));
  type();
  void askOk("늦은 물음");
  await vi.advanceTimersByTimeAsync(900);
  type();
  await vi.advanceTimersByTimeAsync(900);
  expect(boxes()).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(200);
  expect(boxes()).toHaveLength(1);
  press("Escape");
  type();
  press("Enter", {}, field);
  void askOk("저장할까요?");
  expect(boxes()).toHaveLength(1);
});

it("is not answered by a line written past it, however long its person thinks before Enter", () => {
  void askOk("보낼까요?");
  vi.advanceTimersByTime(2000);
  const button = $(".ask [data-ok]") ?? undefined;
  /** Whether the button is left its key, after so many seconds. */
  const goesOn = (key: string, seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    return press(key, {}, button);
  };
  goesOn("a", 0);
  expect([goesOn(" ", 3), goesOn("Enter", 3), goesOn("Enter", 0.5)]).toEqual([false, false, false]);
  expect(goesOn("Enter", 3)).toBe(true);
});

it("cancels all open questions with one Escape", async () => {
  const answers = Promise.all([askText("하나"), askPick("둘", [{ value: 1, label: "하나" }])]);
  press("Escape");
  expect(await answers).toEqual([null, null]);
});

it("shows text as text", () => {
  const name = `<img src=x onerror="alert(1)">`;
  void askText(name, name, { desc: name, ph: name });
  void askText(name, name, { multi: true });
  void askPick(name, [{ value: 1, label: name, desc: name }]);
  void askDel(name, { also: [[name, 1]], note: name });
  expect($$("img")).toEqual([]);
  expect($<HTMLInputElement>("input.field")?.value).toBe(name);
  expect($<HTMLTextAreaElement>("textarea")?.value).toBe(name);
});

describe("askText", () => {
  it("holds somebody's words from the first letter until it is answered", () => {
    void askText("반려할까요?", "촬영");
    const field = $<HTMLInputElement>(".ask .field");
    if (!field) throw new Error("no field");
    expect(questionHoldsWork()).toBe(false);
    field.value += "이 겹쳐요";
    expect(questionHoldsWork()).toBe(true);
    press("Escape");
    expect(questionHoldsWork()).toBe(false);
  });

  it("keeps asking while the answer is empty, unless that is allowed", async () => {
    const needed = askText("이름", "  ");
    click("[data-ok]");
    expect(await answer(needed)).toBe("open");
    press("Escape");
    const free = askText("이름", "  ", { allowEmpty: true });
    click("[data-ok]");
    expect(await free).toBe("");
  });

  it("confirms with Enter, in a text area only with ⌘ or Ctrl", async () => {
    const line = askText("이름", " 가 ");
    press("Enter", { isComposing: true }, $(".ask .field") ?? undefined);
    expect(await answer(line)).toBe("open");
    press("Enter", {}, $(".ask .field") ?? undefined);
    expect(await line).toBe("가");
    vi.advanceTimersByTime(200);
    const area = askText("이유", "나", { multi: true });
    press("Enter", {}, $(".ask .field") ?? undefined);
    expect(await answer(area)).toBe("open");
    press("Enter", { ctrlKey: true }, $(".ask .field") ?? undefined);
    expect(await area).toBe("나");
  });
});

describe("askDel", () => {
  it.each([
    ["「나무」", {}, "「나무」를 지울까요?", "지운 자료는 되살릴 수 있어요."],
    [
      "업무 「물」",
      {
        also: [
          ["진행표", 2],
          ["파일", 0],
          ["대본", 1],
        ] as const,
        note: "덧붙임",
      },
      "업무 「물」을 지울까요?",
      "함께 지워집니다 — 진행표 2건 · 대본 1건덧붙임지운 자료는 되살릴 수 있어요.",
    ],
  ])("names %s and what goes with it", (what, options, title, text) => {
    void askDel(what, options);
    expect($(".ask .mdl-t")?.textContent).toBe(title);
    expect($(".ask .mdl-s")?.textContent).toBe(text);
  });
});

it("puts the focus on the first choice, skips gaps and answers with the value", async () => {
  const question = askPick("어떻게 할까요?", [
    null,
    { value: "drop", label: "버리기", danger: true },
    { value: "keep", label: "두기" },
  ]);
  vi.advanceTimersByTime(60);
  expect(document.activeElement?.textContent?.trim()).toBe("버리기");
  boxes()[0]?.querySelectorAll<HTMLElement>("[data-way]")[1]?.click();
  expect(await question).toBe("keep");
});

// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { $, $$, fill } from "../../base/dom";
import { html } from "../../base/html";
import { redraw } from "../drawing/redraw";
import { wireDrag } from "../hand/drag";
import { closePop, popBeside } from "../layers/popup";
import { modalOpen, openModal } from "../layers/sheet";
import { isCalled, searchTexts } from "../lists/search-key";
import { chips, chosenChips, wireManyChips, wireOneChip } from "./chips";
import { searchPick } from "./search-pick";
import { withButton } from "./with-button";

const key = (name: string, at: Element | null = document.body) =>
  at?.dispatchEvent(new KeyboardEvent("keydown", { key: name, bubbles: true, cancelable: true }));
const pointer = (type: string, at: Element | null, x = 0, y = 0) =>
  at?.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: x, clientY: y, pointerId: 1 }));

beforeEach(() => {
  closePop();
  document.body.innerHTML = `<div id="modal"><div id="modal-in"></div></div><div id="place"></div>`;
});

it("marks one chip of a row, or any number", () => {
  const place = $("#place") ?? document.body;
  const choices = ["a", "b", "c"].map((value) => ({ value, label: value }));
  fill(place, html`${chips("one", choices, "a")}${chips("many", choices, ["a"])}`);
  const pick = vi.fn();
  wireOneChip(place, "one", pick);
  wireManyChips(place, "many");
  for (const chip of $$("[data-v=c]", place)) chip.click();
  // What hangs on the choice would begin anew.
  $("[data-chips=one] [data-v=c]", place)?.click();
  expect(pick.mock.calls).toEqual([["c"]]);
  expect(chosenChips(place, "one")).toEqual(["c"]);
  expect(chosenChips(place, "many")).toEqual(["a", "c"]);
});

it("runs a button's work once and gives its label back, whatever happens", async () => {
  const button = document.createElement("button");
  button.innerHTML = "<i></i>저장";
  let fail = (_: Error): void => {};
  const work = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)));
  const first = withButton(button, work, "저장 중…");
  await withButton(button, work);
  expect(button.textContent).toBe("저장 중…");
  fail(new Error("아니요"));
  await expect(first).rejects.toThrow("아니요");
  expect(work).toHaveBeenCalledTimes(1);
  expect(button.disabled).toBe(false);
  expect(button.innerHTML).toBe("<i></i>저장");
});

it("keeps a button out of reach while its work runs, and shows then what was drawn meanwhile", async () => {
  const place = $("#place") ?? document.body;
  redraw(place, html`<button>보내기</button>`);
  const button = $<HTMLButtonElement>("button", place);
  const work = async () => {
    redraw(place, html`<button title="${1}">보내기</button>`);
    expect(place.textContent).toBe("보내는 중…");
    expect(button?.disabled).toBe(true);
    redraw(place, html`<button disabled>보냈어요</button>`);
  };
  await withButton(button, work, "보내는 중…");
  expect(place.innerHTML).toBe('<button disabled="">보냈어요</button>');
});

describe("searching", () => {
  it.each([
    ["강남구청", "강나", true],
    ["강남구청 약도.pdf".normalize("NFD"), "강나", true],
    ["강남구청", "\u200b강남\u200b", true],
    ["강남구청", "강ㄴ", true],
    ["가나다", "간", true],
    ["닭갈비", "닭ㄱ", true],
    ["Kovarin 서울", "서울 kov", true],
    ["강남", "강북", false],
  ])("%s, typed %s: %s", (text, typed, found) => {
    expect(searchTexts(typed)(text)).toBe(found);
  });

  it("finds a company however its name is written, and no neighbour", () => {
    const typed =
      "세온안키친 | 세온안 키친 | 세온 안키친 | (주)세온안키 친 | 주)세온안 키친 | 주식회사 세온안 키 | 세온안키친 Co., Ltd. | (재)세온안 키친";
    const texts = [
      "세온안 키친",
      "세온안키친",
      "㈜세온안 키친",
      "주식회사세온안 키친",
      "가을 · 세온안 키친",
      "가온들 키친",
    ];
    const found = typed.split(" | ").map((name) => texts.map(searchTexts(name)));
    expect(found).toEqual(found.map(() => texts.map((text) => text !== "가온들 키친")));
  });

  it("takes nobody for called by a name that was not typed", () => {
    expect(["", "(주)"].map((typed) => isCalled(typed)(""))).toEqual([false, false]);
  });

  it("reads a text at once that repeats a legal form", () => {
    expect(isCalled("한강")("주식회사 ".repeat(100))).toBe(false);
  });

  it("finds a text at every stage of typing it, and no other", () => {
    const stages = ["ㄷ", "다", "달", "닭", "닭ㄱ", "닭가", "닭갈", "닭갋", "닭갈비", "(주) 닭"];
    expect(stages.filter((typed) => !searchTexts(typed)("맛있는 닭갈비 (주)"))).toEqual([]);
    expect(stages.filter((typed) => searchTexts(typed)("맛있는 밥 (주)"))).toEqual([]);
    expect(searchTexts("")("무엇이든")).toBe(true);
  });

  it("picks one of thousands by typing and arrow keys", async () => {
    const entries = Array.from({ length: 5000 }, (_, at) => ({ value: at, label: `업체 ${at}` }));
    const picked = searchPick("고르기", entries);
    const input = $<HTMLInputElement>(".ask input");
    expect($$(".ask .it").length).toBeLessThan(200);
    if (input) input.value = "499";
    input?.dispatchEvent(new Event("input"));
    key("ArrowDown", input);
    key("Enter", input);
    expect(await picked).toBe(1499);
  });

  it.each([
    ["한강", "(주)한강 · 이준"],
    ["한강상", "한강상사 · 강다인"],
    ["Blue Co", "Blue Corner"],
    ["루담", "가을 촬영 · 루담"],
  ])("gives the one who is called %s, though others that begin alike stand before", async (typed, meant) => {
    const labels = [
      "한강상사 · 강다인",
      "한강 물산",
      meant,
      "Blue Bird",
      "봄 촬영 · 루담상점",
      "가을 촬영 · 루담",
    ];
    const picked = searchPick(
      "고르기",
      labels.map((label) => ({ value: label, label })),
    );
    const input = $<HTMLInputElement>(".ask input");
    if (input) input.value = typed;
    input?.dispatchEvent(new Event("input"));
    key("Enter", input);
    expect(await picked).toBe(meant);
  });
});

describe("a drag", () => {
  const done: string[] = [];
  const screen = new AbortController();
  beforeEach(() => {
    done.length = 0;
    const place = $("#place") ?? document.body;
    place.innerHTML = "<b>끌기</b>";
    const drag = { move: () => done.push("move"), drop: () => done.push("drop") };
    wireDrag(place, "b", () => ({ ...drag, cancel: () => done.push("cancel") }), screen.signal);
    place.addEventListener("click", () => done.push("click"));
    pointer("pointerdown", $("b"), 10, 10);
  });
  // Clicks count again a moment after a drag.
  afterEach(() => new Promise((passed) => setTimeout(passed)));
  const release = () => {
    pointer("pointerup", $("b"), 40, 10);
    $("b")?.click();
  };

  it("begins only with real movement", () => {
    pointer("pointermove", $("b"), 12, 10);
    release();
    expect(done).toEqual(["click"]);
  });
  it("drops where the button comes up, without a click", () => {
    pointer("pointermove", $("b"), 40, 10);
    release();
    expect(done).toEqual(["move", "drop"]);
  });
  it("is cancelled by Escape alone, and the sheet stays", () => {
    openModal(html`<p>글</p>`);
    pointer("pointermove", $("b"), 40, 10);
    key("Escape");
    release();
    expect(done).toEqual(["move", "cancel"]);
    expect(modalOpen()).toBe(true);
  });
  it("ends with its screen", () => {
    pointer("pointermove", $("b"), 40, 10);
    screen.abort();
    release();
    expect(done).toEqual(["move", "cancel"]);
  });
});

describe("a pop-up", () => {
  const open = (opener: Element | null) =>
    opener && popBeside(opener, html`<button type="button">하나</button>`, () => {});
  const shown = () => $$(".pop").length;

  it("closes by a press outside or a second one on its opener", () => {
    const place = $("#place");
    open(place);
    pointer("pointerdown", place);
    expect(shown()).toBe(1);
    open(place);
    expect(shown()).toBe(0);
    open(place);
    pointer("pointerdown", document.body);
    expect(shown()).toBe(0);
  });

  const pressBeside = () => {
    pointer("pointerdown", $("#modal"));
    $("#modal")?.click();
  };
  it.each([
    ["Escape", () => key("Escape")],
    ["a press beside both", pressBeside],
  ])("over a sheet, takes %s for itself", (_, leave) => {
    openModal(html`<button id="more" type="button">더</button>`);
    open($("#more"));
    leave();
    expect(shown()).toBe(0);
    expect(modalOpen()).toBe(true);
    leave();
    expect(modalOpen()).toBe(false);
  });
});

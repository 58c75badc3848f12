// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { html } from "../../base/html";
import { redraw } from "../drawing/redraw";
import { filterMenu, searchField, wireFilters } from "./filter-bar";

const OWNERS = [
  { value: "all", label: "담당자 전체" },
  { value: "100001", label: "윤하린" },
];
let words = "";
let owner = "all";
const drawn = vi.fn();
let signal = new AbortController();

function draw(): void {
  drawn();
  redraw(
    document.body,
    html`${searchField("q", words, "찾기")}${filterMenu("who", "담당자", OWNERS, owner)}`,
  );
  signal.abort();
  signal = new AbortController();
  const filters = {
    q: (text: string) => {
      words = text;
    },
    who: (id: string) => {
      owner = id;
      words = "";
    },
  };
  wireFilters(document.body, filters, draw, signal.signal);
}

const field = () => document.querySelector<HTMLInputElement>("#q") as HTMLInputElement;
function type(text: string): void {
  field().focus();
  field().value = text;
  field().dispatchEvent(new Event("input"));
}

beforeEach(() => {
  vi.useFakeTimers();
  words = "";
  owner = "all";
  draw();
  drawn.mockClear();
});
afterEach(() => vi.useRealTimers());

it("draws once when the person stops typing, and at once for Enter", () => {
  type("보");
  vi.advanceTimersByTime(200);
  type("보람 ");
  vi.advanceTimersByTime(200);
  expect([words, drawn.mock.calls.length]).toEqual(["보람", 0]);
  vi.advanceTimersByTime(100);
  expect(drawn).toHaveBeenCalledOnce();

  type("보람상");
  field().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
  vi.advanceTimersByTime(0);
  expect(drawn).toHaveBeenCalledTimes(2);
});

it("draws what was found before Tab leaves the field, also with its last syllable in the making", () => {
  type("보람");
  const tab = { key: "Process", code: "Tab", isComposing: true };
  for (let times = 0; times < 2; times++) field().dispatchEvent(new KeyboardEvent("keydown", tab));
  expect(drawn).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(300);
  expect(drawn).toHaveBeenCalledOnce();
});

it("keeps what is being typed when something else draws meanwhile, and still searches for it", () => {
  type("늘봄 ");
  draw();
  expect([field().value, document.activeElement]).toEqual(["늘봄 ", field()]);
  vi.advanceTimersByTime(300);
  expect(drawn).toHaveBeenCalledTimes(2);
});

it("shows an empty field when another filter has ended the search", () => {
  type("보람");
  vi.advanceTimersByTime(300);
  field().blur();
  vi.advanceTimersByTime(10);
  const menu = document.querySelector("select") as HTMLSelectElement;
  menu.value = "100001";
  menu.dispatchEvent(new Event("change"));
  expect([owner, field().value]).toEqual(["100001", ""]);
});

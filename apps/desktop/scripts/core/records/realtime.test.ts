// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { html } from "../../base/html";
import { render, VIEWS } from "../render";
import { S } from "../store";
import { flushRealtimeRender, installRealtime } from "./realtime";
import { onlookers } from "./sync";

let draws = 0;
VIEWS.dash = () => {
  draws++;
  return html`<input data-keep placeholder="할 일"><textarea id="memo"></textarea><div id="doc" contenteditable="true" tabindex="0"></div><button id="go"></button>`;
};

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `<div id="app" class="on"><nav id="nav"></nav><main id="view"></main></div>`;
  S.me = "100001";
  installRealtime();
  render();
  draws = 0;
});

const focus = (id: string) => document.querySelector<HTMLElement>(id)?.focus();

test("changes of several collections are drawn once", () => {
  for (const name of ["tasks", "crm", "files"]) onlookers.changed(name);
  vi.advanceTimersByTime(89);
  expect(draws).toBe(0);
  vi.advanceTimersByTime(1000);
  expect(draws).toBe(1);
});

test.each(["[data-keep]", "#memo", "#doc"])(
  "who writes in %s is left in peace, and keeps the field",
  (name) => {
    focus(name);
    const field = document.activeElement as HTMLTextAreaElement;
    field.value = "반쯤 쓴";
    field.dispatchEvent(new Event("input", { bubbles: true }));
    onlookers.changed("tasks");
    vi.advanceTimersByTime(1900);
    expect(draws).toBe(0);
    vi.advanceTimersByTime(600);
    expect(draws).toBe(1);
    expect(document.activeElement).toBe(field);
    expect(field.value).toBe("반쯤 쓴");
  },
);

test("a locked screen is drawn when it is back", () => {
  const app = document.querySelector("#app");
  app?.classList.remove("on");
  onlookers.changed("tasks");
  vi.advanceTimersByTime(5000);
  expect(draws).toBe(0);
  app?.classList.add("on");
  flushRealtimeRender();
  expect(draws).toBe(1);
});

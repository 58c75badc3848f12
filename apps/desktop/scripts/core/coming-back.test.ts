// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from "vitest";
import { today } from "../base/dates";
import { $ } from "../base/dom";
import { html } from "../base/html";
import { installComingBack, onNewDay } from "./coming-back";
import { render, VIEWS } from "./render";
import { S } from "./store";

afterEach(() => vi.useRealTimers());

it("shows the new day to whoever comes back to a window left open overnight", () => {
  vi.useFakeTimers({ now: new Date(2026, 7, 6, 23, 59) });
  document.body.innerHTML = `<div id="app" class="on"></div><main id="view"></main>`;
  VIEWS.dash = () => html`${today()}`;
  S.me = "100001";
  installComingBack();
  const turned = vi.fn();
  onNewDay(turned);
  render();
  vi.advanceTimersByTime(120_000);
  expect($("#view")?.textContent).toBe("2026-08-07");
  expect(turned).toHaveBeenCalledOnce();
});

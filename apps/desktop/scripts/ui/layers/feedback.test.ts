// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { $, $$ } from "../../base/dom";

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetModules();
  document.body.innerHTML = `<div id="toast"></div><div id="busy" hidden><b id="busy-t"></b><i id="busy-s"></i>
    <div id="busy-bar" class="flow"><div id="busy-fill"></div></div></div>`;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("shows each toast its full time", async () => {
  const { toast } = await import("./toast");
  toast("하나");
  vi.advanceTimersByTime(2000);
  toast("<b>둘</b>");
  vi.advanceTimersByTime(2399);
  expect($("#toast.on")?.textContent).toBe("<b>둘</b>");
  vi.advanceTimersByTime(1);
  expect($("#toast.on")).toBeNull();
});

describe("busy", () => {
  it("flows until it knows the size of the work", async () => {
    const { busy } = await import("./busy");
    busy.step("전", 1, 2);
    expect($("#busy-s")?.textContent).toBe("");
    busy.on("보내는 중");
    busy.step("첫째", 0, 0);
    expect($("#busy-bar.flow")).not.toBeNull();
    busy.step(null, 1, 3);
    expect($("#busy-bar.flow")).toBeNull();
    expect($("#busy-fill")?.style.width).toBe("33%");
    expect($("#busy-s")?.textContent).toBe("첫째");
  });

  it("goes by itself once nothing has moved for a minute, and does not come back", async () => {
    const { busy } = await import("./busy");
    busy.on();
    for (const minute of [1, 2, 3]) {
      vi.advanceTimersByTime(60_000);
      busy.step(null, minute, 9);
    }
    expect($("#busy")?.hidden).toBe(false);
    vi.advanceTimersByTime(70_000);
    expect($("#busy")?.hidden).toBe(true);
    busy.step("더", 1, 2);
    expect($("#busy")?.hidden).toBe(true);
  });
});

it("keeps one card for all failures", async () => {
  const { saveFailureNotice } = await import("./failure-card");
  const takeBack = saveFailureNotice({ message: "하나", why: "까닭", action: "할 일" });
  saveFailureNotice({ message: "<i>둘</i>", why: "", action: "" });
  vi.advanceTimersByTime(20);
  expect($$("[role=alert]").map((card) => card.textContent?.replace(/\s+/g, ""))).toEqual(["<i>둘</i>✕"]);
  takeBack();
  expect($(".fail.on")).not.toBeNull();
  $(".fail-x")?.click();
  expect($(".fail.on")).toBeNull();
});

it("throws no confetti when the system asks for reduced motion", async () => {
  const animate = vi.fn();
  Object.assign(HTMLElement.prototype, { animate });
  const from = new DOMRect(10, 10, 20, 20);
  (await import("./confetti")).confetti(from, 5);
  expect($$(".confetti")).toHaveLength(5);
  vi.advanceTimersByTime(1150);
  expect($$(".confetti")).toEqual([]);
  vi.resetModules();
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  (await import("./confetti")).confetti(from, 5);
  expect($$(".confetti")).toEqual([]);
});

it("lists what went wrong, and where", async () => {
  await import("./error-strip");
  const filename = "https://localhost/scripts/main.ts?t=1";
  window.dispatchEvent(new ErrorEvent("error", { error: new Error("<b>헉</b>"), filename, lineno: 7 }));
  window.dispatchEvent(new ErrorEvent("error", { message: "끊김" }));
  window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason: undefined }));
  window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason: "그냥" }));
  expect($$(".errs-l").map((line) => line.textContent)).toEqual([
    "[오류] <b>헉</b>  @ main.ts:7",
    "[오류] 끊김",
    "[처리 안 된 실패] 알 수 없음",
    "[처리 안 된 실패] 그냥",
  ]);
});

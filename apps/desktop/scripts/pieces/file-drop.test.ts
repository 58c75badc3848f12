// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { BackendError } from "../../backend/errors";
import { server } from "../core/server";
import { storeOn } from "./file-drop";

const picked = new File(["hello"], "견적.pdf");
const upload = vi.fn<() => Promise<string>>();
let mark: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  upload.mockReset();
  mark = document.createElement("span");
  server.client = {
    connected: true,
    getMeta: async () => null,
    setMeta: async () => {},
    internalUpload: upload,
  };
});
afterEach(() => {
  server.client = undefined;
  vi.useRealTimers();
});

it("begins again by itself once the line is back, and says so until then", async () => {
  upload.mockRejectedValue(new BackendError("backend/unavailable"));
  const tried = vi.fn();
  const stored = storeOn(mark, picked, { scope: "file" }, { tried });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(mark.textContent).toBe("연결이 끊겼어요 · 이어지면 저절로 다시 올려요");
  expect(tried.mock.lastCall).toEqual([false]);
  upload.mockResolvedValue("object");
  dispatchEvent(new Event("online"));
  expect(await stored).toMatchObject({ path: "object" });
});

it.each(["backend/rate-limited", "backend/internal", "auth/company-signin-required"])(
  "lets the person try again what was not taken just now (%s), and goes on waiting for it",
  async (why) => {
    upload.mockRejectedValue(new BackendError(why));
    const stored = storeOn(mark, picked, { scope: "file" });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(mark.textContent).toBe("올리지 못했어요다시 올리기");

    upload.mockResolvedValue("object");
    mark.querySelector("button")?.click();
    expect(await stored).toMatchObject({ path: "object" });
    expect(mark.querySelector("button")).toBeNull();
  },
);

it("says why the server will never take a file, and lets go of one that was taken out", async () => {
  upload.mockRejectedValue(
    new BackendError("backend/invalid-argument", { message: "95MB를 넘는 파일은 올릴 수 없어요" }),
  );
  const list = new AbortController();
  const stored = storeOn(mark, picked, { scope: "file" }, { signal: list.signal });
  await vi.advanceTimersByTimeAsync(0);
  expect([mark.textContent, mark.querySelector("button")]).toEqual([
    "95MB를 넘는 파일은 올릴 수 없어요",
    null,
  ]);
  list.abort();
  await expect(stored).rejects.toThrow();
});

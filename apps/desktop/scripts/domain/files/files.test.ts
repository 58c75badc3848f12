// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from "vitest";
import { BackendError } from "../../../backend/errors";
import { hasUnsaved } from "../../core/records/save";
import { server } from "../../core/server";
import { DRIVE } from "./files";

const picked = new File(["hello"], "견적.pdf", { type: "application/pdf" });
const nothingElse = { connected: true, getMeta: async () => null, setMeta: async () => {} };

afterEach(() => {
  server.client = undefined;
  vi.useRealTimers();
});

it("writes sizes as people read them", () => {
  expect([500, 1536, 1_048_576].map(DRIVE.humanSize)).toEqual(["0KB", "2KB", "1.0MB"]);
});

it("stores a file on the server and keeps no address of this window", async () => {
  const shares: number[] = [];
  server.client = {
    ...nothingElse,
    async internalUpload(folder, name, body, type, onProgress) {
      onProgress?.(0.5);
      return [folder, name, type, (body as Blob).size].join("|");
    },
  };
  const stored = await DRIVE.upload(picked, { scope: "doc" }, (share) => shares.push(share));
  expect(stored).toMatchObject({ path: "doc|견적.pdf|application/pdf|5", link: "", driveStub: false });
  expect(shares).toEqual([0.5, 1]);
});

it("announces nothing that was not stored", async () => {
  const progress = vi.fn();
  server.client = { ...nothingElse, internalUpload: () => Promise.reject(new Error("offline")) };
  await expect(DRIVE.upload(picked, { scope: "file" }, progress)).rejects.toThrow("offline");
  server.client = { ...nothingElse, connected: false };
  await expect(DRIVE.upload(picked, { scope: "file" }, progress)).rejects.toMatchObject({
    code: "backend/read-only",
  });
  expect(progress).not.toHaveBeenCalled();
});

it("tries again when the connection broke, and asks before the window closes meanwhile", async () => {
  vi.useFakeTimers();
  const upload = vi
    .fn()
    .mockRejectedValueOnce(new BackendError("backend/unavailable"))
    .mockResolvedValue("object");
  server.client = { ...nothingElse, internalUpload: upload };
  const stored = DRIVE.upload(picked, { scope: "file" });
  expect(hasUnsaved()).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(await stored).toMatchObject({ path: "object" });
  expect(upload).toHaveBeenCalledTimes(2);
});

it("keeps files in the window where there is no server", async () => {
  vi.useFakeTimers();
  const upload = DRIVE.upload(picked, { scope: "file" });
  await vi.advanceTimersByTimeAsync(900);
  const stored = await upload;
  expect(stored).toMatchObject({ path: "", name: "견적.pdf", size: "0KB", driveStub: true });
  expect(stored.fileId).toMatch(/^drv_[a-z0-9]{10}$/);
  expect(stored.link).toMatch(/^blob:/);
});

// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { createServer } from "../../../company-server/server";
import { ApiBackend } from "./api-adapter";
import { commandsOf } from "./commands";
import { inert } from "./commands-files";
import { BACKEND_ERROR, BackendError } from "./errors";

/** The client as a PM uses it, against the strict server, which keeps a list of what reached it. */
function office() {
  const server = createServer({ example: false });
  server.controls.seed("staff", [
    {
      id: "100001",
      name: "대표",
      perm: "pm",
      role: "대표",
      dept: "경영",
      color: "#111111",
      workEmail: "pm@kovarin.example",
    },
  ]);
  server.controls.seed("crm", [{ id: "c1", brand: "여름" }]);
  const { token } = server.controls.openSession("100001");
  const api = new ApiBackend({
    config: { baseUrl: "http://company.example", workspace: "kovarin" },
    getToken: () => token,
    fetchImpl: async (url, init) => server.app.request(String(url), init),
  });
  server.controls.clearRequests();
  return { ...commandsOf(api), controls: server.controls };
}

let here: ReturnType<typeof office>;
beforeEach(() => {
  here = office();
});

const sent = () =>
  here.controls
    .requests()
    .map(({ method, path }) => `${method} ${path.replace("/v1/workspaces/kovarin", "")}`);
const codeOf = async (work: Promise<unknown>) => {
  const error = await work.catch((failure) => failure);
  return error instanceof BackendError ? error.code : error;
};

test("a mail sent twice is two mails, each done once", async () => {
  const mail = { to: "you@brand.example", subject: "안녕하세요", text: "본문" };
  await here.callSendMail(mail);
  await here.callSendMail(mail);
  const keys = here.controls.requests().map(({ idempotencyKey }) => idempotencyKey);
  expect(new Set(keys.filter(Boolean)).size).toBe(2);
  expect(here.controls.outbox().mail).toHaveLength(2);
});

test("a guest network's page is no success", async () => {
  here.controls.disturb({ path: "/mail/send", html: "<html>Wi-Fi 로그인</html>" });
  const mail = { to: "you@brand.example", subject: "안녕하세요", text: "본문" };
  expect(await codeOf(here.callSendMail(mail))).toBe(BACKEND_ERROR.UNAVAILABLE);
});

test("an id that cannot stand in a path is refused before anything is sent", async () => {
  await expect(here.cancelMailBatch("a/b")).rejects.toThrow("batchId 형식이 올바르지 않습니다.");
  await expect(here.crmBoard("..")).rejects.toThrow("crm id 형식이 올바르지 않습니다.");
  await expect(here.slackMessages({ channel: "#a" })).rejects.toThrow("channel 형식이 올바르지 않습니다.");
  expect(sent()).toEqual([]);
});

test("queries carry what was given and nothing else", async () => {
  await here.readMail({ days: 60, max: 100, limit: 5 });
  await here.readMail();
  await here.slackMessages({ id: "C01", thread: "", limit: 40, more: {} }).catch(() => {});
  expect(sent()).toEqual([
    "GET /mailbox/messages?days=60&limit=100",
    "GET /mailbox/messages",
    "GET /slack/channels/C01/messages?thread=&limit=40",
  ]);
});

test("without a key the assistant is out of reach, in words for staff", async () => {
  const error = await here.callAI({ prompt: "?" }).catch((failure) => failure);
  expect(error).toMatchObject({ code: BACKEND_ERROR.UNAVAILABLE, operation: "ai.complete" });
});

describe("campaign boards", () => {
  test("keep their address until they are revoked", async () => {
    expect(await here.crmBoard("c1")).toMatchObject({ board: null });
    const first = await here.publishCrmBoard("c1", { brand: "여름", contact: "", rows: [] });
    const again = await here.publishCrmBoard("c1", { brand: "여름", contact: "", rows: [] });
    expect(again.board?.url).toBe(first.board?.url);
    expect(await here.boardSummaries()).toMatchObject([{ crmId: "c1", url: first.board?.url }]);
    await here.revokeCrmBoard("c1");
    expect(await here.boardSummaries()).toEqual([]);
  });

  test("a broken answer is not taken for a missing board", async () => {
    here.controls.disturb({ path: "/campaign-boards", status: 200, body: {} });
    here.controls.disturb({ path: "/crm/c1/board", status: 200, body: {} });
    await expect(here.boardSummaries()).rejects.toThrow("보드 목록 응답에 rows 배열이 없습니다.");
    await expect(here.crmBoard("c1")).rejects.toThrow("보드 응답에 board 필드가 없습니다.");
  });
});

test("public pages stand under a safe key, and the first that fails ends the row", async () => {
  here.controls.disturb({ path: "/public-assets/b", status: 403 });
  await expect(here.publishAssets({ "company 안내": "1", b: "2", c: "3" })).rejects.toThrow();
  expect(sent()).toEqual(["PUT /public-assets/company___", "PUT /public-assets/b"]);
  here.controls.disturb({ path: "/public-assets", status: 200, body: {} });
  expect(await here.hostMailAsset("제안 서", "<p>")).toBe("http://company.example/assets/____");
});

test("only videos and raster pictures go to the magazine", async () => {
  const file = (type: string) => new Blob(["x"], { type });
  await expect(here.magazineUpload("i1", "a.svg", file("image/svg+xml"))).rejects.toThrow("래스터 이미지");
  await expect(here.magazineUpload("", "a.png", file("image/png"))).rejects.toThrow("발행 번호가 없습니다");
  expect(sent()).toEqual([]);
});

test("a scanner may send a large file on by itself, as slowly as the line is, before the server answers", async () => {
  vi.useFakeTimers();
  const abort = vi.fn();
  class HeldBack {
    upload: { onload?(sent: { total: number }): void } = {};
    open() {}
    setRequestHeader() {}
    send = () => this.upload.onload?.({ total: 50_000_000 });
    abort = abort;
  }
  vi.stubGlobal("XMLHttpRequest", HeldBack);
  void here.internalUpload("file", "본편.mp4", new Blob(["x"], { type: "video/mp4" }));
  await vi.advanceTimersByTimeAsync(500_000);
  expect(abort).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(100_000);
  expect(abort).toHaveBeenCalled();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("a stored file is downloaded once and cannot act as the page", async () => {
  await expect(here.fileURL("")).rejects.toThrow("자료 경로가 없습니다");
  await expect(here.fileURL("a/../b")).rejects.toThrow("열 수 없는 경로입니다");
  expect(await codeOf(here.fileURL("gone"))).toBe(BACKEND_ERROR.INTERNAL);
  here.controls.disturb({ path: "/objects/doc1", html: "<!doctype html><p onclick=steal()>계약서" });
  const [one, two] = await Promise.all([here.fileURL("doc1"), here.fileURL("doc1")]);
  expect(one).toBe(two);
  expect(sent()).toEqual(["GET /objects/gone/download", "GET /objects/doc1/download"]);

  const page = await inert(new Blob(["<!doctype html><script>steal()</script>"], { type: "text/html" }));
  expect(await page.text()).toMatch(
    /^<!doctype html><meta http-equiv="Content-Security-Policy" content="script-src 'none'/,
  );
  expect((await inert(new Blob(["<svg onload=steal()>"], { type: "image/svg+xml" }))).type).toBe(
    "application/octet-stream",
  );
  expect((await inert(new Blob(["%PDF"], { type: "application/pdf" }))).type).toBe("application/pdf");
});

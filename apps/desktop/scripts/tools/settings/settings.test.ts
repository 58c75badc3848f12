// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Staff } from "../../../../../contracts";
import type { UpdateStatus } from "../../../../../contracts/bridge";
import { newPage } from "../../../../../tests/new-page";
import { device } from "../../base/device";
import { server } from "../../core/server";
import { COLLECTIONS, DB, S } from "../../core/store";
import { trashPush } from "../../core/trash/list";
import { closeModal, modalOpen } from "../../ui/layers/sheet";
import { settingsModal } from ".";

const $$text = (selector: string): (string | undefined)[] =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent?.replace(/\s+/g, " ").trim());
const press = (selector: string): void => {
  const element = document.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`Nothing to press: ${selector}`);
  element.click();
};
const settled = (): Promise<void> => new Promise((done) => setTimeout(done, 5));

beforeEach(() => {
  localStorage.clear();
  newPage();
  document.body.innerHTML = `<nav id="nav"></nav><div id="toast"></div><div id="modal"><div id="modal-in"></div></div>`;
  DB.staff.push({ id: "100001", perm: "pm" } as Staff, { id: "100002", perm: "member" } as Staff);
  Object.assign(S, { me: "100001", navHide: {}, notifyKinds: undefined });
});
afterEach(() => {
  closeModal();
  vi.unstubAllGlobals();
  server.client = undefined;
  for (const name of COLLECTIONS) DB[name].length = 0;
});

it("folds menus for one person, and forgets those they may no longer open", () => {
  S.navHide = { "100001": ["mail"], "100002": ["contract", "sms"] };
  settingsModal();
  expect($$text(".kv-k").at(-1)).toBe("그 밖에");
  press('[data-menu="crm"]');
  expect([S.navHide["100001"], $$text("[data-count]")]).toEqual([["mail", "crm"], ["2개 접어 둠"]]);
  press("[data-all]");
  S.me = "100002";
  settingsModal();
  expect($$text(".kv-k")).not.toContain("그 밖에");
  expect(S.navHide).toEqual({ "100002": ["sms"] });
});

it("takes no kind of notice at all as a choice", () => {
  vi.stubGlobal(
    "Notification",
    Object.assign(() => {}, { permission: "granted" }),
  );
  settingsModal();
  for (const kind of ["req", "task", "mail"]) press(`[data-v="${kind}"]`);
  expect(S.notifyKinds).toEqual([]);
  settingsModal();
  expect($$text('[data-chips="notices"] .on')).toEqual([]);
});

it("brings back from the trash only what is missing", async () => {
  const [task, sketch] = [{ id: "t1" }, { id: "k1" }];
  device.write("kvos_trash_v1", [
    null,
    "?",
    { id: "e1", at: Date.now(), by: "100001", kind: "task", payload: null },
  ]);
  trashPush("task", "콘티", { task, sketches: [sketch, { id: "k2" }], note: "?" });
  trashPush("etc", "모르는 것", { other: [1] });
  DB.tasks.push(task as never);
  settingsModal();
  expect($$text("[data-id] .line-t")).toEqual(["콘티"]);
  expect($$text("[data-id] .note")).toEqual(["오늘 · 업무 1 · 스케치 2"]);
  press('[data-only="tasks"]');
  await settled();
  expect([$$text("#toast"), modalOpen()]).toEqual([["이미 다 있어서 되살릴 것이 없어요"], true]);
  press('[data-id] .btn[data-a="restore"]');
  await expect
    .poll(() => $$text("#toast"))
    .toEqual(["스케치 2개를 되살렸어요 · 이미 있던 1개는 그대로 뒀어요"]);
  expect([DB.sketches.length, modalOpen()]).toEqual([2, false]);
});

it("says when only a part came back from the trash", async () => {
  trashPush("task", "콘티", { task: { id: "t1" }, sketches: [{ id: "k1" }] });
  const { write } = device;
  const full = vi
    .spyOn(device, "write")
    .mockImplementation((key, value) => key !== "kovi8:sketches" && write(key, value));
  settingsModal();
  press('[data-id] .btn[data-a="restore"]');
  await expect.poll(() => $$text("#toast")).toEqual([expect.stringContaining("업무 1개를 되살렸어요 · ")]);
  full.mockRestore();
});

it("leaves the keyboard on the switch that draws its part anew", () => {
  settingsModal();
  for (const state of ["켜짐", "켜기"]) {
    document.querySelector<HTMLElement>("[data-lab]")?.focus();
    press("[data-lab]");
    expect(document.activeElement?.textContent).toBe(state);
  }
});

it.each([
  ["https://chat.example/allow", true],
  ["http://127.0.0.1:47620/chat/allow", true],
  ["http://chat.example/allow", false],
  ["javascript:alert(1)", false],
  ["", false],
])("connects the chat at %j: %s", async (url, opens) => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const slackStatus = async () => ({ connected: false });
  server.client = { connected: true, slackStatus, slackConnectUrl: async () => ({ url }) } as never;
  settingsModal();
  expect(document.querySelector<HTMLButtonElement>("[data-connect]")?.disabled).toBe(true);
  await settled();
  press("[data-connect]");
  await settled();
  expect(open.mock.calls).toEqual(opens ? [[url, "_blank", "noopener"]] : []);
  expect($$text("[data-status]")[0]).toBe(
    opens
      ? "새 창에서 허락한 뒤, 설정을 다시 열어 확인해 주세요"
      : "연결 주소를 받지 못했어요 — 잠시 뒤 다시 눌러 주세요",
  );
  open.mockRestore();
});

it("offers the restart once an update is there, whatever the shell answers behind that", async () => {
  let announce = (_: UpdateStatus): void => {};
  const listening = new Set<unknown>();
  // As on Windows and Linux: each outcome is told first.
  const telling = (told: UpdateStatus, answer: UpdateStatus) => async () => {
    announce(told);
    return answer;
  };
  const version = "1.5.0";
  vi.stubGlobal("kvosUpdate", {
    version: async () => "1.4.0",
    check: telling({ state: "available", version }, { state: "available", version }),
    apply: telling({ state: "downloaded", version }, { state: "downloading" }),
    install: async () => ({ state: "opened" }),
    onStatus(listen: typeof announce) {
      announce = listen;
      listening.add(listen);
      return () => listening.delete(listen);
    },
  });
  settingsModal();
  settingsModal();
  expect(listening.size).toBe(1);
  const said = () => $$text("[data-status]").at(-1);
  press("[data-check]");
  await settled();
  expect([said(), $$text("[data-version]")]).toEqual(["새 버전 1.5.0이 나왔어요", ["v1.4.0"]]);
  press("[data-next]");
  await settled();
  expect($$text("[data-next]")).toEqual(["지금 재시작"]);
  press("[data-next]");
  await settled();
  expect(said()).toBe("다운로드 페이지를 열었어요 — 받아서 설치해 주세요");
});

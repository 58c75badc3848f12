// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from "vitest";
import type { Project } from "../../../../contracts";
import { device } from "../base/device";
import { leave } from "../core/person";
import { server } from "../core/server";
import { DB, S } from "../core/store";
import { followInGCal, markGcalDeleted, pullFromGCal, syncProjectToGCal, syncTaskToGCal } from "./calendar";
import { newTask } from "./tasks/task";

/** A bridge that keeps events, and answers an upsert only after a while. */
const events = new Map<string, { id: string; title: string; date: string; time: string | null }>();
let made = 0;
let running = true;
const removed: string[] = [];

async function bridge(address: string, { body }: RequestInit): Promise<Response> {
  if (!running) throw new TypeError("refused");
  const asked = JSON.parse(String(body ?? "{}"));
  if (address.endsWith("/list"))
    return Response.json({ ok: true, events: [...events.values(), null, { id: "x" }] });
  if (address.endsWith("/remove")) {
    removed.push(asked.eventId);
    events.delete(asked.eventId);
    return Response.json({ ok: true });
  }
  await new Promise((done) => setTimeout(done, 5));
  const id = asked.eventId ?? `event-${++made}`;
  events.set(id, { id, title: asked.title, date: asked.date, time: asked.time });
  return Response.json({ ok: true, id });
}

const stored = (metadata: unknown, mayWrite = true) => {
  const meta = { value: metadata };
  server.client = {
    connected: true,
    getMeta: async () => meta.value,
    setMeta: async (_key, value) => {
      if (!mayWrite) throw new Error("forbidden");
      meta.value = value;
    },
  };
  return meta;
};

beforeEach(() => {
  vi.stubGlobal("fetch", bridge);
  events.clear();
  removed.length = 0;
  running = true;
  server.client = undefined;
  S.me = "111111";
  DB.tasks.splice(0);
  DB.projects.splice(0);
  localStorage.clear();
});

it("makes one event of two quick changes, with the latest date and time", async () => {
  const task = newTask({ text: "촬영", due: "2026-03-10", time: "11:00" });
  DB.tasks.push(task);
  const first = syncTaskToGCal(task);
  task.due = "2026-03-12";
  await Promise.all([first, syncTaskToGCal(task)]);
  expect([...events.values()]).toEqual([
    { id: task.gcalId, title: "촬영", date: "2026-03-12", time: "11:00" },
  ]);
});

it("takes the event away with the date, or once the task is private", async () => {
  const task = newTask({ text: "a", due: "2026-03-10" });
  DB.tasks.push(task);
  const project = { id: "P", title: "여름", brand: "보람", due: "2026-03-11", gcalId: null } as Project;
  DB.projects.push(project);
  await Promise.all([syncTaskToGCal(task), syncProjectToGCal(project)]);
  expect([...events.values()].map(({ title }) => title)).toEqual(["a", "여름 마감"]);
  task.private = true;
  project.due = null;
  await Promise.all([syncTaskToGCal(task), syncProjectToGCal(project)]);
  expect([events.size, task.gcalId, project.gcalId]).toEqual([0, null, null]);
});

it("leaves no event of a task that was deleted meanwhile", async () => {
  const task = newTask({ text: "a", due: "2026-03-10" });
  DB.tasks.push(task);
  const syncing = syncTaskToGCal(task);
  DB.tasks.splice(0);
  await syncing;
  await expect.poll(() => events.size).toBe(0);
});

it("gives a task from the trash an event of its own again", async () => {
  const task = newTask({ text: "a", due: "2026-03-10", gcalId: "trashed" });
  markGcalDeleted("trashed");
  DB.tasks.push(task);
  await syncTaskToGCal(task);
  expect([...events.keys()]).toEqual([task.gcalId]);
  expect(task.gcalId).not.toBe("trashed");
});

it("takes an event along that is still being made, and makes none for a move", async () => {
  const dated = (gcalId: string | null) => newTask({ text: "촬영", due: "2026-03-10", gcalId });
  const task = dated(null);
  markGcalDeleted("trashed");
  DB.tasks.push(task, dated(null), dated("trashed"));
  void syncTaskToGCal(task);
  await new Promise((done) => setTimeout(done));
  task.due = "2026-03-12";
  await Promise.all(DB.tasks.map(({ id }) => followInGCal(id)));
  expect([...events.values()]).toEqual([expect.objectContaining({ id: task.gcalId, date: "2026-03-12" })]);
});

it("leaves a task its event that nobody could take away, and gives back one that went with the date", async () => {
  const task = newTask({ text: "촬영", due: "2026-03-10" });
  DB.tasks.push(task);
  await syncTaskToGCal(task);
  const moveTo = (due: string | null) => {
    task.due = due;
    return followInGCal(task.id);
  };
  running = false;
  await moveTo(null);
  running = true;
  await moveTo("2026-03-11");
  expect([...events.values()]).toMatchObject([{ id: task.gcalId, date: "2026-03-11" }]);
  await moveTo(null);
  expect([events.size, task.gcalId]).toEqual([0, null]);
  await moveTo("2026-03-12");
  expect([...events.values()]).toMatchObject([{ id: task.gcalId, date: "2026-03-12" }]);
});

it("quietly does nothing without a bridge", async () => {
  running = false;
  const task = newTask({ text: "a", due: "2026-03-10", gcalId: "kept" });
  DB.tasks.push(task);
  await syncTaskToGCal(task);
  expect(task.gcalId).toBe("kept");
  expect(await pullFromGCal()).toEqual({ ok: false, error: "브리지 서버에 연결할 수 없음" });
});

it("adds its removals to those of colleagues, and keeps what it may not share", async () => {
  const meta = stored(["theirs"]);
  markGcalDeleted("mine");
  markGcalDeleted("mine-too");
  await expect.poll(() => meta.value).toEqual(expect.arrayContaining(["theirs", "mine", "mine-too"]));
  await expect.poll(() => device.read("kovi8:deletedGcalIds")).toBeNull();
  const closed = stored(["theirs"], false);
  markGcalDeleted("later");
  await new Promise((done) => setTimeout(done));
  expect(closed.value).toEqual(["theirs"]);
  expect(device.read("kovi8:deletedGcalIds")).toContain("later");
});

it("makes no task of an event that a colleague took away", async () => {
  stored(["gone"]);
  events.set("gone", { id: "gone", title: "회의", date: "2026-03-14", time: null });
  expect(await pullFromGCal()).toEqual({ ok: true, imported: 0, updated: 0 });
  expect(removed).toEqual(["gone"]);
});

it("pulls changes and new events in, never what was taken away", async () => {
  markGcalDeleted("dead");
  const task = newTask({ text: "a", due: "2026-03-10", gcalId: "t" });
  DB.tasks.push(task);
  DB.projects.push({ id: "P", title: "여름", due: "2026-03-11", gcalId: "p" } as Project);
  for (const [id, title, date] of [
    ["t", "b", "2026-03-12"],
    ["p", "다른 이름", "2026-03-13"],
    ["dead", "x", "2026-03-14"],
    ["new", "회의", "2026-03-15"],
    ["odd", "x", "2026-13-99"],
  ] as const)
    events.set(id, { id, title, date, time: null });
  expect(await pullFromGCal()).toEqual({ ok: true, imported: 1, updated: 2 });
  expect(task).toMatchObject({ text: "b", start: "2026-03-12", due: "2026-03-12" });
  expect(DB.projects[0]).toMatchObject({ title: "여름", due: "2026-03-13" });
  expect(DB.tasks[1]).toMatchObject({ text: "회의", owner: "111111", source: "google", gcalId: "new" });
  expect(removed).toEqual(["dead", "dead"]);
});

// The last one: nothing is saved any more after it.
it("keeps the event of somebody who leaves while it is written", async () => {
  const task = newTask({ text: "a", due: "2026-03-10", gcalId: "kept" });
  DB.tasks.push(task);
  const syncing = syncTaskToGCal(task);
  leave();
  await syncing;
  expect([removed, [...events.keys()]]).toEqual([[], ["kept"]]);
});

import type { Project, Task } from "../../../../contracts";
import { askCalendar, type CalendarOperation, type CalendarReply } from "../../../../contracts/calendar";
import { isDay } from "../base/dates";
import { device } from "../base/device";
import { fillHooks } from "../core/hooks";
import { staffOf } from "../core/people";
import { change, changeAll } from "../core/records/save";
import { server } from "../core/server";
import { DB, find } from "../core/store";
import { newTask } from "./tasks/task";

/**
 * Dated tasks and projects stand in the company calendar as well. A small service on the person's own computer
 * writes them there. It may not run: then everything here quietly does nothing, and the next change tries again.
 */
interface CalendarEvent {
  id: string;
  title: string;
  date: string;
}

function ask(operation: CalendarOperation, event?: object): Promise<CalendarReply> {
  const { calendar } = globalThis.kvosDesktop ?? {};
  // The shell sees whose program answers there. A page without one has to ask by itself.
  return calendar ? calendar(operation, event) : askCalendar(fetch, operation, event);
}

export const GCal = {
  /** Makes or moves an event. Gives its id, or nothing when the calendar was not reached. */
  async upsert(
    eventId: string | null,
    title: string,
    date: string,
    description: string,
    time?: string | null,
  ): Promise<string | undefined> {
    // What came back from the trash still names the event that was taken away with it.
    const living = eventId && !deleted.has(eventId) ? eventId : null;
    try {
      const reply = await ask("upsert", { eventId: living, title, date, description, time: time || null });
      return reply.ok && reply.id ? String(reply.id) : undefined;
    } catch {
      return undefined;
    }
  },
  /** Says whether anybody was there to take it away. */
  async remove(eventId: string | null | undefined): Promise<boolean> {
    if (!eventId) return false;
    return ask("remove", { eventId }).then(
      () => true,
      () => false,
    );
  },
};

const DELETED_KEY = "deletedGcalIds";
const ON_DEVICE = `kovi8:${DELETED_KEY}`;

/** Events that were taken away. Should their removal have failed, a later pull must not bring them back as tasks. */
const deleted = new Set<string>();
let writing: Promise<void> = Promise.resolve();

const learn = (ids: unknown): void => {
  for (const id of Array.isArray(ids) ? ids : []) if (typeof id === "string") deleted.add(id);
};

/** Learns which events colleagues have taken away. What is known already stays. */
export async function loadDeletedEvents(): Promise<void> {
  learn(device.read(ON_DEVICE));
  learn(await server.client?.getMeta(DELETED_KEY).catch(() => null));
}

/** Read, merged, then written, so that nobody's list replaces another's. */
async function shareDeleted(): Promise<void> {
  const { client } = server;
  if (!client) return;
  try {
    learn(await client.getMeta(DELETED_KEY));
    const shared = [...deleted];
    await client.setMeta(DELETED_KEY, shared);
    if (shared.length === deleted.size) device.remove(ON_DEVICE);
  } catch {
    // Not everybody may write it. The list then stays on this device.
  }
}

function rememberDeleted(eventId: string): void {
  deleted.add(eventId);
  device.write(ON_DEVICE, [...deleted]);
  writing = writing.then(shareDeleted);
}

/** Takes an event out of the calendar for good. */
export function markGcalDeleted(eventId: string | null | undefined): void {
  if (!eventId) return;
  rememberDeleted(eventId);
  void GCal.remove(eventId);
}

const underWay = new Map<string, Promise<void>>();

/** One call at a time for each record: of two quick ones each would make an event of its own. */
function inTurn(id: string, work: () => Promise<void>): Promise<void> {
  const turn = (underWay.get(id) ?? Promise.resolve()).then(work).finally(() => {
    if (underWay.get(id) === turn) underWay.delete(id);
  });
  underWay.set(id, turn);
  return turn;
}

type Dated = "tasks" | "projects";

/** Keeps the event's id with the record. No screen shows it, so nothing is drawn. */
function keepEvent(collection: Dated, id: string, eventId: string | null): void {
  const record = find(collection, id);
  // Deleted while the calendar was being written: its event goes as well.
  if (!record) markGcalDeleted(eventId);
  else if (record.gcalId !== eventId)
    void change(collection, id, (one) => void Object.assign(one, { gcalId: eventId }), { draw: false });
}

function dropEvent(collection: Dated, { id, gcalId }: Task | Project): void {
  if (!gcalId) return;
  markGcalDeleted(gcalId);
  keepEvent(collection, id, null);
}

/** A private task has no event: colleagues could read its title. */
async function bringInLine(task: Task): Promise<void> {
  if (task.private || !task.due) return dropEvent("tasks", task);
  const about = `업무 · ${staffOf(task.owner).name}`;
  const eventId = await GCal.upsert(task.gcalId, task.text, task.due, about, task.time);
  if (eventId) keepEvent("tasks", task.id, eventId);
}

/** Brings a task's event in line with its date. */
export const syncTaskToGCal = ({ id }: { id: string }): Promise<void> =>
  inTurn(id, async () => {
    const task = find("tasks", id);
    if (task) await bringInLine(task);
  });

export const syncProjectToGCal = ({ id }: { id: string }): Promise<void> =>
  inTurn(id, async () => {
    const project = find("projects", id);
    if (!project) return;
    if (!project.due) return dropEvent("projects", project);
    const about = `${project.brand ?? ""} · ${staffOf(project.assignee).name}`;
    const eventId = await GCal.upsert(project.gcalId, `${project.title} 마감`, project.due, about);
    if (eventId) keepEvent("projects", id, eventId);
  });

/** Tasks whose event went with their date. Back on a day, they have one again. */
const freed = new Set<string>();

/** For moves that make no event: one that stands there, or is still being made, goes along all the same. */
export const followInGCal = (id: string): Promise<void> =>
  inTurn(id, async () => {
    const task = find("tasks", id);
    const eventId = task?.gcalId && !deleted.has(task.gcalId) ? task.gcalId : undefined;
    if (task?.due) {
      if (freed.delete(id) || eventId) await bringInLine(task);
    } else if (eventId && (await GCal.remove(eventId))) {
      // Where nobody takes it away, the task goes on naming it, and it moves to the next day that the task gets.
      rememberDeleted(eventId);
      keepEvent("tasks", id, null);
      freed.add(id);
    }
  });

type PullResult = { ok: true; imported: number; updated: number } | { ok: false; error: string };

const NO_BRIDGE = "브리지 서버에 연결할 수 없음";

/** Only events that can stand as a task: they come from outside. */
const usable = (event: Partial<CalendarEvent> | null): event is CalendarEvent =>
  typeof event?.id === "string" && typeof event.title === "string" && isDay(event.date);

/** Takes changes made in the calendar over into tasks and projects. */
export async function pullFromGCal(): Promise<PullResult> {
  const reply = await ask("list").catch(() => ({ ok: false, error: NO_BRIDGE }) as CalendarReply);
  if (!reply.ok) return { ok: false, error: reply.error ?? "" };
  await loadDeletedEvents();
  const events = (Array.isArray(reply.events) ? reply.events : []).filter(usable);
  let imported = 0;
  let updated = 0;
  await changeAll((step) => {
    for (const { id: gcalId, title, date } of events) {
      const task = DB.tasks.find((one) => one.gcalId === gcalId);
      const project = DB.projects.find((one) => one.gcalId === gcalId);
      if (deleted.has(gcalId)) void GCal.remove(gcalId);
      else if (task) {
        if (task.text === title && task.due === date) continue;
        step.change("tasks", task.id, (one) => Object.assign(one, { text: title, start: date, due: date }));
        updated++;
      } else if (project) {
        if (project.due === date) continue;
        step.change("projects", project.id, (one) => {
          one.due = date;
        });
        updated++;
      } else {
        step.add("tasks", newTask({ text: title, start: date, due: date, gcalId, source: "google" }));
        imported++;
      }
    }
  });
  return { ok: true, imported, updated };
}

fillHooks({ loadDeletedEvents });

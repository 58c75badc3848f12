// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { newPage } from "../../../../../tests/new-page";
import { server } from "../server";
import { DB, S } from "../store";
import { pruneAll } from "./retention";

beforeEach(() => {
  localStorage.clear();
  newPage();
  server.client = undefined;
  vi.spyOn(console, "info").mockImplementation(() => {});
  vi.useFakeTimers({ now: new Date("2026-08-20T10:00:00"), toFake: ["Date"] });
});

const give = (name: "crm" | "inquiries" | "proposals" | "notes" | "mails", ...records: object[]) =>
  void (DB[name] as object[]).push(...records);

test("logs go by the choice of this device, and never from the company's server", () => {
  const notes = [
    { id: "old", at: "2026-08-12T09:00:00.000Z" },
    { id: "edge", at: "2026-08-13T09:00:00.000Z" },
    { id: "guide", at: "2026-01-01T09:00:00.000Z", guide: true },
    { id: "undated" },
  ];
  give("notes", ...notes);
  give("mails", { id: "kept", at: "2026-01-01 10:00" });
  S.ret.mails = "all";
  server.client = { connected: true, getMeta: async () => null, setMeta: async () => {} };
  pruneAll();
  expect(DB.notes).toHaveLength(4);
  server.client = undefined;
  pruneAll();
  expect([DB.notes.map(({ id }) => id), DB.mails.length]).toEqual([["edge", "guide", "undated"], 1]);
});

import { beforeEach, expect, it } from "vitest";
import type { FileRecord } from "../../../../../contracts";
import { DB, S } from "../../core/store";
import { filesOf, linkFile } from "./links";

const file = (id: string, fields: Partial<FileRecord> = {}): FileRecord =>
  ({ id, type: "file", proj: null, task: null, crm: null, pmOnly: false, ...fields }) as FileRecord;

beforeEach(() => {
  DB.projects = [
    { id: "P", crm: "B" },
    { id: "Q", crm: null },
  ] as never;
  DB.tasks = [
    { id: "T", proj: "P" },
    { id: "loose", proj: null },
  ] as never;
  DB.staff = [{ id: "pm", perm: "pm" }] as never;
});

it.each([
  ["a task's project wins", {}, { task: "T", proj: "Q" }, ["T", "P", "B"]],
  ["a task without a project leaves the one picked", {}, { task: "loose", proj: "P" }, ["loose", "P", "B"]],
  ["a task of another project is let go of", { task: "T", proj: "P" }, { proj: "Q" }, [null, "Q", null]],
  ["what is not named stays", { task: "loose" }, { proj: "P" }, ["loose", "P", "B"]],
  ["the advertiser goes with the project", { proj: "P", crm: "B" }, { proj: "" }, [null, null, null]],
  ["a project that is gone has no advertiser", {}, { proj: "gone" }, [null, "gone", null]],
  ["an advertiser's paper stays theirs", { doc: "biz", crm: "B" }, { task: "loose" }, ["loose", null, "B"]],
])("links files: %s", (_, before, links, after) => {
  const linked = file("f", before);
  linkFile(linked, links);
  expect([linked.task, linked.proj, linked.crm]).toEqual(after);
});

it("shows files, no folders, and keeps those for PMs from others", () => {
  DB.files = [
    file("a", { proj: "P", crm: "B" }),
    file("b", { proj: "P", pmOnly: true }),
    file("c", { type: "folder", proj: "P" }),
    file("d"),
  ];
  const ids = (query = {}) => filesOf(query).map(({ id }) => id);
  S.me = "member";
  expect([ids(), ids({ proj: "P" }), ids({ proj: "P", crm: "X" })]).toEqual([["a", "d"], ["a"], []]);
  S.me = "pm";
  expect(ids({ proj: "P" })).toEqual(["a", "b"]);
});

import { expect, it } from "vitest";
import { exampleRecords } from "./example-records";

it("links example records to each other alone", () => {
  const records: { id: string }[] = Object.values(exampleRecords()).flat();
  const known = new Set(records.map(({ id }) => id));
  const fields = ["crm", "proj", "prop", "script", "cast", "owner", "assignee", "pm", "by"];
  const links = records.flatMap((record) => fields.map((field) => Reflect.get(record, field)));
  expect(links.filter((id) => id && !known.has(id))).toEqual([]);
});

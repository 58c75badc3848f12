import { expect, test } from "vitest";
import { RECORD_KINDS } from "../../../company-server/records/kinds";
import { WRITE_DEPENDS } from "./lanes";

test("a record waits for all that the server wants to find", () => {
  const missing = [...RECORD_KINDS].flatMap(([name, { references }]) =>
    Object.values(references)
      .filter((parent) => parent !== "staff" && !WRITE_DEPENDS[name]?.includes(parent))
      .map((parent) => `${name} → ${parent}`),
  );
  expect(missing).toEqual([]);
});

import { expect, test } from "vitest";
import { deriveCreateSchema } from "../wire";
import { projectsCodec, ScheduleSchema, schedulesCodec } from "./work";

test("a project without a title gets one, an emptied title stays empty", () => {
  expect(projectsCodec.fromLegacy({ id: "p1" })).toMatchObject({
    title: "제목 없음",
    status: "plan",
    pmId: null,
  });
  const emptied = { id: "p1", title: "", channel: "", pm: "" };
  expect(projectsCodec.fromLegacy(emptied)).toMatchObject({ title: "", channelKey: null, pmId: null });
});

test("working hours without a day fall on Monday and repeat every week", () => {
  const hours = { id: "s1", staff: "100001", start: "09:00", end: "18:00", week: "" };
  const wire = schedulesCodec.fromLegacy(hours);
  expect(wire).toMatchObject({ weekday: 0, weekOf: null });

  const create = deriveCreateSchema(ScheduleSchema);
  expect(create.safeParse(wire).success).toBe(true);
  for (const weekday of [-1, 7, 1.5]) expect(create.safeParse({ ...wire, weekday }).success).toBe(false);
});

// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Leave, Schedule, Staff } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { fill } from "../../../base/dom";
import { DB } from "../../../core/store";
import { roster } from "./roster";

test("today's hours stand there until a day off is approved", () => {
  const day = today();
  const leaves = { working: "no", asks: "wait1", away: "ok" } as const;
  DB.staff = Object.keys(leaves).map((id) => ({ id, name: id }) as Staff);
  DB.schedules = [0, 1, 2, 3, 4, 5, 6].flatMap((weekday) =>
    DB.staff.map(({ id }) => ({ staff: id, day: weekday, start: "10:00", end: "19:00" }) as Schedule),
  );
  DB.leaves = Object.entries(leaves).map(
    ([staff, status]) => ({ staff, status, kind: "연차", from: day, to: day }) as Leave,
  );
  fill(document.body, roster());
  const hours = [...document.querySelectorAll(".wds-i > .note")].map(({ textContent }) => textContent);
  expect(hours).toEqual(["오늘 10:00–19:00", "오늘 10:00–19:00", ""]);
});

// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { timeIn } from "./time-fields";

test.each([
  ["0900", "09:00"],
  ["930", "09:30"],
  ["9", "09:00"],
  ["14:30", "14:30"],
  ["7:05", "07:05"],
  ["１４：３０", "14:30"],
  ["오후 2시 30분", "14:30"],
  ["오후 2:30", "14:30"],
  ["오전 12시", "00:00"],
  ["오후 12시 반", "12:30"],
  ["14시", "14:00"],
  ["2시 5분", "02:05"],
  ["", ""],
  ["25:00", undefined],
  ["24:00", undefined],
  ["9:75", undefined],
  ["14:3", undefined],
  ["오후", undefined],
  ["점심 때", undefined],
])("the time %j is read as %j", (text, time) => {
  expect(timeIn(text)).toBe(time);
});

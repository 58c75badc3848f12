import { afterEach, expect } from "vitest";
import { refusals } from "./page";
import { leaveOutLacking } from "./strict";

leaveOutLacking();

afterEach(() => {
  expect(refusals()).toEqual([]);
});

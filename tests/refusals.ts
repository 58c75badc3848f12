import { afterEach, expect } from "vitest";
import { refusals } from "./page";

afterEach(() => {
  expect(refusals()).toEqual([]);
});

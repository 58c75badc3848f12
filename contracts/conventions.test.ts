import { describe, expect, it } from "vitest";
import { decodeCursor, encodeCursor, etagOf, versionFromEtag } from "./conventions";
import { ERROR_CODES, ERROR_STATUS, errorEnvelope, isRetryable } from "./errors";
import { DEEPLINK_RE, ID_RE, newId, WORKSPACE_RE } from "./ids";

it.each<[string | undefined, number | undefined]>([
  [etagOf(12), 12],
  ['W/"v12"', 12],
  [" 12 ", 12],
  ["v12", 12],
  [String(Number.MAX_SAFE_INTEGER), Number.MAX_SAFE_INTEGER],
  [String(2 ** 53), undefined],
  ['"v0"', undefined],
  ["-1", undefined],
  ["1.5", undefined],
  ["1 2", undefined],
  ["", undefined],
  [undefined, undefined],
])("version of %j: %s", (etag, version) => {
  expect(versionFromEtag(etag)).toBe(version);
});

describe("a list's cursor", () => {
  it("comes back whole, Hangul and all", () => {
    for (const k of ["2026-08-11T01:00:00.000Z", "촬영 준비 🎬", ""]) {
      const cursor = encodeCursor({ k, id: "a-1" });
      expect(cursor).toMatch(/^[\w-]+$/);
      expect(decodeCursor(cursor)).toEqual({ k, id: "a-1" });
    }
  });

  it.each([
    "",
    "{}",
    "a",
    btoa('{"k":1,"id":"a"}').replaceAll("=", ""),
    btoa("null").replaceAll("=", ""),
    btoa("\xff\xfe"),
  ])("%j is none", (text) => {
    expect(decodeCursor(text)).toBeUndefined();
  });
});

it("makes ids that sort by time and never repeat", async () => {
  const earlier = newId();
  await new Promise((done) => setTimeout(done, 3));
  const later = Array.from({ length: 100 }, newId);
  expect(earlier).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
  expect(later.every((id) => id > earlier && ID_RE.test(id))).toBe(true);
  expect(new Set(later).size).toBe(100);
});

it.each<[RegExp, string, boolean]>([
  [ID_RE, "a".repeat(64), true],
  [ID_RE, "a".repeat(65), false],
  [ID_RE, "../a", false],
  [ID_RE, "a\n", false],
  [WORKSPACE_RE, "a".repeat(40), true],
  [WORKSPACE_RE, "a".repeat(41), false],
  [WORKSPACE_RE, "a", false],
  [WORKSPACE_RE, "_ab", false],
  [WORKSPACE_RE, "Ab", false],
  [DEEPLINK_RE, "task=t-1", true],
  [DEEPLINK_RE, `task=${"a".repeat(65)}`, false],
  [DEEPLINK_RE, "staff=a", false],
])("%s on %j: %s", (rule, text, fits) => {
  expect(rule.test(text)).toBe(fits);
});

it("tells errors worth another try from the others", () => {
  expect(Object.values(ERROR_CODES).filter(isRetryable)).toEqual([
    "backend/rate-limited",
    "backend/unavailable",
  ]);
  expect(ERROR_STATUS[ERROR_CODES.READ_ONLY]).toBe(503);
  expect(errorEnvelope("backend/conflict", "x", "")).toEqual({
    error: { code: "backend/conflict", message: "x" },
  });
  expect(errorEnvelope("backend/conflict", "x", "r1").error.requestId).toBe("r1");
});

import { expect, test } from "vitest";
import { BackendError, backendErrorFromHttp, isNotFound, toBackendError } from "./errors";

test.each([
  [{ code: " Permission-Denied " }, "backend/forbidden"],
  [{ code: "failed-precondition" }, "backend/config-invalid"],
  [{ code: "auth/network-request-failed", name: "FirstAuthError" }, "auth/company-signin-required"],
  [{ code: "auth/network-request-failed", name: "Error" }, "backend/unavailable"],
  [new TypeError("Failed to fetch"), "backend/internal"],
  [null, "backend/internal"],
])("%o counts as %s", (failure, code) => {
  expect(toBackendError(failure).code).toBe(code);
});

test("an error keeps what it says, whoever passes it on", () => {
  const error = new BackendError("backend/conflict", { operation: "crm", message: "version" });
  expect(toBackendError(error, { operation: "other", message: "else" })).toBe(error);
  expect(error).toMatchObject({ status: 409, retryable: true, userMessage: "다른 분이 먼저 고쳤어요." });
  expect(Object.keys(error.toJSON())).not.toContain("message");
});

test("only the company server's own words say something about the request", () => {
  const said = (status: number, code: string) => ({ status, payload: { error: { code, message: "why" } } });
  const read = ({ status, payload }: { status: number; payload: unknown }) =>
    backendErrorFromHttp(status, payload, "read");
  expect(read(said(503, "backend/read-only"))).toMatchObject({ code: "backend/read-only", message: "why" });
  expect(isNotFound(read(said(404, "backend/not-found")))).toBe(true);
  const proxy = read({ status: 404, payload: { message: "<html>" } });
  expect([proxy.code, isNotFound(proxy)]).toEqual(["backend/unavailable", false]);
});

test.each([
  ["internal", [403, 404, 413, 500]],
  ["unavailable", [200, 401, 408, 429, 502, 503, 504, 511]],
])(
  "a gateway's page in answer to something sent is backend/%s, and never a reason for people",
  (code, all) => {
    for (const status of all) {
      const error = backendErrorFromHttp(status, { message: " <html>nginx" }, "write", { sent: true });
      expect([status, error.code, error.message]).toEqual([status, `backend/${code}`, error.userMessage]);
    }
  },
);

/*
 * Checks how a failed save is classified, explained and logged, using a real local HTTP server, a
 * temporary log folder and a clock moved by hand. Each test starts with a fresh server, folder and
 * list of probes. The reports run through the whole path: the failure is sorted by code and
 * message, the company server is probed, and the result goes both to the page and to the log.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { SaveDiagnostics } from "./save-diagnostics";
import { classifySaveError, normalizeSaveFailure, safeRequestUrl } from "./save-failure";

let logs: string;
let company: Server;
let probes: string[];
/**
 * Milliseconds that stand still until a test adds to them, so the ten seconds a probe lasts pass
 * without waiting.
 */
let now: number;

beforeEach(async () => {
  logs = mkdtempSync(join(tmpdir(), "kvos-logs-"));
  probes = [];
  now = Date.parse("2025-03-04T05:06:07Z");
  company = createServer((request, response) => {
    probes.push(`${request.method} ${request.url}`);
    response.writeHead(404).end();
  });
  // Port 0 lets the system pick a free one. It is known only once listening has begun, and the
  // helper below reads it.
  await new Promise<void>((listening) => company.listen(0, "127.0.0.1", listening));
});

afterEach(() => {
  company.close();
  rmSync(logs, { recursive: true, force: true });
});

const diagnostics = (given = {}) =>
  new SaveDiagnostics({
    fetch,
    apiUrl: `http://127.0.0.1:${(company.address() as AddressInfo | null)?.port ?? 1}/base`,
    version: "1.2.3",
    logs,
    // Reads the variable at each call, so a test can move the clock after the object exists.
    now: () => now,
    ...given,
  });

const report = (code: string, message = "") => ({
  collection: "tasks",
  operation: "setCollection",
  error: { code, message },
});

// Several rows set code against message to fix which one wins: "backend/forbidden" stays
// authorization although the message speaks of a network timeout. Rows without a code rest on the
// wording alone, whatever its case or spacing.
test.each([
  ["backend/forbidden", "network timeout", "authorization"],
  ["", "로그인이 풀렸어요.", "authentication"],
  ["", "Token has EXPIRED", "authentication"],
  ["auth/company-signin-required", "권한", "authentication"],
  ["", "write safety cap reached", "quota"],
  ["backend/sdk-unavailable", "", "sdk"],
  ["backend/config-invalid", "fetch", "server-config"],
  ["backend/invalid-argument", "", "validation"],
  ["backend/unavailable", "", "network"],
  ["", "request timed  out", "network"],
  ["", "net::ERR_CERT_DATE_INVALID", "network"],
  ["backend/internal", "boom", "unknown"],
])("%s %s is %s", (code, message, kind) => {
  expect(classifySaveError({ code, message })).toBe(kind);
});

test("what a person typed stays out of diagnosis and log", async () => {
  // The address, the link and the sixty-character token are replaced by marks, but a plain name
  // cannot be recognised and survives. That is why the log is checked for the name below.
  const token = "k".repeat(60);
  const message = `실패\n kim@a.example https://a.example/?key=1 ${token} 홍길동`;
  expect(normalizeSaveFailure({ collection: "a b/c", code: "x [y]", message })).toEqual({
    collection: "abc",
    operation: "save",
    code: "xy",
    message: "실패  [email] [url] [redacted] 홍길동",
    kind: "unknown",
  });
  await diagnostics().reportSaveFailure(report("backend/internal", message));
  const entry = JSON.parse(readFileSync(join(logs, "save-errors.log"), "utf8"));
  expect(entry).toMatchObject({
    version: "1.2.3",
    failure: { collection: "tasks", operation: "setCollection", code: "backend/internal", kind: "unknown" },
  });
  expect(JSON.stringify(entry)).not.toContain("홍길동");
  // Sign-in details, query and fragment go; host, port and path stay.
  expect(safeRequestUrl("https://u:p@api.example:8443/v1/x?token=1#y")).toBe("https://api.example:8443/v1/x");
});

test("any answer of the server counts as reachable, and one probe serves ten seconds", async () => {
  const shell = diagnostics();
  // Sent together, both reports must share one probe, though each gets its own explanation.
  const [first, second] = await Promise.all([
    shell.reportSaveFailure(report("backend/internal")),
    shell.reportSaveFailure(report("backend/forbidden")),
  ]);
  expect(first).toMatchObject({ kind: "unknown", message: "저장 중 알 수 없는 문제가 생겼어요." });
  expect(first.network).toMatchObject({
    apiReachable: true,
    endpoints: [{ id: "api", reachable: true, status: 404 }],
  });
  expect(second.message).toBe("이 항목은 저장할 수 없는 계정이에요.");
  // One millisecond short of ten seconds, so the first result still serves and the server has seen
  // a single request.
  now += 9_999;
  await shell.probe();
  expect(probes).toEqual(["HEAD /healthz"]);

  // A recorded failure makes the next probe ask anew although the clock has not moved. With the
  // first probe and the one after ten more seconds, that makes the three counted at the end.
  shell.recordRequestFailure({ error: "net::ERR_FAILED", method: "POST", url: "https://api.example/v1?t=1" });
  expect((await shell.probe()).lastNetworkFailure).toEqual({
    at: new Date(now).toISOString(),
    error: "net::ERR_FAILED",
    method: "POST",
    url: "https://api.example/v1",
  });
  now += 10_000;
  await shell.probe();
  expect(probes).toHaveLength(3);
});

test("a server out of reach explains what is not explained otherwise", async () => {
  const shell = diagnostics({ apiUrl: "http://127.0.0.1:1" });
  // Even a conflict is put down to the network while the server cannot be reached. A refusal for
  // lack of rights keeps its own kind, as the last check shows.
  for (const code of ["backend/internal", "backend/unavailable", "backend/conflict"]) {
    const { kind, message, network } = await shell.reportSaveFailure(report(code));
    expect([kind, message]).toEqual(["network", "회사 서버(127.0.0.1)에 연결이 안 돼요."]);
    // The code's text is left open; it only has to be non-empty.
    expect(network.endpoints).toEqual([{ id: "api", reachable: false, code: expect.stringMatching(/./) }]);
  }
  expect((await shell.reportSaveFailure(report("backend/forbidden"))).kind).toBe("authorization");
});

test("the page keeps its own words where they say more", async () => {
  const shell = diagnostics();
  // Empty strings leave the wording to the page. The server answers here, unlike in the test
  // before, where the same conflict got a network message.
  for (const code of ["backend/read-only", "backend/conflict", "backend/rate-limited"])
    expect(await shell.reportSaveFailure(report(code, "quota"))).toMatchObject({
      message: "",
      why: "",
      action: "",
    });
});

test("a full log makes room, and one that cannot be written changes nothing", async () => {
  const file = join(logs, "save-errors.log");
  // Exactly 524,288 characters count as full: the file takes the place of the older one, and the
  // new log starts with a single line.
  writeFileSync(file, "x".repeat(524_288));
  writeFileSync(`${file}.1`, "older");
  await diagnostics().reportSaveFailure(report("backend/internal"));
  expect(readFileSync(`${file}.1`, "utf8")).toHaveLength(524_288);
  expect(readFileSync(file, "utf8").trim().split("\n")).toHaveLength(1);

  // The folder would lie beneath a regular file, so it cannot be created, yet the report must
  // still resolve with its diagnosis.
  const { kind } = await diagnostics({ logs: join(file, "no-folder") }).reportSaveFailure(report("x"));
  expect(kind).toBe("unknown");
});

import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import { type AddressInfo, connect, Server } from "node:net";
import { networkInterfaces, tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import type { SignInCallback } from "../../contracts/bridge";
import { type PageServer, startServer } from "./page-server";

const folder = mkdtempSync(join(tmpdir(), "kvos-page-"));
const root = join(folder, "dist");
const callbacks: SignInCallback[] = [];
let server: PageServer;

beforeAll(async () => {
  mkdirSync(join(root, "styles"), { recursive: true });
  writeFileSync(join(folder, "outside.txt"), "secret");
  writeFileSync(join(root, "index.html"), "<p>page</p>");
  writeFileSync(join(root, "styles", "01-tokens.css"), ":root{}");
  writeFileSync(join(root, "deck.bin"), "bytes");
  server = await startServer({ root, ports: [], onCallback: (callback) => callbacks.push(callback) });
});
afterAll(async () => {
  await server.close();
  rmSync(folder, { recursive: true });
});

/** A request as it is written: a client would tidy its path and headers. */
function ask(path: string, headers: Record<string, string> = {}): Promise<string> {
  const { port } = new URL(server.origin);
  const lines = Object.entries({ Host: `localhost:${port}`, Connection: "close", ...headers });
  return new Promise((done, failed) => {
    let reply = "";
    const socket = connect(Number(port), "127.0.0.1");
    socket.on("error", failed).on("data", (part) => {
      reply += part;
    });
    socket.on("close", () => done(reply));
    socket.write(`GET ${path} HTTP/1.1\r\n${lines.map((line) => line.join(": ")).join("\r\n")}\r\n\r\n`);
  });
}

it.each([
  ["/", {}, "200", "<p>page</p>"],
  ["/", {}, "200", "content-security-policy: frame-ancestors 'none'"],
  ["/styles/01-tokens.css", {}, "200", "content-type: text/css; charset=utf-8"],
  ["/deck.bin", {}, "200", "content-type: application/octet-stream"],
  ["/missing.js", {}, "404", "Not found"],
  ["/styles", {}, "404", "Not found"],
  ["/../outside.txt", {}, "403", "Forbidden"],
  ["/%2e%2e/outside.txt", {}, "403", "Forbidden"],
  ["/styles/..%2f..%2foutside.txt", {}, "403", "Forbidden"],
  ["/%", {}, "500", "Error"],
  ["/", { Host: "evil.test" }, "403", "Forbidden"],
  ["/", { Origin: "https://evil.test" }, "403", "Forbidden"],
  [
    "/styles/01-tokens.css",
    { "Sec-Fetch-Site": "cross-site", "Sec-Fetch-Dest": "script" },
    "403",
    "Forbidden",
  ],
  ["/", { "Sec-Fetch-Site": "cross-site", "Sec-Fetch-Dest": "document" }, "200", "<p>page</p>"],
])("answers %s with %o by %s", async (path, headers, status, part) => {
  const reply = await ask(path, headers);
  expect(reply.split(" ")[1]).toBe(status);
  expect(reply.replace(/^[\w-]+:/gm, (name) => name.toLowerCase())).toContain(part);
});

it("keeps the page under one name, so that its storage is one", async () => {
  const { port } = new URL(server.origin);
  expect(await ask("/?login", { Host: `127.0.0.1:${port}` })).toContain(`Location: ${server.origin}/?login`);
});

it("hands the return of a sign-in on, and tells whether it was refused", async () => {
  const { port } = new URL(server.origin);
  const host = { Host: `127.0.0.1:${port}`, "Sec-Fetch-Site": "cross-site", "Sec-Fetch-Dest": "document" };
  const done = "로그인 완료 — 앱으로 돌아가세요. 이 탭은 닫아도 됩니다.";
  expect(await ask("/oidc/callback?code=a%2Fb&state=xyz", host)).toContain(done);
  expect(await ask("/oidc/callback?error=access_denied&state=xyz", host)).not.toContain(done);
  expect(await ask("/oidc/callback", host)).toContain("no-store");
  expect(callbacks).toEqual([
    { code: "a/b", state: "xyz", error: "" },
    { code: "", state: "xyz", error: "access_denied" },
    { code: "", state: "", error: "" },
  ]);
});

/** Both addresses that browsers try for `localhost`, as far as this computer has them. */
const loopback = Object.values(networkInterfaces())
  .flatMap((list) => list ?? [])
  .filter(({ address }) => address === "127.0.0.1" || address === "::1")
  .map(({ address }) => address);

it.each(loopback)("takes the next port when another program has the first at %s", async (address) => {
  const other = createServer().listen(0, address);
  await new Promise((ready) => other.once("listening", ready));
  const taken = (other.address() as AddressInfo).port;
  const second = await startServer({ root, ports: [taken], onCallback: () => {} });
  expect(second.origin).toMatch(/^http:\/\/localhost:\d+$/);
  expect(second.origin).not.toContain(String(taken));
  await second.close();
  other.close();
});

it("takes the next port where the system gives the first to nobody", async () => {
  const listen = vi.spyOn(Server.prototype, "listen").mockImplementationOnce(function (this: Server) {
    this.emit("error", Object.assign(new Error("listen EACCES"), { code: "EACCES" }));
    return this;
  });
  const second = await startServer({ root, ports: [47613], onCallback: () => {} });
  listen.mockRestore();
  expect(second.origin).toMatch(/^http:\/\/localhost:\d+$/);
  await second.close();
});

it.each(loopback)("leaves no other program its port at %s", async (address) => {
  const other = createServer().listen(Number(new URL(server.origin).port), address);
  const [refused] = await once(other, "error");
  expect(refused.code).toBe("EADDRINUSE");
});

import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, isAbsolute, join, relative, sep } from "node:path";
import type { SignInCallback } from "../../contracts/bridge";
import { LOOPBACK_PORTS } from "../../contracts/ids";
import { listens } from "./listen";
import { PRODUCT } from "./settings";

const MIME: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".svg": "image/svg+xml",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".ttf": "font/ttf",
};

const CALLBACK = "/oidc/callback";
const DONE = "로그인 완료 — 앱으로 돌아가세요. 이 탭은 닫아도 됩니다.";
const REFUSED = "로그인이 취소되었어요 — 앱으로 돌아가 다시 시도해 주세요.";

const callbackPage = (line: string): string => `<!doctype html>
<html lang="ko">
<meta charset="utf-8">
<title>${PRODUCT}</title>
<style>
  :root { color-scheme: light dark; }
  body { display: grid; place-items: center; height: 100vh; margin: 0; padding: 0 24px; box-sizing: border-box;
    font: 15px/1.6 -apple-system, "Segoe UI", "Apple SD Gothic Neo", "Malgun Gothic", "Noto Sans CJK KR", sans-serif;
    text-align: center; word-break: keep-all; }
</style>
<p>${line}</p>
</html>`;

export type Answer = (request: IncomingMessage, response: ServerResponse) => void | Promise<void>;

interface PageServerOptions {
  /** The built page; nothing outside this folder is read. */
  root: string;
  onCallback(callback: SignInCallback): void;
  /** Paths that the shell answers itself. */
  answers?: Readonly<Record<string, Answer>>;
  ports?: readonly number[];
}

export interface PageServer {
  origin: string;
  close(): Promise<void>;
}

function refuse(response: ServerResponse, status: 403 | 404 | 500): void {
  response.writeHead(status).end({ 403: "Forbidden", 404: "Not found", 500: "Error" }[status]);
}

/** Other sites may lead a person here by a link, but may not draw on the page's files. */
function fromElsewhere({ headers }: IncomingMessage, origin: string): boolean {
  if (headers.origin !== undefined && headers.origin !== origin) return true;
  return headers["sec-fetch-site"] === "cross-site" && headers["sec-fetch-dest"] !== "document";
}

/** The file of a path, or nothing when the path leads out of the root. */
function fileIn(root: string, path: string): string | undefined {
  const file = join(root, path);
  const inside = relative(root, file);
  return inside === ".." || inside.startsWith(`..${sep}`) || isAbsolute(inside) ? undefined : file;
}

const isMissing = (error: unknown): boolean =>
  ["ENOENT", "EISDIR", "ENOTDIR"].includes((error as NodeJS.ErrnoException).code ?? "");

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  { root, onCallback, answers = {} }: PageServerOptions,
  origin: string,
): Promise<void> {
  const host = (request.headers.host ?? "").split(":")[0] ?? "";
  if (host !== "localhost" && host !== "127.0.0.1") return refuse(response, 403);
  if (fromElsewhere(request, origin)) return refuse(response, 403);

  // The path as it was sent: a parsed address would have swallowed its ".." steps.
  const [path = "", ...rest] = (request.url ?? "").split("?");
  if (path === CALLBACK) {
    const query = new URLSearchParams(rest.join("?"));
    const [code, state, error] = ["code", "state", "error"].map((name) => query.get(name) ?? "");
    onCallback({ code: code ?? "", state: state ?? "", error: error ?? "" });
    response.writeHead(200, { "Content-Type": MIME[".html"], "Cache-Control": "no-store" });
    response.end(callbackPage(error ? REFUSED : DONE));
    return;
  }
  const own = Object.hasOwn(answers, path) ? answers[path] : undefined;
  if (own) return own(request, response);

  const decoded = decodeURIComponent(path);
  const file = fileIn(root, decoded === "/" || decoded === "" ? "index.html" : decoded);
  if (!file) return refuse(response, 403);
  const extension = extname(file).toLowerCase();
  // Storage belongs to one name of this computer.
  if (extension === ".html" && host !== "localhost") {
    response.writeHead(302, { Location: origin + request.url }).end();
    return;
  }
  const bytes = await readFile(file).catch((error) => (isMissing(error) ? undefined : Promise.reject(error)));
  if (!bytes) return refuse(response, 404);
  response.writeHead(200, {
    "Content-Type": MIME[extension] ?? "application/octet-stream",
    "Cache-Control": "no-cache",
    // The page says itself what may run in it, but only a header keeps it out of other sites' frames.
    ...(file === join(root, "index.html") && { "Content-Security-Policy": "frame-ancestors 'none'" }),
  });
  response.end(bytes);
}

const closed = (server: Server): Promise<void> =>
  new Promise((done) => {
    server.close(() => done());
    server.closeAllConnections();
  });

/**
 * Takes the first port that nobody else has. The window asks for `localhost`, and browsers look for that name at `::1`
 * first: a program that listened there would be taken for the application and given its session.
 */
async function takePort(server: Server, beside: Server, ports: readonly number[]): Promise<number> {
  for (const wanted of [...ports, 0, 0, 0]) {
    // Windows keeps whole ranges of ports for virtual machines, and refuses them to everybody.
    if (!(await listens(server, { port: wanted, host: "127.0.0.1" }).catch(() => false))) continue;
    const { port } = server.address() as AddressInfo;
    // Where the second address cannot be had at all, nobody else has it either.
    if (await listens(beside, { port, host: "::1" }).catch(() => true)) return port;
    await closed(server);
  }
  throw new Error("no free port");
}

/** Serves the page to its own window, always under one name, and takes the browser's return from a sign-in. */
export async function startServer(options: PageServerOptions): Promise<PageServer> {
  let origin = "";
  const onRequest = (request: IncomingMessage, response: ServerResponse) => {
    answer(request, response, options, origin).catch(() => {
      if (response.headersSent) response.destroy();
      else refuse(response, 500);
    });
  };
  const server = createServer(onRequest);
  const beside = createServer(onRequest);
  origin = `http://localhost:${await takePort(server, beside, options.ports ?? LOOPBACK_PORTS)}`;
  return {
    origin,
    close: async () => void (await Promise.all([closed(server), closed(beside)])),
  };
}

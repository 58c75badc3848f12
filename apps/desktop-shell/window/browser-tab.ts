import { randomBytes, randomUUID } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";
import { messageOf } from "../errors";
import { pageScript } from "../page-scripts";
import type { Answer } from "../page-server";
import type { WindowHost, WindowPlan } from "./window-host";

/** A printable document carries its pictures with it. */
const LARGEST_REQUEST = 64 * 1024 * 1024;

async function readText(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request as AsyncIterable<Buffer>) {
    size += part.length;
    if (size > LARGEST_REQUEST) throw new Error("too large");
    parts.push(part);
  }
  return Buffer.concat(parts).toString("utf8");
}

function reply(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, {
    "Content-Type": "application/json; charset=utf-8",
    "Cache-Control": "no-store",
  });
  response.end(JSON.stringify(body));
}

/**
 * The page in a tab of any browser, for a computer without a display or without Chromium. The tab that opens the
 * address with the key is the window; of several, the newest. The key lives as long as this process.
 */
export const browserTab =
  (tell: (address: string, plan: WindowPlan) => void): WindowHost =>
  async (plan) => {
    const key = randomBytes(18).toString("base64url");
    const loadListeners = new Set<() => void>();
    /** Each load of a page names itself by its time, so that a later one is known as newer. */
    let newest = 0;
    let events: ServerResponse | undefined;
    const looks = new Map<string, (answered: boolean) => void>();
    let end = () => {};
    const closed = new Promise<void>((resolve) => {
      end = resolve;
    });

    const push = (name: string, value: unknown) =>
      events?.write(`data: ${JSON.stringify({ name, value })}\n\n`);

    /** Whether a tab is the window. A newer one becomes it, and the one before is told. */
    const isWindow = (given: string | undefined, tab: number): boolean => {
      if (given !== key || !(tab >= newest)) return false;
      if (tab > newest) {
        push("tab.replaced", null);
        events?.end();
        events = undefined;
        newest = tab;
      }
      return true;
    };

    const onRequest: Answer = async (request, response) => {
      const { "x-kvos-key": given, "x-kvos-tab": tab, origin } = request.headers;
      if (request.method !== "POST" || !isWindow(String(given), Number(tab)))
        return reply(response, 403, { error: "허용되지 않은 화면의 요청입니다." });
      try {
        const { name, values } = JSON.parse(await readText(request));
        if (name === "tab.looked") {
          looks.get(values[0])?.(values[1] === true);
          return reply(response, 200, {});
        }
        reply(response, 200, { value: await plan.answer(String(name), values, origin ?? "") });
      } catch (error) {
        reply(response, 200, { error: messageOf(error) });
      }
    };

    const onEvents: Answer = (request, response) => {
      const query = new URL(request.url ?? "", "http://localhost").searchParams;
      if (!isWindow(query.get("key") ?? "", Number(query.get("tab")))) return reply(response, 403, {});
      response.writeHead(200, { "Content-Type": "text/event-stream", "Cache-Control": "no-store" });
      response.write(": open\n\n");
      events = response;
      for (const listener of loadListeners) listener();
    };

    const load = async () => {
      if (plan.address) tell(new URL(`/?key=${key}`, plan.address).href, plan);
    };
    const close = async () => {
      events?.end();
      end();
    };
    const isOpen = () => events !== undefined && !events.destroyed;

    /** Whether a server answers the tab: the browser's way there may be another than this process has. */
    const look: typeof fetch = async (address, init = {}) => {
      const { method, signal } = init;
      if (method !== "HEAD" || !isOpen()) return fetch(address, init);
      const id = randomUUID();
      const answered = await new Promise<boolean>((done, failed) => {
        looks.set(id, done);
        signal?.addEventListener("abort", () => failed(signal.reason));
        push("tab.look", { id, address: String(address) });
      }).finally(() => looks.delete(id));
      if (!answered) throw new TypeError("fetch failed");
      // A page learns no more of a foreign server than that it answers.
      return Response.error();
    };

    plan.serve({ "/bridge/request": onRequest, "/bridge/events": onEvents }, pageScript("tab"));
    return {
      get open() {
        return isOpen();
      },
      closed,
      load,
      send: push,
      onLoad: (listener) => void loadListeners.add(listener),
      evaluate: () => Promise.reject(new Error("only the page itself runs scripts in an ordinary browser")),
      // Only the person can bring a tab to the front, and answer in it. One that was closed is asked for again.
      show: async () => {
        if (!isOpen()) await load();
      },
      ask: async ({ buttons }) => buttons.length - 1,
      openSignIn: () => Promise.reject(new Error("the tab opens the sign-in itself")),
      fetch: look,
      // The tab stays, and goes on sending what it has.
      leave: () => close().then(() => true),
      close,
    };
  };

/** The application in a window of its own, and for a look also in the tab that opens the address with the key. */
export const withTab =
  (host: WindowHost, tabHost: WindowHost): WindowHost =>
  async (plan) => {
    const window = await host(plan);
    const tab = await tabHost(plan);
    const { load, send, close } = window;
    window.load = () => load().then(tab.load);
    window.send = (name, value) => {
      send(name, value);
      tab.send(name, value);
    };
    window.close = () => close().finally(tab.close);
    return window;
  };

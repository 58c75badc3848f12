import { once } from "node:events";
import { Agent, request } from "node:http";
import { connect, type Socket, type TcpNetConnectOpts } from "node:net";
import { text } from "node:stream/consumers";
import { LOOPBACK } from "../../contracts/ids";
import { isTrusted } from "./connection-owner";

async function connectTrusted(to: TcpNetConnectOpts): Promise<Socket> {
  const socket = connect(to);
  // It may break at any time, also while nobody waits for it.
  socket.on("error", () => {});
  try {
    await once(socket, "connect");
    const { remotePort: port = 0, localPort: from = 0 } = socket;
    if (!(await isTrusted({ port, from })) || socket.destroyed) throw new Error("nobody to talk to");
    return socket;
  } catch (error) {
    socket.destroy();
    throw error;
  }
}

class TrustedAgent extends Agent {
  override createConnection(...[to, done]: Parameters<Agent["createConnection"]>): undefined {
    connectTrusted(to as TcpNetConnectOpts).then(
      (socket) => done?.(null, socket),
      (error) => done?.(error, undefined as never),
    );
  }
}

/** What was found out about a connection holds as long as it does. Many at once would keep the system busy. */
const agent = new TrustedAgent({ keepAlive: true, timeout: 1000, maxSockets: 8 });

/**
 * `fetch` for programs on this computer: one that another person has started counts as not running, and gets not a
 * byte. Bodies are texts, and redirects are not followed.
 */
export const localFetch: typeof fetch = async (address, init = {}) => {
  const url = new URL(String(address));
  if (url.protocol !== "http:" || !LOOPBACK.includes(url.hostname)) return fetch(address, init);
  const { method, signal, body } = init;
  const headers = Object.fromEntries(new Headers(init.headers));
  try {
    const asked = request(url, { method, headers, agent, signal: signal ?? undefined });
    const answered = once(asked, "response");
    asked.on("error", () => {});
    asked.end(body);
    const [answer] = await answered;
    return new Response((await text(answer)) || null, { status: answer.statusCode });
  } catch (cause) {
    signal?.throwIfAborted();
    throw new TypeError("fetch failed", { cause });
  }
};

import type { CDPSession, Page } from "playwright-core";

/** Bytes of a body that are asked for at once. */
const PIECE = 1024 * 1024;

const letGo = (session: CDPSession): Promise<void> => session.detach().catch(() => {});

function bodyOf(session: CDPSession, handle: string): ReadableStream<Uint8Array> {
  return new ReadableStream({
    async pull(body) {
      let taken = false;
      while (!taken) {
        const { data, base64Encoded, eof } = await session.send("IO.read", { handle, size: PIECE });
        if (data) body.enqueue(Buffer.from(data, base64Encoded ? "base64" : "utf8"));
        if (eof) {
          body.close();
          void letGo(session);
        }
        taken = !!data || eof;
      }
    },
    cancel: () => letGo(session),
  });
}

/** Resolves with the answer as it comes from the network, before the page's rules about foreign servers apply. */
function intercepted(session: CDPSession, mark: string, headers: Headers): Promise<Response> {
  return new Promise((done, failed) => {
    session.on("Fetch.requestPaused", async (paused) => {
      const { requestId, request, responseStatusCode: status, responseErrorReason: code } = paused;
      try {
        // The page itself may ask for the same address.
        if (request.urlFragment !== mark) await session.send("Fetch.continueRequest", { requestId });
        else if (code) failed(Object.assign(new TypeError("fetch failed"), { code }));
        else if (status === undefined) {
          const given = [...headers].map(([name, value]) => ({ name, value }));
          await session.send("Fetch.continueRequest", { requestId, headers: given, interceptResponse: true });
        } else {
          const told = (paused.responseHeaders ?? []).map(({ name, value }): [string, string] => [
            name,
            value,
          ]);
          const answer = { status, headers: told };
          if (status !== 200 || request.method === "HEAD") {
            done(new Response(null, answer));
            // Left alone, the page would follow a redirect by itself.
            await session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
            return void letGo(session);
          }
          const { stream } = await session.send("Fetch.takeResponseBodyAsStream", { requestId });
          done(new Response(bodyOf(session, stream), answer));
        }
      } catch (error) {
        failed(error);
      }
    });
  });
}

/**
 * `fetch` through the window: only the browser knows the company's certificates and its proxy, and has the system's
 * leave to reach the office's network. Redirects are not followed, and only a plain success has a body.
 */
export const windowFetch =
  (page: Page): typeof fetch =>
  async (address, { method = "GET", headers, signal } = {}) => {
    signal?.throwIfAborted();
    const session = await page.context().newCDPSession(page);
    const stopped = new Promise<never>((_, fail) => {
      signal?.addEventListener("abort", () => {
        fail(signal.reason);
        void letGo(session);
      });
    });
    const mark = `#${crypto.randomUUID()}`;
    const url = new URL(String(address));
    const ask = async (): Promise<Response> => {
      const answer = intercepted(session, mark, new Headers(headers));
      // These signs would stand for others in a pattern.
      const urlPattern = url.href.replace(/[*?\\]/g, "\\$&");
      await session.send("Fetch.enable", { patterns: [{ urlPattern }] });
      const { frameTree } = await session.send("Page.getFrameTree");
      const world = await session.send("Page.createIsolatedWorld", { frameId: frameTree.frame.id });
      // The person may reload the page while a new version is still coming.
      const options = { method, mode: "no-cors", cache: "no-store", credentials: "omit", keepalive: true };
      const sent = session.send("Runtime.evaluate", {
        expression: `fetch(${JSON.stringify(url.href + mark)}, ${JSON.stringify(options)}).then(() => {})`,
        contextId: world.executionContextId,
        awaitPromise: true,
      });
      // A request that never reached the network has no answer.
      const unsent = sent.then(({ exceptionDetails }) => {
        if (exceptionDetails) throw new TypeError("fetch failed");
        return answer;
      });
      return Promise.race([answer, unsent]);
    };
    try {
      return await Promise.race([ask(), stopped]);
    } catch (error) {
      void letGo(session);
      throw error;
    }
  };

import type { AddressInfo } from "node:net";
import { serve } from "@hono/node-server";
import { controlApp } from "./controls";
import type { CompanyServer } from "./server";

interface Ports {
  /** 0 takes a free one. */
  port: number;
  /** The test controls stay closed without a port of their own. */
  control?: number | undefined;
}

/** Puts a server on the loopback address. */
export async function listen(server: CompanyServer, { port, control }: Ports) {
  const main = await open(server.app.fetch, port);
  const side = control === undefined ? undefined : await open(controlApp(server.controls).fetch, control);
  return {
    url: main.url,
    controlUrl: side?.url,
    async close() {
      server.company.feed.closeStreams();
      await Promise.all([main.close(), side?.close()]);
      server.close();
    },
  };
}

function open(fetch: Parameters<typeof serve>[0]["fetch"], port: number) {
  return new Promise<{ url: string; close(): Promise<void> }>((opened, failed) => {
    // A client in a process that is held up would go on using a connection that has just been closed for idleness.
    const serverOptions = { keepAliveTimeout: 0 };
    const http = serve({ fetch, port, hostname: "127.0.0.1", serverOptions }, (address: AddressInfo) =>
      opened({
        url: `http://127.0.0.1:${address.port}`,
        close: () =>
          new Promise((closed) => {
            http.close(() => closed());
            if ("closeAllConnections" in http) http.closeAllConnections();
          }),
      }),
    );
    http.once("error", failed);
  });
}

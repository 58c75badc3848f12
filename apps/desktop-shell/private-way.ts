import { isTrusted } from "./connection-owner";
import type { Answer } from "./page-server";

const PATH = "/open";

/**
 * Opens addresses that nobody else may know. What the system's opener is told can be read by every account of the
 * computer: that is no more than a path of the page's own server, which leads on whoever asks from this account. A file
 * would not do, as some browsers may not read what other applications keep.
 */
export function privateWay(openOutside: (address: string) => Promise<void>) {
  let waiting = "";
  const lead: Answer = async ({ socket, headers }, response) => {
    const { remotePort: port = 0, localPort: from = 0 } = socket;
    // Neither may other sites send a person there.
    const isAsked = (headers["sec-fetch-site"] ?? "none") === "none";
    if (waiting && isAsked && (await isTrusted({ port, from })))
      response.writeHead(302, { Location: waiting, "Cache-Control": "no-store" }).end();
    else response.writeHead(403).end("Forbidden");
  };
  return {
    answers: { [PATH]: lead },
    open(address: string, origin: string | undefined): Promise<void> {
      // Windows shows nobody the command lines of others.
      if (!origin || process.platform === "win32") return openOutside(address);
      waiting = address;
      return openOutside(origin + PATH);
    },
  };
}

import { join } from "node:path";
import type { Plugin } from "vite";
import { INSTALLATION_SCRIPT } from "../company-server/example/installation";
import { listen } from "../company-server/listen";
import { type CompanyServer, createServer } from "../company-server/server";

/** The head of the company, who sees every screen. */
const HEAD = "100001";

/** Holds the sign-in, as the desktop window does. With "?login" in the address nobody is signed in. */
const signedIn = (api: string, session: object): string => `${INSTALLATION_SCRIPT}
globalThis.KVOS_BACKEND_CONFIG = { api: { baseUrl: ${JSON.stringify(api)} } };
let held = new URLSearchParams(location.search).has("login") ? null : ${JSON.stringify(session)};
globalThis.kvosSession = {
  get: async () => held,
  set: async (session) => { held = session; },
  setLocked: async (locked) => { held = held && { ...held, locked }; },
};`;

export interface OpenCompany {
  url: string;
  /** Makes a page signed in there. */
  script: string;
  close(): Promise<void>;
}

/** The example company on a server of its own that keeps nothing. `fill` adds to it before anybody comes. */
export async function openCompany(fill?: (server: CompanyServer) => void): Promise<OpenCompany> {
  const server = createServer();
  fill?.(server);
  const { token, email, perm } = server.controls.openSession(HEAD);
  const { url, close } = await listen(server, { port: 0 });
  return {
    url,
    script: signedIn(url, { token, user: { staffId: HEAD, email, perm }, locked: false }),
    close,
  };
}

/** The page at work in the example company, or in one that is open already. */
export function exampleCompany(open: () => Promise<OpenCompany> = openCompany): Plugin {
  let script = "";
  return {
    name: "example-company",
    // Servers of another make, such as those of tests, would exchange the packages of this one under its hands.
    config: () => ({ cacheDir: join(import.meta.dirname, "../node_modules/.cache/example-company") }),
    async configureServer({ httpServer }) {
      const company = await open();
      script = company.script;
      httpServer?.once("close", company.close);
    },
    transformIndexHtml: () => [{ tag: "script", children: script, injectTo: "head-prepend" }],
  };
}

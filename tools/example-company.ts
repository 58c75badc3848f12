import { join } from "node:path";
import type { Plugin } from "vite";
import { INSTALLATION_SCRIPT } from "../company-server/example/installation";
import { listen } from "../company-server/listen";
import { createServer } from "../company-server/server";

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

/** The page at work in the example company, on a server of its own that keeps nothing. */
export function exampleCompany(): Plugin {
  let script = "";
  return {
    name: "example-company",
    // Servers of another make, such as those of tests, would exchange the packages of this one under its hands.
    config: () => ({ cacheDir: join(import.meta.dirname, "../node_modules/.cache/example-company") }),
    async configureServer({ httpServer }) {
      const server = createServer();
      const { token, email, perm } = server.controls.openSession(HEAD);
      const { url, close } = await listen(server, { port: 0 });
      script = signedIn(url, { token, user: { staffId: HEAD, email, perm }, locked: false });
      httpServer?.once("close", close);
    },
    transformIndexHtml: () => [{ tag: "script", children: script, injectTo: "head-prepend" }],
  };
}

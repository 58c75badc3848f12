import type { Controls } from "../company-server/controls";
import { listen } from "../company-server/listen";
import type { Seed } from "../company-server/seed";
import { createServer, type ServerOptions } from "../company-server/server";
import type { CollectionName } from "../contracts";
import type { Remote } from "../tools/page";
import { STRICT } from "./strict";

/** Every test control, called from outside the server. `seed` stands apart to keep its type parameter. */
export type Control = Remote<Omit<Controls, "seed">> & {
  seed<Name extends CollectionName>(name: Name, records: readonly Seed<Name>[], by?: string): Promise<void>;
};

/** The controls of a server that runs with `--control`. */
export function connectControl(url: string): Control {
  const call = async (name: string, args: unknown[]) => {
    const response = await fetch(`${url}/${name}`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(args),
    });
    const { result, error } = await response.json();
    if (error) throw new Error(`${name}: ${error}`);
    return result;
  };
  return new Proxy({} as Control, {
    // A promise that is settled with the client asks it for "then".
    get: (_, name) =>
      typeof name === "string" && name !== "then" ? (...args: unknown[]) => call(name, args) : undefined,
  });
}

/** A company server of one's own in this process, on free ports, with its controls. Close it in the end. */
export async function startCompany(options: ServerOptions = {}) {
  const {
    url,
    controlUrl = "",
    close,
  } = await listen(createServer({ strict: STRICT, ...options }), { port: 0, control: 0 });
  return { url, control: connectControl(controlUrl), close };
}

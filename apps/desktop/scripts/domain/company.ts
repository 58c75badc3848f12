import { fillHooks } from "../core/hooks";
import { server } from "../core/server";
import { BRANDING } from "../core/settings";
import { type CompanyMeta, DB } from "../core/store";

export type Branding = typeof BRANDING & { [more: string]: unknown };

/** The company's names, addresses and numbers. Read them when they are used: the server's arrive after the start. */
export const BRAND: Branding = { ...BRANDING };

/** A list where a text belongs would break each mail that names it. */
const isSameKind = (own: unknown, given: unknown): boolean =>
  own === undefined || (typeof own === typeof given && Array.isArray(own) === Array.isArray(given));

/** Takes over what the server says about the company. Out of reach or never written, all stays as it was. */
export async function loadBranding(): Promise<void> {
  const stored = await server.client?.getMeta("branding").catch(() => null);
  for (const [field, value] of Object.entries(stored ?? {}))
    if (isSameKind(BRAND[field], value)) BRAND[field] = value;
}

let writing: Promise<unknown> = Promise.resolve();

/**
 * Changes some settings of the company: on this page at once, then on the server, where all others stay as they are.
 * Fails when the server has not taken them. One write at a time, or the second would put back what the first changed.
 */
export async function updateTenant(patch: CompanyMeta): Promise<void> {
  DB.meta = { ...DB.meta, ...patch };
  const { client } = server;
  const written = writing.then(() => client?.updateTenant?.({ ...patch }));
  writing = written.catch(() => {});
  await written;
}

fillHooks({ loadBranding });

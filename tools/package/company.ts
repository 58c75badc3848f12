import { readFileSync } from "node:fs";
import { z } from "zod";
import { COMPANY, type CompanySettings } from "../../apps/desktop-shell/settings";

/** Trials run on this computer; whatever crosses a network is encrypted. */
const isSafe = (text: string): boolean => {
  const url = URL.parse(text);
  if (!url || url.username || url.password) return false;
  return url.protocol === "https:" || (url.protocol === "http:" && url.hostname === "127.0.0.1");
};
const ADDRESS = z.string().refine(isSafe, "must be an https:// address");

/** Everybody who has the application can read these, so there is room for addresses and for nothing else. */
const FORM = z.strictObject({
  apiUrl: ADDRESS.default(COMPANY.apiUrl),
  releaseBase: z
    .string()
    .regex(/^https:\/\/[\w.:-]+$/, "must be https:// and a host, without a path")
    .default(COMPANY.releaseBase),
  signInPages: z
    .array(ADDRESS)
    .nonempty()
    .default([...COMPANY.signInPages]),
});

/** The company's addresses from a file; those it leaves out are the usual ones. */
export function readCompany(file: string | undefined): CompanySettings {
  const read = FORM.safeParse(file ? JSON.parse(readFileSync(file, "utf8")) : {});
  if (read.success) return read.data;
  throw new Error(`${file}: ${z.prettifyError(read.error)}`);
}

import { readFileSync } from "node:fs";
import { z } from "zod";
import { MODELS, RUNTIMES } from "../../apps/desktop-shell/assistant/files";
import { COMPANY, type CompanySettings } from "../../apps/desktop-shell/settings";
import { isOptOutNumber } from "../../contracts/sms-policy";

/** Trials run on this computer; whatever crosses a network is encrypted. */
const isSafe = (text: string): boolean => {
  const url = URL.parse(text);
  if (!url || url.username || url.password) return false;
  return url.protocol === "https:" || (url.protocol === "http:" && url.hostname === "127.0.0.1");
};
const ADDRESS = z.string().refine(isSafe, "must be an https:// address");

const FILES = [...Object.values(RUNTIMES), ...Object.values(MODELS)].filter((file) => file !== undefined);
const PIN = z.strictObject({
  url: ADDRESS.optional(),
  sha256: z
    .string()
    .toLowerCase()
    .regex(/^[0-9a-f]{64}$/, "must be a SHA-256 digest: 64 hexadecimal characters"),
});

/** Everybody who has the application can read these, so there is no room for anything secret. */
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
  smsUnsubNumber: z
    .string()
    .refine(isOptOutNumber, "must be ten digits, nothing else")
    .default(COMPANY.smsUnsubNumber),
  assistantFiles: z
    .strictObject(Object.fromEntries(FILES.map(({ name }) => [name, PIN.optional()])))
    .default(COMPANY.assistantFiles),
});

/** What the company has filled in, from a file; what it leaves out is as usual. */
export function readCompany(file: string | undefined): CompanySettings {
  const read = FORM.safeParse(file ? JSON.parse(readFileSync(file, "utf8")) : {});
  if (read.success) return read.data;
  throw new Error(`${file}: ${z.prettifyError(read.error)}`);
}

/** What staff will miss, as the company has not filled it in and nothing usual can stand for it. */
export function missingIn({ smsUnsubNumber, assistantFiles }: CompanySettings): string[] {
  const unpinned = FILES.filter(({ name, sha256 }) => !sha256 && !assistantFiles[name]);
  return [
    ...(smsUnsubNumber ? [] : ["No advertising SMS: smsUnsubNumber is missing."]),
    ...unpinned.map(({ name }) => `No assistant on computers that need ${name}: its digest is missing.`),
  ];
}

import { beforeEach, expect, it } from "vitest";
import { server } from "../core/server";
import { BRANDING } from "../core/settings";
import { DB } from "../core/store";
import { BRAND, loadBranding, updateTenant } from "./company";

/** Settings as the server holds them. */
let metadata: Record<string, object | undefined>;
let refuses = false;

beforeEach(() => {
  metadata = {};
  refuses = false;
  for (const field of Object.keys(BRAND)) delete BRAND[field];
  Object.assign(BRAND, BRANDING);
  delete DB.meta;
  const getMeta = async (key: string) => (refuses ? Promise.reject(new Error("503")) : metadata[key]);
  const setMeta = async (key: string, value: unknown) => {
    metadata[key] = value as object;
  };
  const updateTenant = async (patch: object) => setMeta("tenant", { ...(await getMeta("tenant")), ...patch });
  server.client = { connected: true, getMeta, setMeta, updateTenant };
});

it("takes over what the server says, field by field, and nothing that would break a mail", async () => {
  metadata.branding = {
    site: "https://a.example",
    mailSender: "new@a.example",
    links: "a.example",
    fax: "02",
  };
  await loadBranding();
  expect(BRAND).toEqual({ ...BRANDING, site: "https://a.example", mailSender: "new@a.example", fax: "02" });
});

it("keeps what it had while the server is out of reach or has nothing", async () => {
  await loadBranding();
  refuses = true;
  await loadBranding();
  server.client = undefined;
  await loadBranding();
  expect(BRAND).toEqual(BRANDING);
});

it("changes single settings of the company, also two at once", async () => {
  metadata.tenant = { modules: ["sales"], teamOpen: false };
  await Promise.all([updateTenant({ teamOpen: true }), updateTenant({ ctPrograms: [{ n: "숏폼" }] })]);
  expect(metadata.tenant).toEqual({ modules: ["sales"], teamOpen: true, ctPrograms: [{ n: "숏폼" }] });
  expect(DB.meta).toEqual({ teamOpen: true, ctPrograms: [{ n: "숏폼" }] });
});

it("tells when the server has not taken a setting, and takes the next one", async () => {
  metadata.tenant = { modules: ["sales"] };
  refuses = true;
  await expect(updateTenant({ teamOpen: true })).rejects.toThrow("503");
  expect(metadata.tenant).toEqual({ modules: ["sales"] });
  refuses = false;
  await updateTenant({ teamOpen: true });
  expect(metadata.tenant).toEqual({ modules: ["sales"], teamOpen: true });
});

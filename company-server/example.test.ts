/*
 * Builds the example company in memory and checks that its records agree with one another and with
 * the server's answers. The first three tests share one server and read it through the controls,
 * the app itself or the collections. The last one builds a fresh server for two fixed opening
 * times, because the example's dates hang on the clock.
 */
import { expect, it } from "vitest";
import { ENTITIES } from "../contracts";
import { createServer } from "./server";

const PM = "100001";
const MEMBERS = ["100005", "100020"];
/** Taken down on purpose: the check of the company's addresses has something to find. */
const TAKEN_DOWN = "/event/spring";

const { app, controls, company } = createServer();
/**
 * Bound because it is called on its own below, while `requestAs` needs its `this` for the session
 * and the app.
 */
const ask = controls.requestAs.bind(controls);

it("has records of every kind that a PM and a member can read", async () => {
  // A refused request has no `items` and so counts as 0, which fails the check below like an empty
  // list does.
  const readable = async (staffId: string, name: string) =>
    (await ask(staffId, "GET", `/records/${name}?limit=1000`)).body.items?.length ?? 0;
  for (const { name } of ENTITIES) {
    expect(await readable(PM, name), `${name} for a PM`).toBeGreaterThan(0);
    // One member who can read something is enough: counts of 0 and 4 pass, 0 and 0 do not.
    const counts = await Promise.all(MEMBERS.map((member) => readable(member, name)));
    expect(Math.max(...counts), `${name} for a member`).toBeGreaterThan(0);
  }
});

it("has a file behind every path, and a page behind every address of its own", async () => {
  const paths: string[] = [];
  for (const { record } of company.collections.of("files").living())
    if (record.path) paths.push(String(record.path));
  for (const { record } of company.collections.of("inquiries").living())
    for (const { legacyPath } of record.attachments as { legacyPath: string }[]) paths.push(legacyPath);
  // Without this the loop below would pass on an empty list.
  expect(paths.length).toBeGreaterThan(30);
  // Downloads go to the app directly, since `requestAs` parses what comes back as JSON and a file
  // need not be that.
  const { token } = controls.openSession(PM);
  for (const path of paths) {
    const file = await app.request(`/v1/workspaces/kovarin/objects/${encodeURIComponent(path)}/download`, {
      headers: { Authorization: `Bearer ${token}` },
    });
    // The path is compared along with the status so that a failure says which file is missing.
    expect([path, file.status]).toEqual([path, 200]);
  }

  const { site } = (await ask(PM, "GET", "/metadata/branding")).body.value;
  const links = company.collections.of("publicLinks").living();
  // Records marked `noLink` have no address to ask for. The rest must answer 200, except the one
  // taken down, which must answer 404.
  const asked = links.flatMap(({ record }) => (record.noLink ? [] : [String(record.path)]));
  const { results } = (await ask(PM, "POST", "/public-links/check", { paths: asked, origin: site })).body;
  expect(results).toEqual(Object.fromEntries(asked.map((path) => [path, path === TAKEN_DOWN ? 404 : 200])));
});

it("names only people, brands and performers that exist where it links them by name", () => {
  const { collections } = company;
  const brands = new Map(
    collections
      .of("crm")
      .living()
      .map(({ record }) => [record.id, record.brand]),
  );
  // The brand's name is copied into these records next to `crmId`, so the copy has to match the
  // client's record. Records without a client are passed over.
  for (const name of ["projects", "proposals", "scripts", "campaigns"])
    for (const { record } of collections.of(name).living())
      if (record.crmId) expect([record.id, record.brand]).toEqual([record.id, brands.get(record.crmId)]);
  const receivers = new Set(
    collections
      .of("crm")
      .living()
      .map(({ record }) => record.email),
  );
  // Exactly two senders in the inbox are strangers to the client list, in this order. A changed
  // address of a brand would add a third.
  const unknown = [...company.spaces.inbox.values()].filter(({ from }) => !receivers.has(from));
  expect(unknown.map(({ brand }) => brand)).toEqual(["오롯담 키친", "달보늬 펫"]);
});

it.each([
  ["an afternoon", "2026-08-11T05:00:00.000Z"],
  ["a Saturday before work", "2027-01-01T22:10:15.123Z"],
])("fills a company first opened on %s with records that hold to every rule of their kind", (_, opened) => {
  const { collections, spaces } = createServer({ now: () => Date.parse(opened) }).company;
  for (const { kind, living } of [...collections].map((one) => ({ kind: one.kind, living: one.living() })))
    for (const { record } of living) {
      expect(kind.schema.safeParse(record).error, `${kind.name} ${record.id}`).toBeUndefined();
      expect(kind.crossField?.(record)).toBeUndefined();
      // ISO times in UTC compare as text in order of time. A record without `createdAt` becomes ""
      // and passes.
      expect(String(record.createdAt ?? "") <= opened, `${kind.name} ${record.id} is made later`).toBe(true);
      // Only null counts as no reference. A field left undefined would be looked up as "undefined"
      // and fail.
      for (const [field, target] of Object.entries(kind.references))
        if (record[field] !== null)
          expect(collections.of(target).has(String(record[field])), `${kind.name} ${field}`).toBe(true);
    }
  // The panel and the next message go by these numbers.
  for (const { ts } of spaces.messages.values())
    expect(Number(ts) * 1000).toBeLessThan(Date.parse(opened) + 1);
});

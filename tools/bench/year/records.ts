import { randomBytes } from "node:crypto";
import { daysFrom } from "../../../company-server/example/days";
import { pictureOf } from "../../../company-server/example/pictures";
import { type Seed, seed } from "../../../company-server/seed";
import type { CompanyServer } from "../../../company-server/server";
import { type CollectionName, codecByName } from "../../../contracts";

/** How much there is of what grows by itself. */
const YEAR = {
  projects: 300,
  crm: 10_000,
  influencers: 4000,
  proposals: 500,
  tasks: 6000,
  acts: 50_000,
  mails: 20_000,
  files: 10_000,
} satisfies Partial<Record<CollectionName, number>>;
type Grown = keyof typeof YEAR;

/** Bytes of a photograph as wide as the paper of a proposal. */
const PHOTOGRAPH = 75_000;
const PICTURES = 2;

const photograph = (hue: number): string => {
  // Readers stop at the end of the picture; what follows makes it as large as a photograph.
  const file = Buffer.concat([pictureOf(hue), randomBytes(PHOTOGRAPH)]);
  return `data:image/png;base64,${file.toString("base64")}`;
};

/** Fills the example company with a year of work: its own records again and again, back to a year ago. */
export function fillYear({ company }: CompanyServer): void {
  const days = daysFrom(company.now());
  const examples = <Name extends Grown>(name: Name) =>
    company.collections
      .of(name)
      .living()
      .map(({ record }) => codecByName.get(name)?.forScreens(record) as Seed<Name>);
  const counts = Object.fromEntries(
    (Object.keys(YEAR) as Grown[]).map((name) => [name, examples(name).length]),
  ) as Record<Grown, number>;
  /** The copy of another kind that goes with this one: there may be fewer of them. */
  const beside = (name: Grown, copy: number): number => copy % Math.floor(YEAR[name] / counts[name]);
  const link = (name: Grown, id: string | null | undefined, copy: number): string | null =>
    id ? idOf(id, beside(name, copy)) : null;
  const named = (brand = "", copy: number) => (copy ? `${brand} ${copy}호점` : brand);
  const addressOf = (email = "", copy: number) => (copy ? email.replace("@", `${copy}@`) : email);

  function grow<Name extends Grown>(
    name: Name,
    again: (one: Seed<Name>, copy: number, ago: number) => object,
  ) {
    const own = examples(name);
    const made: Seed<Name>[] = [];
    for (let at = own.length; at < YEAR[name]; at++) {
      const one = own[at % own.length] as Seed<Name>;
      const copy = Math.floor(at / own.length);
      const ago = Math.floor((at / YEAR[name]) * 365);
      made.push({ ...one, id: idOf(one.id, copy), ...again(one, copy, ago) });
    }
    seed(company, name, made);
  }

  grow("crm", ({ brand, email }, copy, ago) => ({
    brand: named(brand, copy),
    email: addressOf(email, copy),
    at: days.day(-ago),
  }));
  grow("projects", ({ title, crm }, copy, ago) => ({
    title: `${title} ${copy}차`,
    crm: link("crm", crm, copy),
    status: copy % 3 ? "done" : "edit",
    start: days.day(-ago - 20),
    due: days.day(30 - ago),
    fromProp: null,
  }));
  grow("influencers", ({ name }, copy, ago) => ({ name: `${name} ${copy}`, added: days.day(-ago) }));
  grow("proposals", ({ crm, blocks }, copy, ago) => ({
    crm: link("crm", crm, copy),
    proj: null,
    blocks: blocks?.map((block) => ({
      ...block,
      shots: block.shots.map((_, at) => (at < PICTURES ? photograph(copy * 40 + at * 90) : null)),
    })),
    at: days.day(-ago),
  }));
  grow("tasks", ({ text, proj, crm }, copy, ago) => ({
    text: `${text} ${copy}`,
    proj: link("projects", proj, copy),
    crm: link("crm", crm, copy),
    created: days.day(-ago - 3),
    start: days.day(20 - ago),
    due: days.day(22 - ago),
    // Two of three are done, and nearly all that are older than a month.
    done: copy % 3 || ago > 50 ? days.day(Math.min(0, 22 - ago)) : null,
  }));
  grow("acts", ({ crm }, copy, ago) => ({ crm: link("crm", crm, copy), at: days.time(-ago, "14:20") }));
  grow("mails", ({ to, brand }, copy, ago) => ({
    to: addressOf(to, beside("crm", copy)),
    brand: named(brand, beside("crm", copy)),
    at: days.time(-ago, "10:10"),
    followUpAt: days.day(7 - ago),
  }));
  grow("files", ({ id, name, type, parent, crm, proj, task }, copy, ago) => ({
    name: `${copy} ${name}`,
    parent: type === "folder" ? id : parent,
    crm: link("crm", crm, copy),
    proj: link("projects", proj, copy),
    task: link("tasks", task, copy),
    at: days.day(-ago),
  }));
}

const idOf = (id: string, copy: number): string => (copy ? `${id}-${copy}` : id);

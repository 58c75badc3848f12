import { Drawer, Office } from "../../tests/office";
import { Chance } from "./chance";
import { type Name, PM, STORY_KINDS, type Story } from "./kinds";
import { Seat } from "./seat";
import { Witness } from "./witness";

const PEOPLE = { [PM]: "pm", "100002": "lead", "100003": "member" } as const;

/** Longer than any wait between two attempts. */
const CALM_MS = 60_000;

interface Told {
  objections: string[];
  lines: string[];
}

/** The company has worked for years: the server keeps no more than the last month of its history. */
const KEPT_MS = 31 * 86_400_000;

async function furnish({ server, clock }: Office): Promise<void> {
  const { controls } = server;
  const created = "2026-03-02";
  await clock.pass(KEPT_MS);
  controls.seed("crm", [{ id: "b1" }, { id: "b2" }]);
  controls.seed("projects", [{ id: "p1", crm: "b1" }, { id: "p2" }]);
  controls.seed("tasks", [
    { id: "t1", proj: "p1", created, owner: "100002" },
    { id: "t2", created, owner: "100003" },
    { id: "t3", created },
  ]);
  controls.seed("files", [{ id: "f1", type: "folder", name: "계약" }]);
  controls.seed("influencers", [{ id: "i1", name: "새봄", note: "" }]);
  controls.seed("acts", [{ id: "a1", type: "memo", at: `${created}T00:00:00Z` }], "100002");
  controls.seed("schedules", [{ id: "h1", staff: "100002", day: 1, start: "09:00", end: "18:00" }]);
  controls.seed("proposals", [{ id: "o1", owner: "100002", brand: "별빛" }, { id: "o2" }]);
}

/** Three computers work on the same records for a while; then the weather clears, and all has to add up. */
export async function tellStory(seed: number): Promise<Told> {
  const chance = new Chance(seed);
  const office = new Office(PEOPLE);
  const { clock } = office;
  await furnish(office);
  const start = clock.now();
  const lines: string[] = [];
  const say = (line: string) =>
    lines.push(`${((clock.now() - start) / 1000).toFixed(3).padStart(8)}  ${line}`);
  const names = (Object.keys(STORY_KINDS) as Name[]).filter(() => chance.happens(0.5));
  if (!names.length) names.push("tasks");
  const witness = new Witness(office, STORY_KINDS, say);
  let number = 0;
  const story: Story = { office, chance, witness, names, say, number: () => ++number, removed: [] };

  for (const name of names) for (const record of office.records(name)) witness.begin(name, record);

  const people = Object.keys(PEOPLE);
  // Now and then somebody has a second window.
  if (chance.happens(0.2)) people[2] = PM;
  // Some computers have next to no room left. Two windows of one person share theirs.
  const drawers = new Map(
    people.map((person) => [person, new Drawer(chance.happens(0.3) ? chance.upTo(700) : undefined)]),
  );
  const seats = people.map(
    (person, at) =>
      new Seat(story, person, "ABC"[at] ?? "", chance.happens(0.7), drawers.get(person) ?? new Drawer()),
  );
  for (const seat of seats) void seat.start();
  await clock.pass(2_000);

  // Short ones have more endings: what goes wrong last is not mended by what comes after it.
  const end = clock.now() + 3_000 + chance.upTo(chance.happens(0.8) ? 20_000 : 90_000);
  const live = (seat: Seat): void => {
    if (clock.now() > end) return;
    seat.live();
    clock.after(chance.happens(0.3) ? chance.upTo(150) : chance.upTo(4_000), () => live(seat));
  };
  for (const seat of seats) clock.after(chance.upTo(2_000), () => live(seat));
  await clock.pass(end - clock.now());

  say("the weather clears");
  for (const seat of seats) {
    seat.weather = "calm";
    seat.unlock();
  }
  // Nobody sleeps longer.
  await clock.pass(CALM_MS);
  for (const seat of seats) seat.work.finish();
  await clock.pass(CALM_MS);
  for (const { page, follows } of seats) {
    page.writes();
    // Without the event stream colleagues' changes show at the next read.
    if (!follows) void page.load();
  }
  await clock.pass(CALM_MS);
  await witness.judge(names);
  for (const { page } of seats) page.close();
  return { objections: witness.objections, lines };
}

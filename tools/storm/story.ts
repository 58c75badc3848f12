import { type Fate, type Fields, Office, type Page, type Sent } from "../../tests/office";
import { Chance } from "./chance";
import { Witness } from "./witness";

const PEOPLE = { "100001": "pm", "100002": "lead", "100003": "member" } as const;
/** Collections with the fields that people write in. */
const WRITTEN = {
  crm: ["memo", "contact"],
  projects: ["title", "note"],
  tasks: ["text", "memo"],
  acts: ["title", "desc"],
} as const;
type Name = keyof typeof WRITTEN;
const NAMES = Object.keys(WRITTEN) as Name[];

const STORM_MS = 90_000;
/** Longer than any wait between two attempts. */
const CALM_MS = 60_000;

type Weather = "calm" | "slow" | "rough" | "gone";

/** One page with its person, who works, and its network, which fails. */
interface Seat {
  page: Page;
  weather: Weather;
  isLocked: boolean;
  follows: boolean;
}

export interface Told {
  objections: string[];
  lines: string[];
}

/** Three people work on the same records for a minute and a half; then the weather clears, and all has to add up. */
export async function tellStory(seed: number): Promise<Told> {
  const chance = new Chance(seed);
  const office = new Office(PEOPLE);
  const { clock } = office;
  const start = clock.now();
  const lines: string[] = [];
  const say = (line: string) =>
    lines.push(`${((clock.now() - start) / 1000).toFixed(3).padStart(8)}  ${line}`);
  const witness = new Witness(office, WRITTEN, say);
  let made = 0;

  office.server.controls.seed("crm", [{ id: "b1" }, { id: "b2" }]);
  office.server.controls.seed("projects", [{ id: "p1", crm: "b1" }, { id: "p2" }]);
  office.server.controls.seed("tasks", [
    { id: "t1", proj: "p1", created: "2026-03-02" },
    { id: "t2", created: "2026-03-02" },
    { id: "t3", created: "2026-03-02" },
  ]);
  office.server.controls.seed("acts", [{ id: "a1", type: "memo", at: "2026-03-02T00:00:00Z" }], "100002");
  for (const name of NAMES) for (const record of office.records(name)) witness.begin(name, record);

  const fateOf = (seat: Seat, request: Sent): Fate | undefined => {
    const delay = 5 + chance.upTo(seat.weather === "slow" ? 2_500 : 120);
    const back = 5 + chance.upTo(seat.weather === "slow" ? 2_500 : 120);
    if (request.path === "/events") return seat.weather === "gone" ? { lose: "request" } : { delay };
    if (seat.weather === "gone") return { delay, lose: "request" };
    if (seat.weather !== "rough") return { delay, back };
    // A write without a version that arrives minutes late would win over everything since; nobody can help that.
    const mayBeLate = request.method === "PATCH" && !request.path.startsWith("/records/acts");
    const fate = chance.weigh({
      fine: 6,
      lost: 1,
      reply: 2,
      late: mayBeLate ? 1 : 0,
      error: 1,
      broken: 1,
      busy: 1,
      proxy: 1,
    });
    const fates: Record<typeof fate, Fate> = {
      fine: { delay, back },
      lost: { delay, lose: "request" },
      reply: { delay, lose: "reply" },
      late: { delay: 16_000 + delay },
      error: { delay, status: 500 },
      broken: { delay, status: 500, after: true },
      busy: { delay, status: 503, code: "backend/unavailable" },
      proxy: { delay, status: 502, html: true, after: chance.happens(0.3) },
    };
    return fates[fate];
  };

  const seats = Object.keys(PEOPLE).map((person): Seat => {
    const page = office.open(NAMES, { person });
    const seat: Seat = { page, weather: "calm", isLocked: false, follows: chance.happens(0.7) };
    page.options.fate = (request) => {
      const fate = fateOf(seat, request);
      if (request.method !== "GET")
        say(`${person} → ${request.method} ${request.path} ${request.body ?? ""} ${JSON.stringify(fate)}`);
      return fate;
    };
    return seat;
  });
  witness.pages = seats.map(({ page }) => page);

  const save = (page: Page, name: Name, id: string) => {
    // Screens save by name of the record, or the whole collection.
    return page.sync.save(name, chance.happens(0.7) ? [id] : undefined);
  };

  const write = (page: Page, name: Name, id: string) => {
    const record = page.find(name, id);
    const field = chance.pick<string>(WRITTEN[name]);
    if (!record || !field) return;
    const text = `w${++made}`;
    witness.wrote(page, name, id, field, record[field], text);
    say(`${page.person} writes ${name}/${id}.${field} = ${text} over ${record[field]}`);
    const over = record[field];
    record[field] = text;
    if (chance.happens(0.1))
      clock.after(chance.upTo(600), () => {
        const now = page.find(name, id);
        if (now?.[field] !== text) return;
        say(`${page.person} takes ${text} back`);
        witness.undid(name, id, field, text);
        now[field] = over;
        void save(page, name, id);
      });
    if (chance.happens(0.15)) return;
    void save(page, name, id).then((outcome) => {
      say(`${page.person} is told "${outcome}" for ${text}`);
      if (outcome === "taken") witness.saidSaved(text);
    });
  };

  const create = (page: Page, name: Name) => {
    const id = `n${++made}`;
    const about = {
      crm: {},
      projects: { crm: chance.pick(page.records.crm ?? [])?.id ?? null },
      tasks: { created: "2026-03-02", proj: chance.pick(page.records.projects ?? [])?.id ?? null },
      acts: { type: "memo", at: "2026-03-02T00:00:00Z" },
    }[name];
    const texts = Object.fromEntries(WRITTEN[name].map((field) => [field, ""]));
    const record: Fields = { id, ...texts, ...about };
    page.records[name]?.push(record);
    say(`${page.person} adds ${name}/${id} ${JSON.stringify(about)}`);
    void page.sync.save(name, [id]);
    write(page, name, id);
  };

  const removedIds: [Name, string][] = [];
  const act = (seat: Seat) => {
    const { page } = seat;
    const name = chance.pick(NAMES) ?? "tasks";
    const record = chance.pick(page.records[name] ?? []);
    const deed = chance.weigh({ write: 12, create: 2, remove: 2, restore: 1, drop: 0.5, read: 1 });
    if (deed === "create") create(page, name);
    else if (deed === "read") void page.sync.read(name).catch(() => {});
    else if (deed === "restore") {
      const [kind, id] = chance.pick(removedIds) ?? [];
      if (!kind || !id || page.find(kind, id)) return;
      say(`${page.person} restores ${kind}/${id}`);
      witness.restored(kind, id);
      page.sync.restore(kind, id).then(
        (how) => say(`${page.person} sees ${kind}/${id} ${how}`),
        () => say(`${page.person} could not restore ${kind}/${id}`),
      );
    } else if (!record) return;
    else if (deed === "write") write(page, name, record.id);
    else if (deed === "remove") {
      say(`${page.person} removes ${name}/${record.id}`);
      witness.removed(page, name, record.id);
      removedIds.push([name, record.id]);
      page.sync.remove(name, [record.id]);
      void page.sync.save(name, [record.id]).then((outcome) => {
        say(`${page.person} is told "${outcome}" for removing ${name}/${record.id}`);
        if (outcome === "taken") witness.saidRemoved(name, record.id);
      });
    } else {
      say(`${page.person}'s screen drops ${name}/${record.id} from its list`);
      page.records[name]?.splice(page.records[name].indexOf(record), 1);
      void page.sync.save(name);
    }
  };

  const unlock = (seat: Seat) => {
    if (!seat.isLocked) return;
    seat.isLocked = false;
    seat.page.signIn();
    say(`${seat.page.person} signs in again`);
    void seat.page.sync.flush();
  };

  const live = (seat: Seat) => {
    if (clock.now() - start > STORM_MS) return;
    const turn = chance.weigh({ act: 20, weather: 1, lock: 0.4 });
    if (turn === "weather") {
      seat.weather = chance.weigh({ calm: 3, slow: 2, rough: 4, gone: 1 });
      say(`${seat.page.person}'s network is ${seat.weather}`);
      if (seat.weather === "gone") seat.page.cutStream();
    } else if (turn === "lock" && !seat.isLocked) {
      seat.isLocked = true;
      seat.page.expire();
      say(`${seat.page.person}'s sign-in ends`);
      clock.after(1_000 + chance.upTo(20_000), () => unlock(seat));
    } else if (!seat.isLocked) act(seat);
    clock.after(chance.happens(0.3) ? chance.upTo(150) : chance.upTo(4_000), () => live(seat));
  };

  await Promise.all([clock.pass(2_000), ...seats.map(({ page }) => page.load())]);
  for (const seat of seats) {
    if (seat.follows)
      for (const name of NAMES)
        seat.page.feed.subscribeCollection(
          name,
          () => {},
          () => {},
        );
    clock.after(chance.upTo(2_000), () => live(seat));
  }
  await clock.pass(STORM_MS);

  say("the weather clears");
  for (const seat of seats) {
    seat.weather = "calm";
    unlock(seat);
    // What stands in a field without anybody having asked to save it goes out with the next save.
    for (const name of NAMES) void seat.page.sync.save(name);
  }
  await clock.pass(CALM_MS);
  for (const { page, follows } of seats) {
    page.writes();
    // Without the event stream colleagues' changes show at the next read.
    if (!follows) void page.load();
  }
  await clock.pass(CALM_MS);
  for (const { page } of seats)
    for (const sent of page.writes()) witness.objections.push(`${page.person} still sends: ${sent}`);
  await witness.judge(NAMES);
  for (const { page } of seats) page.sync.end();
  return { objections: witness.objections, lines };
}

import type { CheckItem } from "../../contracts/kinds/tasks";
import type { Fields, Office, Page } from "../../tests/office";
import type { Chance } from "./chance";
import { fateOf, type Weather } from "./network";
import type { Witness } from "./witness";

export const PM = "100001";

/** The collections of the stories, with the fields that people write in. */
export const KINDS = {
  crm: ["memo", "contact"],
  projects: ["title", "note"],
  tasks: ["text", "memo"],
  files: ["name", "size"],
  influencers: ["name", "instagram", "note"],
  acts: ["title", "desc"],
  schedules: ["start", "end"],
} as const satisfies Record<string, readonly string[]>;
export type Name = keyof typeof KINDS;

/** A value that the server refuses, and one that it takes. */
const WRONG: Partial<Record<Name, readonly [field: string, wrong: unknown, right: unknown]>> = {
  crm: ["budget", -5, 5],
  tasks: ["prog", 500, 50],
};

const DEEDS = {
  write: 12,
  list: 3,
  create: 2,
  remove: 2,
  restore: 1,
  read: 1,
  slip: 1,
  hide: 0.5,
  drop: 0.5,
  import: 0.1,
};

/** What all seats of a story share. */
export interface Story {
  office: Office;
  chance: Chance;
  witness: Witness;
  names: readonly Name[];
  say(line: string): void;
  /** A number that was not given before. */
  number(): number;
  removed: (readonly [Name, string])[];
}

/** One person at one computer, who works, and a network, which fails. */
export class Seat {
  page: Page;
  weather: Weather = "calm";
  /** Nobody works here now: locked, or the lid is shut. */
  away = false;
  private locked = false;

  constructor(
    private readonly story: Story,
    readonly person: string,
    private readonly label: string,
    readonly follows: boolean,
  ) {
    this.page = this.open();
  }

  private say(line: string): void {
    this.story.say(`${this.label} ${line}`);
  }

  private open(): Page {
    const { office, chance, names, witness } = this.story;
    const fate: Page["options"]["fate"] = (request) => {
      const one = fateOf(request, this.weather, chance);
      if (request.method !== "GET" || process.env.GETS)
        this.say(`→ ${request.method} ${request.path} ${request.body ?? ""} ${JSON.stringify(one)}`);
      return one;
    };
    const page = office.open(names, { person: this.person, fate });
    witness.sees(page, this.label);
    return page;
  }

  /** Reads everything, and listens to colleagues where this person wants it. */
  async start(): Promise<void> {
    const { page } = this;
    await page.load().catch(() => {});
    if (!this.follows) return;
    const nothing = () => {};
    for (const name of this.story.names) page.feed.subscribeCollection(name, nothing, nothing);
  }

  /** Some seconds of work. */
  live(): void {
    const turn = this.story.chance.weigh({ act: 40, weather: 2, lock: 0.8, nap: 0.4, reload: 0.4 });
    if (turn === "weather") this.turnWeather();
    else if (this.away) return;
    else if (turn === "lock") this.lock();
    else if (turn === "nap") this.nap();
    else if (turn === "reload") this.reload();
    else this.act();
  }

  private turnWeather(): void {
    this.weather = this.story.chance.weigh({ calm: 3, slow: 2, rough: 4, gone: 1 });
    this.say(`has a network that is ${this.weather}`);
    if (this.weather === "gone") this.page.cutStream();
  }

  private lock(): void {
    this.locked = true;
    this.away = true;
    this.page.expire();
    this.say("is no longer signed in");
    this.story.office.clock.after(1_000 + this.story.chance.upTo(20_000), () => this.unlock());
  }

  unlock(): void {
    if (!this.locked) return;
    this.locked = false;
    this.away = false;
    this.page.signIn();
    this.say("signs in again");
    void this.page.sync.flush();
  }

  private nap(): void {
    const ms = 5_000 + this.story.chance.upTo(60_000);
    this.say(`shuts the lid for ${Math.round(ms / 1000)} s`);
    this.away = true;
    this.page.nap(ms);
    this.story.office.clock.after(ms, () => {
      if (!this.locked) this.away = false;
    });
  }

  /** Whoever is asked whether to lose what is unsent mostly stays. */
  private reload(): void {
    const busy = this.page.sync.isBusy();
    if (busy && this.story.chance.happens(0.7)) return;
    this.say(busy ? "reloads and gives up what is unsent" : "reloads");
    this.story.witness.leaves(this.page, busy);
    this.page.close();
    this.page = this.open();
    void this.start();
  }

  private act(): void {
    const { chance, names, removed } = this.story;
    const name = chance.pick(names) ?? "crm";
    const record = chance.pick(this.page.records[name] ?? []);
    const deed = chance.weigh(DEEDS);
    if (deed === "create") for (const one of chance.happens(0.3) ? names : [name]) this.create(one);
    else if (deed === "read") void this.page.sync.read(name).catch(() => {});
    else if (deed === "restore") this.restore(chance.pick(removed));
    else if (deed === "import") this.import(name);
    else if (deed === "list" || deed === "hide") {
      const task = chance.pick(this.page.records.tasks ?? []);
      if (task) this[deed](task);
    } else if (record) this[deed](name, record);
  }

  private save(name: Name, id: string) {
    return this.page.sync.save(name, [id]);
  }

  private write(name: Name, record: Fields): void {
    const { chance, witness, office } = this.story;
    const { page } = this;
    const field = chance.pick<string>(KINDS[name]);
    // A field that this person may not see is on no screen.
    if (!field || record[field] === undefined) return;
    const { id } = record;
    const [text, over] = [`w${this.story.number()}`, record[field]];
    this.say(`writes ${name}/${id}.${field} = ${text} over ${over}`);
    const isSaved = !chance.happens(0.15);
    witness.wrote({ page, key: `${name}/${id}.${field}`, over, text, isSaved });
    record[field] = text;
    if (chance.happens(0.1))
      office.clock.after(chance.upTo(600), () => {
        const now = page.find(name, id);
        if (now?.[field] !== text || this.page !== page) return;
        this.say(`takes ${text} back`);
        witness.undid(text);
        now[field] = over;
        void this.save(name, id);
      });
    if (!isSaved) return;
    void this.save(name, id).then((outcome) => {
      this.say(`is told "${outcome}" for ${text}`);
      if (outcome === "taken") witness.saidSaved(text);
    });
  }

  private create(name: Name): void {
    const { chance, number, office } = this.story;
    const { page } = this;
    // What is made together points at each other.
    const isPair = chance.happens(0.3);
    const one = (of: Name) =>
      (isPair ? page.records[of]?.at(-1) : chance.pick(page.records[of] ?? []))?.id ?? null;
    const about: Record<Name, object> = {
      crm: {},
      projects: { crm: one("crm") },
      tasks: { created: "2026-03-02", proj: one("projects"), owner: this.person, subs: [] },
      files: {
        type: chance.happens(0.5) ? "folder" : "file",
        at: "2026-03-02",
        parent: one("files"),
        task: one("tasks"),
      },
      influencers: {},
      acts: { type: "memo", at: "2026-03-02T00:00:00Z" },
      schedules: { staff: this.person, day: 1 },
    };
    // The server shows the notes on an influencer to PMs alone.
    const fields = KINDS[name].filter(
      (field) => field !== "note" || name !== "influencers" || this.person === PM,
    );
    const texts = Object.fromEntries(fields.map((field) => [field, ""]));
    const record: Fields = { id: `n${number()}`, ...texts, ...about[name] };
    page.records[name]?.push(record);
    this.say(`adds ${name}/${record.id} ${JSON.stringify(about[name])}`);
    void page.sync.save(name, [record.id]);
    this.write(name, record);
    if (chance.happens(0.1))
      office.clock.after(chance.upTo(2_000), () => {
        if (page === this.page && page.find(name, record.id)) this.remove(name, record);
      });
  }

  /** Many new records at once, in front of a small change. */
  private import(name: Name): void {
    const { page, story } = this;
    if (name !== "crm") return;
    this.say("imports 60 advertisers");
    const ids = Array.from({ length: 60 }, () => `i${story.number()}`);
    for (const id of ids) {
      page.records.crm?.push({ id, memo: id, contact: "" });
      story.witness.wrote({ page, key: `crm/${id}.memo`, over: "", text: id, isSaved: true });
    }
    void page.sync.save(name, ids);
  }

  private remove(name: Name, { id }: Fields): void {
    const { witness, removed, chance, office } = this.story;
    const { page } = this;
    this.say(`removes ${name}/${id}`);
    witness.removed(page, name, id);
    removed.push([name, id]);
    page.sync.remove(name, [id]);
    void page.sync.save(name, [id]).then((outcome) => {
      this.say(`is told "${outcome}" for removing ${name}/${id}`);
      if (outcome === "taken") witness.saidRemoved(name, id);
    });
    if (chance.happens(0.3)) office.clock.after(chance.upTo(3_000), () => this.restore([name, id]));
  }

  private restore([name, id]: readonly [Name?, string?] = []): void {
    const { witness } = this.story;
    const { page } = this;
    if (!name || !id || page.find(name, id)) return;
    this.say(`restores ${name}/${id}`);
    witness.restored(name, id);
    page.sync.restore(name, id).then(
      (how) => {
        this.say(`sees ${name}/${id} ${how}`);
        if (page.find(name, id)) witness.saidRestored(page, name, id);
      },
      () => this.say(`could not restore ${name}/${id}`),
    );
  }

  /** A screen that forgets a record instead of removing it. */
  private drop(name: Name, record: Fields): void {
    this.say(`has a screen that drops ${name}/${record.id} from its list`);
    const list = this.page.records[name];
    list?.splice(list.indexOf(record), 1);
    void this.save(name, record.id);
  }

  /** Writes something that the server refuses, and mostly mends it. */
  private slip(name: Name, { id }: Fields): void {
    const { chance, office } = this.story;
    const [field, wrong] = WRONG[name] ?? [];
    const record = this.page.find(name, id);
    if (!field || !record) return;
    this.say(`writes ${name}/${id}.${field} = ${wrong}, which is wrong`);
    record[field] = wrong;
    void this.save(name, id);
    if (chance.happens(0.6)) office.clock.after(1_000 + chance.upTo(20_000), () => this.mend());
  }

  mend(): void {
    for (const name of this.story.names) {
      const [field, wrong, right] = WRONG[name] ?? [];
      for (const record of this.page.records[name] ?? []) {
        if (!field || record[field] !== wrong) continue;
        this.say(`mends ${name}/${record.id}.${field}`);
        record[field] = right;
        void this.page.sync.save(name, [record.id]);
      }
    }
  }

  /** Adds an item to a checklist, ticks one, or strikes one out. */
  private list(task: Fields): void {
    const { chance, witness } = this.story;
    const items = (task.subs ?? []) as CheckItem[];
    const one = chance.pick(items);
    if (!one || chance.happens(0.5)) {
      const t = `w${this.story.number()}`;
      this.say(`adds ${t} to the checklist of ${task.id}`);
      witness.listed(this.page, task.id, t);
      task.subs = [...items, { t, done: false }];
    } else if (chance.happens(0.6)) {
      this.say(`ticks ${one.t} at ${task.id}`);
      witness.ticked(this.page, one.t);
      one.done = true;
    } else {
      this.say(`strikes ${one.t} out at ${task.id}`);
      witness.struck(this.page, one.t);
      task.subs = items.filter((item) => item !== one);
    }
    void this.save("tasks", task.id);
  }

  /** Keeps a task to oneself, or shows it again. */
  private hide(task: Fields): void {
    if (task.owner !== this.person) return;
    task.private = !task.private;
    task.owners = [this.person];
    this.say(`makes tasks/${task.id} ${task.private ? "private" : "public"}`);
    void this.save("tasks", task.id);
  }
}

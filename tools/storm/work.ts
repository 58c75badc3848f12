import { WRITE_DEPENDS } from "../../apps/desktop/backend/lanes";
import type { Fields, Page } from "../../tests/office";
import { LISTS, type Name, PM, STORY_KINDS, type Story, textOf, WRONG } from "./kinds";

const DEEDS = {
  write: 12,
  list: 4,
  create: 2,
  draft: 1,
  remove: 2,
  restore: 1,
  read: 1,
  slip: 1,
  hide: 0.5,
  drop: 0.5,
  import: 0.1,
  move: 2,
  follow: 2,
  choose: 2,
};

/** A record that was thrown away, as its page had it. */
interface Thrown {
  name: Name;
  record: Fields;
  page: Page;
}

/** What one person does on one page. */
export class Work {
  /** New documents whose button was not pressed yet. */
  private readonly drafts = new Set<readonly [Name, string]>();

  /** What stands in the field even when its record has left. */
  private typed = "";
  private uploads = 0;
  /** A dialog lies over everything else. */
  private writesUntil = 0;

  constructor(
    private readonly story: Story,
    private readonly page: Page,
    private readonly say: (line: string) => void,
  ) {}

  go(): void {
    const { chance, names, removed } = this.story;
    if (this.writesUntil > this.story.office.clock.now()) return;
    const name = chance.pick(names) ?? "crm";
    const record = chance.pick(this.page.records[name] ?? []);
    const deed = chance.weigh(DEEDS);
    this.page.sync.look();
    if (deed === "create") for (const one of chance.happens(0.3) ? names : [name]) this.create(one);
    else if (deed === "draft") this.draft(name);
    else if (deed === "read") void this.page.sync.read(name).catch(() => {});
    else if (deed === "restore") this.restore(chance.pick(removed));
    else if (deed === "import") this.import(name);
    else if (deed === "hide") this.hide(chance.pick(this.page.records.tasks ?? []));
    else if (deed === "move" || deed === "follow" || deed === "choose") this.advance(deed);
    else if (deed === "remove") this.askToRemove(name, record);
    else if (record) this[deed](name, record);
  }

  private save(name: Name, id: string) {
    return this.page.writings.sendThese(name, [id]);
  }

  /** Presses a button, writes into a cell that is saved by itself, or works in a dialog for a while. */
  private write(name: Name, record: Fields): void {
    const { chance } = this.story;
    const field = chance.pick<string>(STORY_KINDS[name]);
    // A field that this person may not see is on no screen.
    if (!field || record[field] === undefined) return;
    const way = chance.weigh({ button: 5, cell: 3, dialog: 3, form: 1, upload: 1 });
    if (way === "button") this.writeIn(name, record.id, field);
    else if (way === "cell") {
      this.type(name, record.id, field);
      for (let letters = chance.upTo(3), at = chance.upTo(800); letters; letters--, at += chance.upTo(800))
        this.later(at, () => this.type(name, record.id, field, true));
    } else {
      const shown = structuredClone(record);
      const ms = chance.upTo(15_000);
      if (way === "upload") this.upload(ms, name, shown, field);
      else {
        const seen = way === "form" && !this.uploads ? shown : undefined;
        this.later(ms, () => this.writeIn(name, record.id, field, shown, seen));
      }
    }
  }

  /** The answer is given, and follows when something else is done. Meanwhile its person goes on. */
  private upload(ms: number, name: Name, shown: Fields, field: string): void {
    const { page } = this;
    const goOn = page.sync.hold();
    this.uploads++;
    this.say(`uploads something for ${name}/${shown.id}.${field}`);
    this.story.office.clock.after(ms, () => {
      goOn();
      this.uploads--;
      this.writeIn(name, shown.id, field, shown);
    });
  }

  private later(ms: number, run: () => void): void {
    const { clock } = this.story.office;
    this.writesUntil = Math.max(this.writesUntil, clock.now() + ms);
    clock.after(ms, run);
  }

  /** One text, unlike any other. */
  private words(name: Name, id: string, field: string, over: unknown): string {
    const text = `w${this.story.number()}.`;
    this.say(`writes ${name}/${id}.${field} = ${text} over ${over}`);
    this.story.witness.wrote({ page: this.page, key: `${name}/${id}.${field}`, over, text });
    return text;
  }

  private type(name: Name, id: string, field: string, goesOn = false): void {
    const { page } = this;
    if (page.isClosed) return;
    const record = page.find(name, id);
    const text = this.words(name, id, field, record ? record[field] : this.typed);
    if (goesOn) this.story.witness.wentOn(this.typed);
    this.typed = text;
    page.writings.write(name, id, (record: Fields) => {
      record[field] = text;
    });
  }

  /** `shown` is what stood before the person's eyes, and `seen` the same where the save path has to be told. */
  private writeIn(name: Name, id: string, field: string, shown?: Fields, seen?: Fields): void {
    const { chance, witness } = this.story;
    const { page } = this;
    if (page.isClosed) return;
    // A screen may have dropped it from its list.
    const now = page.sync.find(name, id);
    // What an upload of their own has written behind a dialog is no news to them.
    const over = (shown && !witness.isBy(page, now?.[field]) ? shown : now)?.[field];
    const text = this.words(name, id, field, over);
    const isThere = page.sync.edit(name, id, (record) => void Object.assign(record, { [field]: text }), {
      seen,
    });
    if (!isThere) {
      this.say("finds it gone");
      return;
    }
    if (!shown && chance.happens(0.1))
      this.later(chance.upTo(600), () => {
        const now = page.find(name, id);
        if (now?.[field] !== text || page.isClosed) return;
        this.say(`takes ${text} back`);
        witness.undid(text);
        now[field] = over;
        void this.save(name, id);
      });
    const isDraft = page.writings.waits(name, id);
    void this.save(name, id).then((outcome) => {
      this.say(`is told "${outcome}" for ${text}`);
      // A new document is said to be saved once its button was pressed.
      if (outcome === "taken" && !isDraft) witness.saidSaved(text);
    });
  }

  private make(name: Name, isPair = this.story.chance.happens(0.3)): Fields {
    const { chance, number, office } = this.story;
    const { page } = this;
    // What is made together points at each other.
    const one = (of: Name) =>
      (isPair ? page.records[of]?.at(-1) : chance.pick(page.records[of] ?? []))?.id ?? null;
    const at = new Date(office.clock.now()).toISOString();
    const day = at.slice(0, 10);
    const about: Record<Name, object> = {
      crm: {},
      projects: { crm: one("crm"), comments: [] },
      tasks: { created: day, proj: one("projects"), owner: page.person, subs: [] },
      files: {
        type: chance.happens(0.5) ? "folder" : "file",
        at: day,
        parent: one("files"),
        task: one("tasks"),
        tags: [],
      },
      influencers: {},
      acts: { type: "memo", at },
      schedules: { staff: page.person, day: 1 },
      proposals: { crm: one("crm"), owner: page.person, blocks: [], commerce: [], bullets: [] },
    };
    // The server shows the notes on an influencer to PMs alone.
    const fields = STORY_KINDS[name].filter(
      (field) => field !== "note" || name !== "influencers" || page.person === PM,
    );
    const texts = Object.fromEntries(fields.map((field) => [field, ""]));
    const record: Fields = { id: `n${number()}`, ...texts, ...about[name] };
    page.records[name]?.push(record);
    this.say(`adds ${name}/${record.id} ${JSON.stringify(about[name])}`);
    return record;
  }

  private create(name: Name): void {
    const { chance, office } = this.story;
    const record = this.make(name);
    void this.save(name, record.id);
    this.write(name, record);
    if (chance.happens(0.25))
      office.clock.after(chance.upTo(2_000), () => {
        if (!this.page.isClosed && this.page.find(name, record.id)) this.remove(name, record);
      });
  }

  /** A document that waits for its button while the person writes in it. */
  private draft(name: Name): void {
    const { chance, witness, office } = this.story;
    const parent = WRITE_DEPENDS[name]?.find((one): one is Name => this.story.names.includes(one as Name));
    // What it is about may turn out to be a mistake at once.
    const mistake = parent && chance.happens(0.3) ? this.make(parent) : undefined;
    const record = this.make(name, !!mistake);
    if (parent && mistake) {
      void this.save(parent, mistake.id);
      this.later(chance.upTo(600), () => this.remove(parent, mistake));
    }
    const draft = [name, record.id] as const;
    this.page.writings.hold(name, record.id);
    this.drafts.add(draft);
    witness.holds(name, record.id);
    this.write(name, record);
    office.clock.after(chance.upTo(20_000), () => this.press(draft));
  }

  private press(draft: readonly [Name, string]): void {
    if (this.page.isClosed || !this.drafts.delete(draft)) return;
    const [name, id] = draft;
    this.say(`presses the button of ${name}/${id}`);
    this.story.witness.letsGo(name, id);
    void this.page.writings.finish(name, id);
  }

  /** Moves an advertiser on, or does what has that follow, or names who speaks for them, with their number. */
  private advance(deed: "move" | "follow" | "choose"): void {
    const { chance, number } = this.story;
    const { page } = this;
    const id = chance.pick(page.records.crm ?? [])?.id;
    if (!id) return;
    const [stage, who, hasNumber] = [chance.pick(["nego", "live"]), `p${number()}`, chance.happens(0.5)];
    const edits: Record<typeof deed, (brand: Fields) => void> = {
      move: (brand) => void Object.assign(brand, { stage }),
      follow(brand) {
        if (brand.stage === "new") brand.stage = "contacted";
      },
      choose(brand) {
        if (brand.bizCeo !== who) Object.assign(brand, { bizCeo: who, bizNum: hasNumber ? who : "" });
      },
    };
    this.say(`${deed}s crm/${id}: ${deed === "move" ? stage : deed === "choose" ? who : "contacted"}`);
    page.sync.edit("crm", id, edits[deed] as never, { concludes: deed !== "move" });
    void this.save("crm", id);
  }

  /** Many new records at once, in front of a small change. */
  private import(name: Name): void {
    const { page, story } = this;
    if (name !== "crm") return;
    this.say("imports 60 advertisers");
    const ids = Array.from({ length: 60 }, () => `i${story.number()}`);
    for (const id of ids) {
      page.records.crm?.push({ id, memo: id, contact: "" });
      story.witness.wrote({ page, key: `crm/${id}.memo`, over: "", text: id });
    }
    void page.sync.save(name, ids);
  }

  private askToRemove(name: Name, record: Fields | undefined): void {
    if (!record) return;
    const { page } = this;
    const shown = structuredClone(record);
    const { length } = page.cards;
    this.later(this.story.chance.upTo(5_000), () => {
      // Whoever is told meanwhile that it has changed knows what stands there.
      if (!page.isClosed) this.remove(name, shown, page.cards.length > length ? undefined : shown);
    });
  }

  private remove(name: Name, { id }: Fields, shown?: Fields): void {
    const { witness, removed, chance, office } = this.story;
    const { page } = this;
    const record = page.find(name, id);
    if (!record) return;
    this.say(`removes ${name}/${id}`);
    const thrown = { name, record: structuredClone(record), page };
    witness.removed(page, name, shown ?? thrown.record);
    removed.push(thrown);
    page.sync.remove(name, [id]);
    void page.writings.sendThese(name, [id]).then((outcome) => {
      this.say(`is told "${outcome}" for removing ${name}/${id}`);
      if (outcome === "taken") witness.saidRemoved(name, id);
    });
    if (chance.happens(0.4)) office.clock.after(chance.upTo(3_000), () => this.restore(thrown));
  }

  /** The trash knows the record as it was here, with what the server had not had by then. */
  private restore(thrown: Thrown | undefined): void {
    if (!thrown || this.page.isClosed) return;
    const { witness, chance, office } = this.story;
    const { page } = this;
    const { name, record } = thrown;
    const { id } = record;
    const last = this.story.removed.findLast((one) => one.name === name && one.record.id === id);
    if (page.find(name, id) || last !== thrown) return;
    this.say(`restores ${name}/${id}`);
    witness.restored(name, id);
    // Some cannot make up their mind.
    if (chance.happens(0.3))
      office.clock.after(chance.upTo(2_000), () => {
        const now = page.isClosed ? undefined : page.find(name, id);
        if (now) this.remove(name, now);
      });
    page.sync.restore(name, id).then(
      (how) => {
        this.say(`sees ${name}/${id} ${how}`);
        if (!page.find(name, id)) return;
        witness.saidRestored(page, name, id);
        if (how !== "restored" || thrown.page !== page) return;
        page.sync.edit(name, id, (now) => {
          witness.swaps(structuredClone(now));
          Object.assign(now, structuredClone(record));
        });
        void this.save(name, id);
      },
      () => this.say(`could not restore ${name}/${id}`),
    );
  }

  /** A screen that forgets a record instead of removing it. */
  private drop(name: Name, record: Fields): void {
    if (this.page.writings.waits(name, record.id)) return;
    this.write(name, record);
    this.say(`has a screen that drops ${name}/${record.id} from its list`);
    const saved = this.save(name, record.id);
    const list = this.page.records[name];
    list?.splice(list.indexOf(record), 1);
    void saved;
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
        void this.save(name, record.id);
      }
    }
  }

  /** Goes home: mistakes are mended, and no document waits any more. */
  finish(): void {
    this.mend();
    for (const draft of [...this.drafts]) this.press(draft);
  }

  /** Adds an item to a list, ticks one, or strikes one out. */
  private list(name: Name, record: Fields): void {
    const { chance, witness, office } = this.story;
    const list = LISTS[name];
    if (!list) return;
    const { field, item } = list;
    const key = `${name}/${record.id}`;
    const items = (record[field] ?? []) as object[];
    const one = chance.pick(items);
    if (!one || chance.happens(0.5)) {
      const text = `w${this.story.number()}.`;
      this.say(`adds ${text} to ${key}`);
      witness.listed(this.page, key, text);
      const at = new Date(office.clock.now()).toISOString();
      record[field] = [...items, item(text, this.page.person, at)];
    } else if (name === "tasks" && chance.happens(0.7)) {
      this.say(`ticks ${textOf(one)} at ${key}`);
      witness.ticked(this.page, textOf(one));
      Object.assign(one, { done: true });
    } else {
      this.say(`strikes ${textOf(one)} out at ${key}`);
      witness.struck(this.page, textOf(one));
      record[field] = items.filter((other) => other !== one);
    }
    void this.save(name, record.id);
  }

  /** Keeps a task to oneself, or shows it again. */
  private hide(task: Fields | undefined): void {
    if (task?.owner !== this.page.person) return;
    task.private = !task.private;
    task.owners = [this.page.person];
    this.say(`makes tasks/${task.id} ${task.private ? "private" : "public"}`);
    void this.save("tasks", task.id);
  }
}

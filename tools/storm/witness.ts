import { same } from "../../apps/desktop/backend/merge";
import { entityByName } from "../../contracts/registry";
import type { Commit, Fields, Office, Page } from "../../tests/office";
import { LISTS, textOf } from "./kinds";

/** A text that one person wrote into one field, unlike any other text. */
interface Writing {
  text: string;
  page: Page;
  key: string;
  /** What stood there when it was written. */
  over: unknown;
  onServer?: boolean;
  /** The person took it back at once. */
  isUndone?: boolean;
  /** The person closed the page, knowing that it was not saved. */
  isGivenUp?: boolean;
}

/** An item of a list within a record, unlike any other. */
interface Item {
  text: string;
  page: Page;
  /** The record that it belongs to. */
  key: string;
  onServer?: boolean;
  struckBy?: Page;
  tickedBy?: Page;
}

/** Kinds that are not kept once they are deleted: nobody can tell a late create from a first one. */
const isForgotten = (name: string): boolean => entityByName.get(name)?.softDelete === false;
const isVersioned = (name: string): boolean => entityByName.get(name)?.versioned === true;
/** On a slow line it takes so long to look at a record and write to it. */
const LOOK_MS = 5_100;
/** Nothing and an empty text are one to some fields, and what the server keeps back may stand on the page. */
const agree = (there: unknown, here: unknown): boolean =>
  there === undefined || same(there, here) || (there === null && here === "");
const recordOf = (key: string): string => key.slice(0, key.indexOf("."));

/**
 * Sees what people do and what the server takes, and objects when work is lost, reverted, deleted or brought back
 * without anybody having wanted it.
 */
export class Witness {
  readonly objections: string[] = [];
  private readonly writings = new Map<string, Writing>();
  private readonly items = new Map<string, Item>();
  /** What the server has in each field that people write in. */
  private readonly fields = new Map<string, unknown>();
  private readonly changedAt = new Map<string, number>();
  /** The seat of each page there ever was. The trash and the memory of a person outlive a page. */
  private readonly seats = new Map<Page, string>();
  private readonly left = new Set<Page>();
  /** Who has put which text into which field on the server. */
  private readonly committed = new Map<string, Set<Page>>();
  /** Deletes that the server has not had yet, and all there ever were, each with the seat it came from. */
  private readonly removals = new Set<string>();
  private readonly removedBy = new Set<string>();
  private readonly restores = new Set<string>();
  /** Records as they were when somebody threw them away. */
  private readonly seenLast = new Map<string, Fields>();
  private readonly held = new Set<string>();
  private readonly stages = new Map<string, unknown>();
  private readonly swapped: string[] = [];
  private readonly alive = new Set<string>();
  private readonly dead = new Set<string>();
  /** Deletes that the person was told are done, and restores. */
  private readonly settled = new Set<string>();
  private readonly back = new Set<string>();
  /** Deletes that a page had sent when it was closed: they may still arrive. */
  private readonly adrift = new Set<string>();

  constructor(
    private readonly office: Office,
    private readonly watched: Readonly<Record<string, readonly string[]>>,
    private readonly tell: (line: string) => void,
  ) {
    office.onCommit = (commit) => this.sawCommit(commit);
  }

  private object(text: string): void {
    this.tell(`!! ${text}`);
    this.objections.push(text);
  }

  private seat(page: Page): string {
    return this.seats.get(page) ?? "?";
  }

  begin(name: string, record: Fields): void {
    this.alive.add(`${name}/${record.id}`);
    for (const field of this.watched[name] ?? [])
      this.fields.set(`${name}/${record.id}.${field}`, record[field]);
  }

  /** Whether a text was written on this page. */
  isBy(page: Page, text: unknown): boolean {
    return this.writings.get(String(text))?.page === page;
  }

  sees(page: Page, seat: string): void {
    this.seats.set(page, seat);
  }

  wrote(writing: Writing): void {
    this.writings.set(writing.text, writing);
  }

  /** Further letters took the place of these. */
  wentOn(text: string): void {
    const writing = this.writings.get(text);
    if (writing) writing.isGivenUp = true;
  }

  /** A trash keeps what stood in a record before its own copy took the place. */
  swaps(record: Fields): void {
    this.swapped.push(JSON.stringify(record));
  }

  /** Somebody took back what they had just written. */
  undid(text: string): void {
    const writing = this.writings.get(text);
    if (writing) writing.isUndone = true;
  }

  listed(page: Page, key: string, text: string): void {
    this.items.set(text, { text, page, key });
  }

  /** A new document waits for its button. */
  holds(name: string, id: string): void {
    this.held.add(`${name}/${id}`);
  }

  letsGo(name: string, id: string): void {
    this.held.delete(`${name}/${id}`);
  }

  ticked(page: Page, text: string): void {
    const item = this.items.get(text);
    if (item) item.tickedBy = page;
  }

  struck(page: Page, text: string): void {
    const item = this.items.get(text);
    if (item) item.struckBy = page;
  }

  removed(page: Page, name: string, record: Fields): void {
    const { id } = record;
    this.back.delete(`${name}/${id}`);
    this.letsGo(name, id);
    this.seenLast.set(`${this.seat(page)} ${name}/${id}`, record);
    this.removals.add(`${this.seat(page)} ${name}/${id}`);
    this.removedBy.add(`${this.seat(page)} ${name}/${id}`);
  }

  saidRemoved(name: string, id: string): void {
    if (!this.isPrivate(`${name}/${id}`)) this.settled.add(`${name}/${id}`);
  }

  /** A task that a colleague keeps to themselves is gone for everybody else. */
  private isPrivate(key: string): boolean {
    const [name = "", id = ""] = key.split("/");
    return !!this.office.record(name, id)?.private;
  }

  saidRestored(page: Page, name: string, id: string): void {
    const key = `${name}/${id}`;
    const others = [...this.seats.values()].filter((seat) => seat !== this.seat(page));
    // What a colleague deletes as well is gone all the same.
    const isGone = this.adrift.has(key) || others.some((seat) => this.removedBy.has(`${seat} ${key}`));
    if (!isGone) this.back.add(key);
  }

  restored(name: string, id: string): void {
    this.restores.add(`${name}/${id}`);
  }

  /** A page is closed. Only what it said is unsent may go with it. */
  leaves(page: Page, isBusy: boolean): void {
    this.left.add(page);
    for (const writing of this.writings.values()) {
      if (writing.page !== page || writing.onServer) continue;
      if (!isBusy && !this.isSettled(writing))
        this.object(`${writing.key} = "${writing.text}" is lost with a page that had nothing to send`);
      writing.isGivenUp = true;
    }
    if (!isBusy) return;
    const seat = `${this.seat(page)} `;
    for (const removal of this.removals)
      if (removal.startsWith(seat)) this.adrift.add(removal.slice(seat.length));
    for (const writing of this.writings.values())
      if (writing.page === page && writing.isUndone) writing.isGivenUp = true;
    for (const item of this.items.values()) {
      const isTheirs = item.page === page && !item.onServer;
      if (isTheirs || item.struckBy === page || item.tickedBy === page) this.items.delete(item.text);
    }
  }

  private sawCommit({ page, method, name, id }: Commit): void {
    const key = `${name}/${id}`;
    if (this.held.has(key)) this.object(`${key} left before anybody pressed its button`);
    if (method === "DELETE") {
      this.sawDelete(page, name, key);
      // Without a version nobody can tell whether a delete that hangs has been undone by a colleague since.
      if (!this.removals.delete(`${this.seat(page)} ${key}`) && isVersioned(name))
        this.object(`${key} was deleted though nobody deleted it`);
      this.alive.delete(key);
      this.dead.add(key);
      // What is not kept is made anew by a create that had got no answer.
      if (isForgotten(name))
        for (const field of this.watched[name] ?? []) this.fields.delete(`${key}.${field}`);
      return;
    }
    const record = this.office.record(name, id);
    if (!record) return;
    if (this.dead.delete(key) && !this.restores.has(key) && !isForgotten(name))
      this.object(`${key} is back though nobody restored it`);
    this.alive.add(key);
    for (const field of this.watched[name] ?? []) this.sawField(page, name, `${key}.${field}`, record[field]);
    this.sawList(name, key, record);
    if (name === "crm") this.sawAdvance(key, record);
  }

  /** What follows from a record has to fit it. */
  private sawAdvance(key: string, { stage, bizCeo, bizNum }: Fields): void {
    const before = this.stages.get(key) ?? "new";
    this.stages.set(key, stage);
    // A record out of the trash is what it was, field by field.
    if (this.restores.has(key)) return;
    if (stage === "contacted" && before !== "new" && before !== stage)
      this.object(`${key} went from ${before} back to ${stage}`);
    if (bizNum && bizNum !== bizCeo) this.object(`${key}: ${bizCeo} got the number of ${bizNum}`);
  }

  /** Whoever deletes has seen what they delete. */
  private sawDelete(page: Page, name: string, key: string): void {
    const seen = this.seenLast.get(`${this.seat(page)} ${key}`);
    for (const field of this.watched[name] ?? []) {
      const writing = this.writings.get(String(this.fields.get(`${key}.${field}`)));
      const isOthers = writing && this.seat(writing.page) !== this.seat(page);
      if (!isOthers || !isVersioned(name) || seen?.[field] === writing.text) continue;
      const own = this.writings.get(String(seen?.[field]));
      if (!(own && this.knew(own, writing.text)) && !this.isKept(writing.text))
        this.object(`${key} was deleted with "${writing.text}", which nobody there had seen`);
    }
  }

  private sawField(page: Page, name: string, key: string, now: unknown): void {
    const before = this.fields.get(key);
    const since = this.changedAt.get(key) ?? 0;
    if (before === now) return;
    this.changedAt.set(key, this.office.clock.now());
    this.fields.set(key, now);
    const writers = this.committed.get(`${key} ${now}`) ?? new Set();
    this.committed.set(`${key} ${now}`, writers.add(page));
    const writing = this.writings.get(String(now));
    const replaced = this.writings.get(String(before));
    if (replaced?.isUndone || writing?.isUndone) {
      if (writing) writing.onServer = true;
      return;
    }
    if (before === undefined && !writing) return;
    if (!writing) {
      if (!this.isKept(String(before)) && isVersioned(name))
        this.object(`${key} went from "${before}" back to "${now}"`);
      return;
    }
    const isAgain =
      writing.onServer &&
      this.office.clock.now() - since > LOOK_MS &&
      !this.isGoneBackTo(writing.text) &&
      !this.restores.has(recordOf(key));
    writing.onServer = true;
    // Kinds without a version know no conflict: there the last write wins unseen, but only once.
    if (!replaced || this.seat(replaced.page) === this.seat(page) || (!isVersioned(name) && !isAgain)) return;
    if (!this.knew(writing, before) && !this.isKept(String(before)))
      this.object(`${key}: "${now}" replaced "${before}", which its writer had never seen`);
  }

  private listOf(name: string, record: Fields | undefined): unknown[] {
    const list = record?.[LISTS[name]?.field ?? ""];
    return Array.isArray(list) ? list : [];
  }

  private sawList(name: string, key: string, record: Fields): void {
    const there = new Set(this.listOf(name, record).map(textOf));
    for (const item of this.items.values()) {
      if (item.key !== key) continue;
      if (there.has(item.text)) item.onServer = true;
      else if (item.onServer && !item.struckBy && !this.isKept(item.text, true))
        this.object(`${key}: "${item.text}" left its list though nobody struck it out`);
    }
  }

  /** Whether the writer had the other text before their eyes, then or in what they wrote over. */
  private knew(writing: Writing, text: unknown): boolean {
    for (let one: Writing | undefined = writing; one; one = this.writings.get(String(one.over)))
      if (one.over === text) return true;
    return false;
  }

  /** Whether somebody wrote over a text and took that back. */
  private isGoneBackTo(text: string): boolean {
    return [...this.writings.values()].some((later) => later.isUndone && later.over === text);
  }

  /** Whether somebody's trash holds the text. */
  private isKept(text: string, isItem = false): boolean {
    if (this.swapped.some((record) => record.includes(`"${text}"`))) return true;
    for (const page of this.seats.keys()) {
      const loss = page.lost.find(
        // Additions to one list are joined: none of them ever takes another's place.
        ({ why, record }) => !(isItem && why === "replaced") && JSON.stringify(record).includes(`"${text}"`),
      );
      if (!loss) continue;
      // What the server never had must still be there. A colleague's words may have made room for that.
      const kept = this.left.has(page) ? page.drawer.read() : page.trash.list();
      if (loss.why === "replaced" || JSON.stringify(kept).includes(`"${text}"`)) return true;
    }
    return false;
  }

  /** Whether a record left the page with what was changed in it. */
  private hasLost({ lost }: Page, key: string): boolean {
    return lost.some(({ name, record }) => `${name}/${record.id}` === key);
  }

  /** Whether nothing more has to be done for a text: it arrived, or the person went on from it. */
  private isSettled({ text, page, key, onServer, isUndone, isGivenUp }: Writing): boolean {
    if (onServer || isUndone || isGivenUp || this.isKept(text)) return true;
    if (this.removedBy.has(`${this.seat(page)} ${recordOf(key)}`)) return true;
    return [...this.writings.values()].some((later) => later.page === page && later.over === text);
  }

  saidSaved(text: string): void {
    const writing = this.writings.get(text);
    if (writing && !this.isSettled(writing))
      this.object(`${writing.key} = "${text}" was reported as saved, and the server never had it`);
  }

  /** Everything is calm: what is on the pages and the server has to add up. */
  async judge(names: readonly string[]): Promise<void> {
    for (const writing of this.writings.values()) this.judgeWriting(writing);
    for (const item of this.items.values()) this.judgeItem(item);
    for (const key of this.settled)
      if (this.alive.has(key) && !this.restores.has(key) && !isForgotten(key.slice(0, key.indexOf("/"))))
        this.object(`${key} was deleted and is still there`);
    for (const key of this.back)
      if (!this.alive.has(key)) this.object(`${key} was restored and is not there`);
    for (const page of this.seats.keys()) if (!this.left.has(page)) await this.judgePage(page, names);
  }

  private judgeWriting(writing: Writing): void {
    const { key, text, page, isUndone, isGivenUp } = writing;
    const record = recordOf(key);
    if (!this.isSettled(writing)) this.object(`${key} = "${text}" is lost`);
    if (!isUndone || isGivenUp || this.removedBy.has(`${this.seat(page)} ${record}`)) return;
    if (this.isGoneBackTo(text) || this.hasLost(page, record) || this.isPrivate(record)) return;
    // A restored record is as it was when it was deleted, which may be before that.
    if (this.fields.get(key) === text && this.alive.has(record) && !this.restores.has(record))
      this.object(`${key} = "${text}" was taken back and still stands`);
  }

  private judgeItem({ text, page, key, struckBy, tickedBy }: Item): void {
    if (!this.alive.has(key) || this.restores.has(key) || this.isKept(text, true)) return;
    if (this.removedBy.has(`${this.seat(page)} ${key}`)) return;
    const [name = "", id = ""] = key.split("/");
    const item = this.listOf(name, this.office.record(name, id)).find((one) => textOf(one) === text);
    if (!item && !struckBy) this.object(`${key}: "${text}" is missing in its list`);
    // Whoever has added it or ticked it, and got no answer, does so again: that wins over another's striking out.
    if (item && struckBy === page && !tickedBy && !this.hasLost(page, key) && !this.isPrivate(key))
      this.object(`${key}: "${text}" was struck out and still stands`);
    const isTheirs = tickedBy && !this.removedBy.has(`${this.seat(tickedBy)} ${key}`);
    if (item && isTheirs && !struckBy && !Reflect.get(Object(item), "done"))
      this.object(`${key}: "${text}" was ticked and is open`);
  }

  /** "A colleague wrote here too" has to be true. */
  private judgeLosses(page: Page): void {
    for (const { why, name, record, fields } of page.lost) {
      const watched = fields.filter((field) => this.watched[name]?.includes(field));
      if (why !== "replaced" || watched.length < fields.length) continue;
      const texts = fields.map((field) => `${name}/${record.id}.${field} ${(record as Fields)[field]}`);
      const isTrue = (text: string) =>
        [...(this.committed.get(text) ?? [])].some((writer) => writer !== page);
      // After a refusal the page has forgotten what it had sent before.
      const wasRefused = page.lost.some((other) => other.why === "refused" && other.record.id === record.id);
      if (!texts.some(isTrue) && !wasRefused)
        this.object(`${this.seat(page)} was told that a colleague had written ${texts}`);
    }
  }

  private async judgePage(page: Page, names: readonly string[]): Promise<void> {
    const seat = this.seat(page);
    for (const sent of page.writes()) this.object(`${seat} still sends: ${sent}`);
    if (page.sync.isBusy())
      this.object(`${seat} still has something to send: ${JSON.stringify(page.sync.unsent())}`);
    this.judgeLosses(page);
    for (const name of names) {
      const records = page.records[name] ?? [];
      const shown = new Map(records.map((record) => [record.id, record]));
      if (shown.size < records.length) this.object(`${seat} has a record of ${name} twice`);
      const truth = new Map((await this.office.shownTo(page.person, name)).map((one) => [one.id, one]));
      for (const id of new Set([...truth.keys(), ...shown.keys()])) {
        const [there, here] = [truth.get(id), shown.get(id)];
        const alike = there && here && Object.keys(there).every((key) => agree(there[key], here[key]));
        if (!alike)
          this.object(
            `${name}/${id} differs at ${seat}: ${JSON.stringify(here)} for ${JSON.stringify(there)}`,
          );
      }
    }
  }
}

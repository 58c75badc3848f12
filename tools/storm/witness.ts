import { same } from "../../apps/desktop/backend/merge";
import type { Commit, Fields, Office, Page } from "../../tests/office";

/** A text that one person wrote into one field, unlike any other text. */
interface Writing {
  text: string;
  page: Page;
  key: string;
  /** What stood there when it was written. */
  over: unknown;
  onServer: boolean;
}

const VERSIONED = new Set(["crm", "projects", "tasks", "files", "scripts"]);

/**
 * Sees what people do and what the server takes, and objects when work is lost, reverted, deleted or brought back
 * without anybody having wanted it.
 */
export class Witness {
  readonly objections: string[] = [];
  private readonly writings = new Map<string, Writing>();
  /** What the server has in each field that people write in. */
  private readonly fields = new Map<string, unknown>();
  private readonly undone = new Map<string, string>();
  private readonly removals = new Map<Page, Set<string>>();
  private readonly restores = new Set<string>();
  private readonly alive = new Set<string>();
  private readonly dead = new Set<string>();
  /** Deletes that the person was told are done. */
  private readonly settled = new Set<string>();
  private readonly died = new Set<string>();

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

  begin(name: string, record: Fields): void {
    this.alive.add(`${name}/${record.id}`);
    for (const field of this.watched[name] ?? [])
      this.fields.set(`${name}/${record.id}.${field}`, record[field]);
  }

  wrote(page: Page, name: string, id: string, field: string, over: unknown, text: string): void {
    this.writings.set(text, { text, page, key: `${name}/${id}.${field}`, over, onServer: false });
  }

  /** Somebody took back what they had just written. */
  undid(name: string, id: string, field: string, text: string): void {
    this.undone.set(text, `${name}/${id}.${field}`);
  }

  removed(page: Page, name: string, id: string): void {
    const set = this.removals.get(page) ?? new Set();
    this.removals.set(page, set.add(`${name}/${id}`));
    this.died.add(`${name}/${id} ${page.person}`);
  }

  saidRemoved(name: string, id: string): void {
    this.settled.add(`${name}/${id}`);
  }

  restored(name: string, id: string): void {
    this.restores.add(`${name}/${id}`);
  }

  private sawCommit({ page, method, name, id }: Commit): void {
    const key = `${name}/${id}`;
    if (method === "DELETE") {
      // Without a version nobody can tell whether a delete that hangs has been undone by a colleague since.
      if (!this.removals.get(page)?.delete(key) && VERSIONED.has(name))
        this.object(`${key} was deleted though nobody deleted it`);
      this.alive.delete(key);
      this.dead.add(key);
      return;
    }
    const record = this.office.record(name, id);
    if (!record) return;
    if (this.dead.delete(key) && !this.restores.has(key))
      this.object(`${key} is back though nobody restored it`);
    this.alive.add(key);
    for (const field of this.watched[name] ?? []) this.sawField(page, name, `${key}.${field}`, record[field]);
  }

  private sawField(page: Page, name: string, key: string, now: unknown): void {
    const before = this.fields.get(key);
    if (before === now) return;
    this.fields.set(key, now);
    const writing = this.writings.get(String(now));
    if (writing) writing.onServer = true;
    if (this.undone.has(String(before)) || this.undone.has(String(now))) return;
    if (before === undefined && !writing) return;
    const replaced = this.writings.get(String(before));
    if (!writing) {
      if (!this.isKept(String(before)) && VERSIONED.has(name))
        this.object(`${key} went from "${before}" back to "${now}"`);
      return;
    }
    // Kinds without a version know no conflict: there the last write wins unseen.
    if (!replaced || replaced.page === page || !VERSIONED.has(name)) return;
    if (!this.knew(writing, before) && !this.isKept(String(before)))
      this.object(`${key}: "${now}" replaced "${before}", which its writer had never seen`);
  }

  /** Whether the writer had the other text before their eyes, then or in what they wrote over. */
  private knew(writing: Writing, text: unknown): boolean {
    for (let one: Writing | undefined = writing; one; one = this.writings.get(String(one.over)))
      if (one.over === text) return true;
    return false;
  }

  private isKept(text: string): boolean {
    return this.pages.some(({ lost }) => lost.some(({ record }) => Object.values(record).includes(text)));
  }

  pages: Page[] = [];

  /** Whether nothing more has to be done for a text: it arrived, or the person went on from it. */
  private isSettled({ text, page, key, onServer }: Writing): boolean {
    if (onServer || this.undone.has(text) || this.isKept(text)) return true;
    const record = key.slice(0, key.indexOf("."));
    if (this.died.has(`${record} ${page.person}`)) return true;
    return [...this.writings.values()].some((later) => later.page === page && later.over === text);
  }

  saidSaved(text: string): void {
    const writing = this.writings.get(text);
    if (writing && !this.isSettled(writing))
      this.object(`${writing.key} = "${text}" was reported as saved, and the server never had it`);
  }

  /** Everything is calm: what is on the pages and the server has to add up. */
  async judge(names: readonly string[]): Promise<void> {
    for (const writing of this.writings.values())
      if (!this.isSettled(writing)) this.object(`${writing.key} = "${writing.text}" is lost`);
    for (const [text, key] of this.undone) {
      const record = key.slice(0, key.indexOf("."));
      // Somebody who wrote over it may have gone back to it.
      if ([...this.undone.keys()].some((later) => this.writings.get(later)?.over === text)) continue;
      // A restored record is as it was when it was deleted, which may be before that.
      if (this.fields.get(key) === text && this.alive.has(record) && !this.restores.has(record))
        this.object(`${key} = "${text}" was taken back and still stands`);
    }
    for (const key of this.settled)
      if (this.alive.has(key) && !this.restores.has(key))
        this.object(`${key} was deleted and is still there`);
    const bare = (records: readonly Fields[]) => new Map(records.map((record) => [record.id, record]));
    for (const page of this.pages) {
      if (page.sync.isBusy()) this.object(`${page.person} still has something to send`);
      for (const name of names) {
        const truth = bare(this.office.records(name));
        const shown = bare(page.records[name] ?? []);
        for (const id of new Set([...truth.keys(), ...shown.keys()]))
          if (!same(truth.get(id), shown.get(id)))
            this.object(
              `${name}/${id} differs at ${page.person}: ${JSON.stringify(shown.get(id))} for ${JSON.stringify(truth.get(id))}`,
            );
      }
    }
  }
}

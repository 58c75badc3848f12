import { execFileSync } from "node:child_process";
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** What keeps work from being lost, and how the code reads without it. */
interface Protection {
  what: string;
  file: string;
  code: string;
  without?: string;
  /** Needs so many things at once that a thousand stories may not have them. */
  rare?: true;
}

const BACKEND = "apps/desktop/backend";
const CORE = "apps/desktop/scripts/core";

export const PROTECTIONS: readonly Protection[] = [
  {
    what: "a change names the version it was made on",
    file: `${BACKEND}/records.ts`,
    code: `{ method: "PATCH", body, operation, ifMatch }`,
    without: `{ method: "PATCH", body, operation }`,
  },
  {
    what: "a delete names the version it was made on",
    file: `${BACKEND}/records.ts`,
    code: `{ method: "DELETE", operation, ifMatch }`,
    without: `{ method: "DELETE", operation }`,
  },
  {
    what: "writes without an answer are remembered",
    file: `${BACKEND}/settle.ts`,
    code: `job.hanging.push(flying);`,
    without: `job.due = 0;`,
  },
  {
    what: "writes that may still arrive are outrun",
    file: `${BACKEND}/deliver.ts`,
    code: `, ...overdue(delivery, job, record)`,
    rare: true,
  },
  {
    what: "a change that was refused may be the second of two",
    file: `${BACKEND}/deliver.ts`,
    code: `if (!ledger.conclusions.has(id)) job.hanging.push(text);`,
    rare: true,
  },
  {
    what: "a colleague's words that are replaced are kept",
    file: `${BACKEND}/deliver.ts`,
    code: `if (replaced) lost({ why: "replaced", name, ...replaced });`,
  },
  {
    what: "refused writing is kept",
    file: `${BACKEND}/settle.ts`,
    code: `if (record) lost({ why: "refused", name: ledger.name, record, fields: changedFields(known, record) });`,
  },
  {
    what: "writing in a record that a colleague deleted is kept",
    file: `${BACKEND}/settle.ts`,
    code: `lost({ why: "deleted", name: ledger.name, record, fields: changedFields(known, record) });`,
  },
  {
    what: "the same for what is written in a dialog",
    file: `${BACKEND}/edit.ts`,
    code: `on.lost({ why: "deleted", name, record, fields });`,
  },
  {
    what: "a colleague's words behind a dialog are kept",
    file: `${BACKEND}/edit.ts`,
    code: `if (present && fields.length) on.lost({ why: "replaced", name, record: before, fields });`,
  },
  {
    what: "an answer is about what its question showed",
    file: `${BACKEND}/edit.ts`,
    code: `given ?? (present && unseen.seen(name, present))`,
    without: `given`,
  },
  {
    what: "an upload's answer is, too, whatever was pressed since",
    file: `${BACKEND}/unseen.ts`,
    code: `this.news = new Map([...this.news, ...own]);`,
  },
  {
    what: "what followed from an old record is asked again",
    file: `${BACKEND}/edit.ts`,
    code: `concludes ? conclusions.conclude(record, write) : write(record)`,
    without: `write(record)`,
  },
  {
    what: "what follows from a record stays together",
    file: `${BACKEND}/ledger.ts`,
    code: `!this.conclusions.has(mine.id) && `,
    rare: true,
  },
  {
    what: "nobody deletes what came in behind the question",
    file: `${BACKEND}/ledger.ts`,
    code: `const seen = this.unseen.seenVersion(this.name, id);`,
    without: `const seen = undefined;`,
  },
  {
    what: "a delete stops at a colleague's work",
    file: `${BACKEND}/deliver.ts`,
    code: `if (isOthers(delivery, job, wire)) return comeBack(delivery, job, wire, asOf);\n      learn`,
    without: `learn`,
  },
  {
    what: "a delete during an update does, too",
    file: `${BACKEND}/deliver.ts`,
    code: `if (job.removed && isOthers(delivery, job, wire)) return comeBack(delivery, job, wire, asOf);`,
  },
  {
    what: "a colleague's words under one's own outlive the record",
    file: `${BACKEND}/deliver.ts`,
    code: `if (replaced) delivery.lost({ why: "replaced", name: ledger.name, ...replaced });`,
    rare: true,
  },
  {
    what: "a delete that was taken back after it had left is undone",
    file: `${BACKEND}/sync.ts`,
    code: `revive: ledger.shadows.has(id), `,
  },
  {
    what: "an edit survives its record's delete when both are taken back",
    file: `${BACKEND}/sync.ts`,
    code: `if ((await save(name, [id])) === "taken") return "kept";`,
    without: `return "kept";`,
    rare: true,
  },
  {
    what: "what was typed during a request goes out next",
    file: `${BACKEND}/sync.ts`,
    code: `ledger.lineUpAgain(job.id);`,
    without: `ledger.jobs.delete(job.id);`,
  },
  {
    what: "records wait for what they point at",
    file: `${BACKEND}/lanes.ts`,
    code: `if (other && !other.removed && !parent.ledger.shadows.has(id)) return { lane: parent, job: other };`,
  },
  {
    what: "they wait for new documents, too",
    file: `${BACKEND}/lanes.ts`,
    code: `if (!other && parent.ledger.isNew(id)) return { lane: parent };`,
  },
  {
    what: "a link to what never existed is cut",
    file: `${BACKEND}/lanes.ts`,
    code: `if (gone.has(value)) record[key] = null;`,
    without: `if (gone.has(value)) continue;`,
  },
  {
    what: "a new document stays when such a link is cut in it",
    file: `${BACKEND}/lanes.ts`,
    code: `.filter(ledger.isSaved)`,
  },
  {
    what: "a record that a screen drops comes back",
    file: `${BACKEND}/living-list.ts`,
    code: `if (dropped) this.put(dropped);\n    return dropped;`,
    without: `return undefined;`,
  },
  {
    what: "an old list is no news",
    file: `${BACKEND}/ledger.ts`,
    code: `const isOld = asOf < (this.shadows.get(id)?.asOf ?? this.gone.get(id) ?? 0);`,
    without: `const isOld = false;`,
    rare: true,
  },
  {
    what: "a list says nothing about what is on its way",
    file: `${BACKEND}/ledger.ts`,
    code: `const isOnItsWay = isUnderWay(this.jobs.get(id));`,
    without: `const isOnItsWay = false;`,
  },
  {
    what: "what a list no longer shows stays while it is changed here",
    file: `${BACKEND}/ledger.ts`,
    code: `if (job || shadow.asOf > asOf || (mine && !this.isClean(mine))) this.doubt(id);\n      else left.add(id);`,
    without: `left.add(id);`,
  },
  {
    what: "what changes while a list is on its way is told the next time",
    file: `${BACKEND}/sync.ts`,
    code: `arrive(lane, begun.place, begun.asOf);`,
    without: `arrive(lane, (await connected().changesBehind?.(name, ""))?.place ?? "", begun.asOf);`,
  },
  {
    what: "after a look that failed, only the whole list will do",
    file: `${BACKEND}/sync.ts`,
    code: `      lane.losePlace(tick());\n      readLater`,
    without: `      readLater`,
  },
  {
    what: "two people's changes to one record are joined",
    file: `${BACKEND}/merge.ts`,
    code: `if (same(base, mine)) return theirs;`,
  },
  {
    what: "two people's additions to one list are joined",
    file: `${BACKEND}/merge.ts`,
    code: `if (!items) {`,
    without: `if (items || !items) {`,
  },
  {
    what: "what arrived without an answer counts as sent",
    file: `${BACKEND}/ledger.ts`,
    code: `arrived(base, one, this.form.inWordsOf(one, theirs))`,
    without: `base`,
  },
  {
    what: "typing counts as unsaved",
    file: `${CORE}/records/create-writings.ts`,
    code: `: [...writings.values()].some(({ typed }) => typed)`,
    without: `: false`,
  },
  {
    what: "typing is sent after a pause",
    file: `${CORE}/records/create-writings.ts`,
    code: `after(PAUSE_MS, () => void finish(collection, id))`,
    without: `after(PAUSE_MS, () => void writings.delete(keyOf(collection, id)))`,
  },
  {
    what: "a new document waits for its button",
    file: `${CORE}/records/create-writings.ts`,
    code: `const stays = !writing.cancel && !!find(collection, id);`,
    without: `const stays = false;`,
  },
  {
    what: "writing that the server never had takes the place of old copies",
    file: `${CORE}/trash/shelf.ts`,
    code: `while (!put(left)) {`,
    without: `if (!put(left)) {\n      unstored = [];\n      return true;`,
  },
  {
    what: "writing without any room counts as unsaved",
    file: `${CORE}/trash/shelf.ts`,
    code: `unstored: (): TrashEntry[] => unstored,`,
    without: `unstored: (): TrashEntry[] => [],`,
  },
];

const root = new URL("../../", import.meta.url).pathname;

/** Whether the code still reads as it does above. */
export const isThere = ({ file, code }: Protection): boolean =>
  readFileSync(join(root, file), "utf8").split(code).length === 2;

const NEEDED = ["apps/desktop", "company-server", "contracts", "tests", "tools", "package.json"];

/** Tells stories in a copy of the code that lacks one protection, until one of them loses something. */
export function storyWithout({ file, code, without = "" }: Protection, stories: number): string | undefined {
  const place = mkdtempSync(join(tmpdir(), "storm-"));
  try {
    for (const part of NEEDED) cpSync(join(root, part), join(place, part), { recursive: true });
    symlinkSync(join(root, "node_modules"), join(place, "node_modules"));
    const whole = readFileSync(join(place, file), "utf8");
    if (whole.split(code).length !== 2) throw new Error(`${file} no longer reads: ${code}`);
    writeFileSync(
      join(place, file),
      whole.replace(code, () => without),
    );
    const args = ["--import", "tsx", join(place, "tools/storm.ts"), "--first", "--seeds", String(stories)];
    execFileSync(process.execPath, args, {
      cwd: place,
      encoding: "utf8",
      stdio: ["ignore", "pipe", "pipe"],
      maxBuffer: Number.POSITIVE_INFINITY,
    });
    return undefined;
  } catch (error) {
    const { stdout, stderr } = error as { stdout?: string; stderr?: string };
    const [loss] = (stdout ?? "").split("\n");
    // A copy that could not run has lost nothing, and shows nothing.
    if (!loss) throw stderr ? new Error(stderr) : error;
    return loss;
  } finally {
    rmSync(place, { recursive: true, force: true });
  }
}

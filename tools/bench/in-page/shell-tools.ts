import { toCSV } from "../../../apps/desktop/scripts/base/table";
import { DB } from "../../../apps/desktop/scripts/core/store";
import { exportModal, SHEETS } from "../../../apps/desktop/scripts/tools/export";
import { readImport } from "../../../apps/desktop/scripts/tools/import/dialog";
import type { ImportSpec } from "../../../apps/desktop/scripts/tools/import/spec";
import { buildCmd } from "../../../apps/desktop/scripts/tools/palette";
import { median } from "../../median";

const ROUNDS = 15;

interface Pair {
  /** Milliseconds of the tool. */
  ours: number;
  /** Milliseconds of a plain pass over the same data. */
  plain: number;
}

/** Both take turns, so a busy machine slows them alike. */
function compare(tool: () => void, pass: () => unknown): Pair {
  const timed = (work: () => unknown): number => {
    const start = performance.now();
    work();
    return performance.now() - start;
  };
  const times = Array.from({ length: ROUNDS }, () => [timed(tool), timed(pass)] as const);
  return { ours: median(times.map(([ours]) => ours)), plain: median(times.map(([, plain]) => plain)) };
}

export function fill(records: number): void {
  const [task, brand, act] = [DB.tasks[0], DB.crm[0], DB.acts[0]];
  if (!task || !brand || !act) throw new Error("The page holds no example data.");
  const many = <Of>(make: (at: number) => Of): Of[] => Array.from({ length: records }, (_, at) => make(at));
  DB.tasks = many((at) => ({ ...task, id: `t${at}`, text: `${at}번째 촬영 콘티 확인`, done: null }));
  DB.crm = many((at) => ({ ...brand, id: `b${at}`, brand: `브랜드 ${at}` }));
  DB.acts = many((at) => ({ ...act, id: `a${at}`, crm: `b${at % 1000}` }));
}

/** Every field of every record once. */
const readAll = (): unknown =>
  [DB.tasks, DB.crm, DB.acts].map((list) => list.map((record) => Object.values(record).join()));

/** Every record has to be looked at, whether nothing holds the words or thousands do. */
export const search = (words: string): Pair => compare(() => buildCmd(words), readAll);
export const exportList = (): Pair => compare(exportModal, readAll);
export const exportBrands = (): Pair => compare(() => SHEETS.crm?.build(), readAll);

/** The preview is read anew at every letter typed into the table. */
export function importPreview(lines: number): Pair {
  const header = ["이름", "인스타", "팔로워", "비고"];
  const rows = Array.from({ length: lines }, (_, at) => [
    `김새봄 ${at}`,
    `saebom${at}`,
    "12만",
    "메모가, 있어요",
  ]);
  const text = toCSV(header, rows);
  const spec: ImportSpec<"influencers"> = {
    key: "influencers",
    n: "인플루언서",
    fields: { name: ["이름"], instagram: ["인스타"], followers: ["팔로워"], note: ["비고"] },
    keyOf: ({ instagram }) => instagram ?? "",
    apply: () => {},
    make: () => DB.influencers[0] as never,
  };
  return compare(
    () => readImport(spec, text),
    () => text.split("\n").map((line) => line.split(",").map((cell) => cell.trim())),
  );
}

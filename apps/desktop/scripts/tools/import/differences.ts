import { nf } from "../../base/numbers";
import type { Change } from "../../ui/layers/ask";
import type { Columns } from "../export/sheet";

const NAMED = 100;

/** What stands beside them, as a table may have left days ago. */
export const TURNS_BACK = "파일을 내려받은 뒤 동료가 고친 값도 파일대로 돌아갑니다";

/** A record, and what an edit would make of it. */
export function triedOn<R>(before: R, edit: (record: R) => void): readonly [before: R, after: R] {
  const after = structuredClone(before);
  edit(after);
  return [before, after];
}

/**
 * What a table changes, cell by cell, each record by its first column. It takes back whatever colleagues have changed
 * since it left. So its person sees it all: more than they have corrected themselves is somebody else's.
 */
export function differences<R>(
  pairs: readonly (readonly [before: R, after: R])[],
  columns: Columns<R>,
  unit: string,
): { changes: Change[]; changesTitle: string } {
  const all = pairs.flatMap(([before, after]): Change[] => {
    const cells = Object.entries(columns).map(([name, show]) => {
      const [was, now] = [before, after].map((record) => {
        const cell = show(record) || "없음";
        return `${name} ${typeof cell === "number" ? nf(cell) : cell}`;
      });
      return { was, now };
    });
    const lines = cells.filter(({ was, now }) => was !== now);
    return lines.length ? [{ what: String(Object.values(columns)[0]?.(before) ?? ""), lines }] : [];
  });
  const more = all.length - NAMED;
  return {
    changes: [...all.slice(0, NAMED), ...(more > 0 ? [{ what: `외 ${more}${unit}` }] : [])],
    changesTitle: `값이 달라지는 ${all.length}${unit}`,
  };
}

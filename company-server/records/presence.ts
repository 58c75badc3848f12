import { kstDay } from "../../contracts";
import type { Company } from "../company";
import { changeByServer } from "./changes";

/** Some work past midnight. A working day ends at six in the morning, here as on the page. */
const NIGHT_MS = 6 * 3_600_000;

/**
 * Gives what sets those to off who went home without saying so, once a morning. Whoever has begun the new day by then
 * stays as they are, and nobody knows when the others left. As only requests ask where people are, it need not run before
 * the first one.
 */
export function nightWatch(company: Company): () => void {
  let ended = "";
  return () => {
    const day = kstDay(company.now() - NIGHT_MS);
    if (day <= ended || company.frozen) return;
    ended = day;
    for (const { record } of company.collections.of("presence").living())
      if (record.state !== "off" && String(record.day) < day)
        changeByServer(company, "presence", String(record.staffId), { state: "off" });
  };
}

import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf, workPerLetter } from "../page-work";

const PEOPLE = 4000;

/** The registry of influencers: what a letter costs in its search and its cells, and a draw beside the browser's part. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const screen = importInPage<typeof import("./in-page/many-influencers")>(
      page,
      "tools/bench/in-page/many-influencers.ts",
    );
    await screen.show(PEOPLE);
    const { drawn, bare } = await screen.redraws();
    const name = `${PEOPLE} influencers searched (${drawn.toFixed(1)} ms) against their markup alone`;
    const results: Measurement[] = [{ name, value: drawn / bare, limit: 1.5 }];
    const worked = await workOf(page);
    for (const where of ["search", "cell"] as const) {
      await screen.show(PEOPLE);
      await screen.write(where);
      const value = await workPerLetter(page, worked);
      const what = `letter typed into the ${where} of ${PEOPLE} influencers`;
      results.push({ name: what, value, limit: FRAME_MS, unit: " ms" });
    }
    return results;
  } finally {
    await close();
  }
}

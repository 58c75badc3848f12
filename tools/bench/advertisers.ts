import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf, workPerLetter } from "../page-work";

const BRANDS = 2000;

/** The list of advertisers: what a letter costs in its search and its cells, and a redraw beside the browser's part. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const screen = importInPage<typeof import("./in-page/many-advertisers")>(
      page,
      "tools/bench/in-page/many-advertisers.ts",
    );
    const results: Measurement[] = [];
    for (const shown of ["grid", "list", "table"] as const) {
      await screen.show(BRANDS, shown);
      const { drawn, bare } = await screen.redraws();
      const name = `${BRANDS} advertisers as ${shown} (${drawn.toFixed(1)} ms) against their markup alone`;
      results.push({ name, value: drawn / bare, limit: 1.5 });
    }
    const worked = await workOf(page);
    for (const where of ["search", "cell"] as const) {
      await screen.show(BRANDS, "table");
      await screen.write(where);
      const value = await workPerLetter(page, worked);
      results.push({
        name: `letter typed into the ${where} of ${BRANDS} advertisers`,
        value,
        limit: FRAME_MS,
        unit: " ms",
      });
    }
    return results;
  } finally {
    await close();
  }
}

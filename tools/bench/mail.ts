import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf, workPerLetter } from "../page-work";

const BRANDS = 2000;

/** The mail with ten letters to each advertiser: what a typed letter costs, and a redraw beside the browser's part. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const screen = importInPage<typeof import("./in-page/many-mails")>(
      page,
      "tools/bench/in-page/many-mails.ts",
    );
    await screen.show(BRANDS);
    const { drawn, bare } = await screen.redraws();
    const name = `mail of ${BRANDS} advertisers (${drawn.toFixed(1)} ms) against its markup alone`;
    const results: Measurement[] = [{ name, value: drawn / bare, limit: 1.5 }];
    const worked = await workOf(page);
    for (const where of ["search", "message"] as const) {
      await screen.show(BRANDS);
      await screen.write(where);
      const value = await workPerLetter(page, worked);
      const typed = `letter typed into the ${where} beside ${BRANDS} conversations`;
      results.push({ name: typed, value, limit: FRAME_MS, unit: " ms" });
    }
    return results;
  } finally {
    await close();
  }
}

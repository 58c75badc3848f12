import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const SIZES = { brands: 10_000, acts: 50_000, tasks: 2000, people: 40 };

/** What a redraw of home costs beside the browser's own part: parsing the same markup and laying it out. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { redrawHome } = importInPage<typeof import("./in-page/home")>(page, "tools/bench/in-page/home.ts");
    const { drawn, bare } = await redrawHome(SIZES);
    const name = `redraw of home with ${SIZES.acts} entries in the log (${drawn.toFixed(1)} ms) against its markup alone`;
    return [{ name, value: drawn / bare, limit: 1.5 }];
  } finally {
    await close();
  }
}

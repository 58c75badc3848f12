import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const RECORDS = 2000;

/** What a redraw costs beside the browser's own part: parsing the same markup and laying it out. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { redraws, redrawsWithChat } = importInPage<typeof import("./in-page/redraws")>(
      page,
      "tools/bench/in-page/redraws.ts",
    );
    const { drawn, bare } = await redraws(RECORDS);
    const name = `redraw of ${RECORDS} records (${drawn.toFixed(1)} ms) against its markup alone`;
    const { beside, alone } = await redrawsWithChat(RECORDS);
    return [
      { name, value: drawn / bare, limit: 1.25 },
      { name: "the same with the chat against without it", value: beside / alone, limit: 1.1 },
    ];
  } finally {
    await close();
  }
}

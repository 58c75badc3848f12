import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const RECORDS = 10_000;
const LINES = 5000;

/** What staff wait for at a key or a press, beside a plain pass over the same data. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const tools = importInPage<typeof import("./in-page/shell-tools")>(
      page,
      "tools/bench/in-page/shell-tools.ts",
    );
    await tools.fill(RECORDS);
    const rows = [
      [`a letter in the palette over ${RECORDS} records of a kind`, await tools.search("없는 말"), 2],
      ["one that finds thousands", await tools.search("드"), 2],
      [`opening the export list over ${RECORDS} activities`, await tools.exportList(), 1],
      [`the table of ${RECORDS} advertisers`, await tools.exportBrands(), 1],
      [`the preview of ${LINES} lines`, await tools.importPreview(LINES), 8],
    ] as const;
    return rows.map(([what, { ours, plain }, limit]) => ({
      name: `${what} (${ours.toFixed(1)} ms) against a plain pass`,
      value: ours / plain,
      limit,
    }));
  } finally {
    await close();
  }
}

/*
 * Has the page draw the same files as a grid and then as a list, and turns each pair of times into
 * a ratio.
 */
import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const FILES = 10_000;

/** What a redraw of the file box costs beside the browser's own part. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const box = importInPage<typeof import("./in-page/file-box")>(page, "tools/bench/in-page/file-box.ts");
    const results: Measurement[] = [];
    for (const shown of ["grid", "list"] as const) {
      await box.show(FILES, shown);
      const { drawn, bare } = await box.redraws();
      const name = `${FILES} files as ${shown} (${drawn.toFixed(1)} ms) against their markup alone`;
      // A ratio depends less on the machine than milliseconds do: 15 ms against 10 ms gives 1.5,
      // which still passes.
      results.push({ name, value: drawn / bare, limit: 1.5 });
    }
    return results;
  } finally {
    await close();
  }
}

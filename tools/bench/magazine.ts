import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf } from "../page-work";

const FRAMES = 120;

/** The magazine's preview, which is drawn anew with every picture of the display. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { showPreview } = importInPage<typeof import("./in-page/magazine")>(
      page,
      "tools/bench/in-page/magazine.ts",
    );
    const { slides, whole, plain } = await showPreview();
    const worked = await workOf(page);
    await page.waitForTimeout(500);
    const before = await worked();
    await page.waitForTimeout(FRAMES * FRAME_MS);
    const resting = ((await worked()) - before) / FRAMES;
    const name = `preview of ${slides} slides`;
    return [
      { name: `${name}, drawn whole`, value: whole, limit: FRAME_MS, unit: " ms" },
      {
        name: `${name}, a frame at rest against its pictures alone (${plain.toFixed(2)} ms)`,
        value: resting / plain,
        limit: 2,
      },
    ];
  } finally {
    await close();
  }
}

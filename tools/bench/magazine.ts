import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";
import { FRAME_MS, workOf } from "../page-work";

/** The magazine's preview, which is drawn anew with every picture of the display. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const screen = importInPage<typeof import("./in-page/magazine")>(page, "tools/bench/in-page/magazine.ts");
    const { slides, plain, moved } = await screen.showPreview();
    const worked = await workOf(page);
    const before = await worked();
    const frames = await screen.drawAll();
    const all = ((await worked()) - before) / frames;
    const name = `preview of ${slides} slides`;
    return [
      {
        name: `${name}, a part being moved (${moved.toFixed(1)} ms) against their pictures alone`,
        value: moved / plain,
        limit: 2,
      },
      { name: `${name}, all drawn anew`, value: all, limit: FRAME_MS, unit: " ms" },
    ];
  } finally {
    await close();
  }
}

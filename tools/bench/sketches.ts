import type { Measurement } from "../bench";
import { importInPage, openPage } from "../page";

const NOTES = 1000;
const DRAGGED = 300;

/** What a frame of moving the sketch board costs beside setting the same places alone. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const { moveBoard } = importInPage<typeof import("./in-page/sketches")>(
      page,
      "tools/bench/in-page/sketches.ts",
    );
    const { pan, zoom, lasso, drag } = await moveBoard(NOTES, DRAGGED);
    const of = (name: string, { ours, bare }: typeof pan, limit = 2): Measurement => ({
      name: `${name} with ${NOTES} notes (${ours.toFixed(2)} ms) against its places alone`,
      value: ours / bare,
      limit,
    });
    return [
      // These take less than a millisecond, which a page's clock tells roughly.
      of("panning the board", pan, 4),
      of("zooming it", zoom, 4),
      of("a lasso", lasso),
      of(`dragging ${DRAGGED}`, drag),
    ];
  } finally {
    await close();
  }
}

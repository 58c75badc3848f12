import type { Measurement } from "../bench";
import { median } from "../median";
import { importInPage, openPage } from "../page";
import { drawnAndBare, workOf } from "../page-work";
import type { Look } from "./in-page/long-lists";

const MANY = 10_000;
const LETTERS = 15;
/** A sixtieth of a second. */
const FRAME_MS = 16.7;
/** Longer than a search waits for the next letter. */
const PAUSE_MS = 400;
/** What a letter typed into the search of a long list costs, what drawing the list it finds, and what scrolling. */
export async function measure(): Promise<Measurement[]> {
  const { page, close } = await openPage();
  try {
    const list = importInPage<typeof import("./in-page/long-lists")>(
      page,
      "tools/bench/in-page/long-lists.ts",
    );
    const { draw } = importInPage<typeof import("./in-page/year")>(page, "tools/bench/in-page/year.ts");
    const worked = await workOf(page);
    /** The middle one of several letters. */
    const perLetter = async (look: Look): Promise<number> => {
      await list.show(MANY, look);
      await page.waitForTimeout(PAUSE_MS);
      const costs: number[] = [];
      for (let letter = 0; letter < LETTERS; letter++) {
        const before = await worked();
        // Every row has it, so the list stays as long as it is.
        await page.keyboard.insertText(letter % 2 ? " " : "보람");
        await page.waitForTimeout(FRAME_MS);
        costs.push((await worked()) - before);
      }
      return median(costs);
    };

    // What the application still does after its start would count as well.
    await page.waitForTimeout(1000);
    const measured: Measurement[] = [];
    for (const look of ["table", "cards"] satisfies Look[]) {
      const letter = await perLetter(look);
      const [found, bare] = await drawnAndBare(draw, worked);
      await list.show(MANY, look);
      const { step, bare: empty, most } = await list.scroll(700);
      const drawn = `${look}: the list it finds (${found.toFixed(1)} ms) against its markup alone`;
      measured.push(
        {
          name: `${look} of ${MANY} rows: letter in the search`,
          value: letter,
          limit: FRAME_MS,
          unit: " ms",
        },
        { name: drawn, value: found / bare, limit: 2.5 },
        {
          name: `${look}: a step of scrolling to the end and back`,
          value: step,
          limit: FRAME_MS,
          unit: " ms",
        },
        { name: `${look}: steps that showed a place without its row`, value: empty, limit: 0 },
        { name: `${look}: rows drawn at once`, value: most, limit: 100 },
      );
    }
    return measured;
  } finally {
    await close();
  }
}

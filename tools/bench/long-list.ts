import type { Measurement } from "../bench";
import { median } from "../median";
import { importInPage, openPage } from "../page";
import { workOf } from "../page-work";
import type { Look } from "./in-page/long-lists";

const FEW = 50;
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
    const worked = await workOf(page);
    /** The middle one of several letters, each with so much time after it. */
    const perLetter = async (rows: number, look: Look, wait: number): Promise<number> => {
      await list.show(rows, look);
      await page.waitForTimeout(PAUSE_MS);
      const costs: number[] = [];
      for (let letter = 0; letter < LETTERS; letter++) {
        const before = await worked();
        // Every row has it, so the list stays as long as it is.
        await page.keyboard.insertText(letter % 2 ? " " : "보람");
        await page.waitForTimeout(wait);
        costs.push((await worked()) - before);
      }
      return median(costs);
    };

    // What the application still does after its start would count as well.
    await page.waitForTimeout(1000);
    const measured: Measurement[] = [];
    for (const look of ["table", "cards"] satisfies Look[]) {
      const letter = await perLetter(MANY, look, FRAME_MS);
      const few = await perLetter(FEW, look, PAUSE_MS);
      const many = await perLetter(MANY, look, PAUSE_MS);
      await list.show(MANY, look);
      const { step, bare, most } = await list.scroll(700);
      const drawn = `${look}: the list it finds (${many.toFixed(0)} ms) against one of ${FEW} rows`;
      measured.push(
        {
          name: `${look} of ${MANY} rows: letter in the search`,
          value: letter,
          limit: FRAME_MS,
          unit: " ms",
        },
        { name: drawn, value: many / few, limit: 4 },
        {
          name: `${look}: a step of scrolling to the end and back`,
          value: step,
          limit: FRAME_MS,
          unit: " ms",
        },
        { name: `${look}: steps that showed a place without its row`, value: bare, limit: 0 },
        { name: `${look}: rows drawn at once`, value: most, limit: 100 },
      );
    }
    return measured;
  } finally {
    await close();
  }
}

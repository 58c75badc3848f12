import type { Measurement } from "../../bench";
import { exampleCompany, type OpenCompany } from "../../example-company";
import { importInPage, openPage, serveSources } from "../../page";
import { workOf } from "../../page-work";
import type { Screens } from "../year/sheets";

/** A processor so many times slower than this one. */
const SLOWER = 6;
/** The first press runs code that the browser does not know yet, and a busy machine slows any of them: the best one counts. */
const TRIES = 12;
const LIMIT_MS = 200;
/** Further tries would only show by how much a button is good. */
const GOOD_MS = 140;
/** A screen that has just come up is still moving. */
const ENTRANCE_MS = 1100;

interface Pressed {
  where: string;
  took: number;
}

/**
 * From press to picture, for every kind of button that stays on its screen. What counts is the work of the page's thread,
 * as the other programs of a busy machine slow nobody's laptop.
 */
export async function pressAll(company: OpenCompany): Promise<Measurement[]> {
  const { page, close } = await openPage("/", undefined, serveSources([exampleCompany(async () => company)]));
  try {
    page.on("dialog", (dialog) => void dialog.dismiss());
    // Some buttons open a page of their own, which would lie over this one.
    page.context().on("page", (other) => void other.close());
    // The window of staff prints by itself. A plain page would open another one for it, at its own cost.
    await page.evaluate('globalThis.kvosPDF = { make: async () => "" }');
    const screens: Screens = importInPage(page, "tools/bench/in-page/year.ts");
    const worked = await workOf(page);
    const timed = async (press: () => Promise<unknown>): Promise<number> => {
      const before = await worked();
      await press();
      return (await worked()) - before;
    };
    const all: Pressed[] = [];
    for (const place of await screens.places()) {
      await screens.show(place);
      await page.waitForTimeout(ENTRANCE_MS);
      for (const button of await screens.buttons()) {
        const times: number[] = [];
        while (times.length < TRIES && !times.some((time) => time <= GOOD_MS)) {
          await screens.show(place);
          await screens.rested();
          if (!(await screens.aimAt(button))) break;
          const asking = await timed(() => screens.pictureAfter(false));
          const took = (await timed(() => screens.pictureAfter(true))) - asking;
          if (!(await screens.isOn(place))) break;
          times.push(took * SLOWER);
        }
        if (times.length) all.push({ where: `${place.name} › ${button}`, took: Math.min(...times) });
      }
    }
    return all
      .toSorted((a, b) => b.took - a.took)
      .filter(({ took }, at) => !at || took > LIMIT_MS)
      .map(({ where, took }) => ({
        name: `press to picture, of ${all.length} buttons (${where})`,
        value: took,
        limit: LIMIT_MS,
        unit: " ms",
      }));
  } finally {
    await close();
  }
}

import type { Page } from "playwright-core";
import { type Opener, openSheet, type Screens } from "./sheets";

/** Milliseconds of work that typing into a field makes. */
export interface Typed {
  where: string;
  letter: number;
  /** The longest piece of what follows, such as the list that a search has found: the next letter may fall into it. */
  pause: number;
}

const LETTERS = 5;
/** Longer than a search waits for the next letter, and a field until it is saved. */
const PAUSE_MS = 450;

/** Types into every kind of field on every screen, then in every sheet that a button of it opens. */
export async function* typeEverywhere(
  page: Page,
  screens: Screens,
  sheets: readonly Opener[],
  worked: () => Promise<number>,
): AsyncGenerator<Typed> {
  async function type(): Promise<Omit<Typed, "where">> {
    const before = await worked();
    await screens.type(LETTERS);
    const letter = ((await worked()) - before) / LETTERS;
    return { letter, pause: await screens.longestWork(PAUSE_MS) };
  }
  async function* fieldsOf(name: string, open: () => Promise<unknown>): AsyncGenerator<Typed> {
    for (const field of await screens.fields()) {
      await open();
      await page.bringToFront();
      if (!(await screens.enter(field))) continue;
      const [once, again] = [await type(), await type()];
      // What comes now and then, whatever is typed, is not the field's.
      const pause = Math.min(once.pause, again.pause);
      yield { where: `${name}: ${field}`, letter: Math.min(once.letter, again.letter), pause };
    }
  }
  const places = await screens.places();
  for (const place of places) {
    const open = () => screens.show(place);
    await open();
    yield* fieldsOf(place.name, open);
  }
  for (const opener of sheets) {
    const open = () => openSheet(page, screens, opener);
    await open();
    yield* fieldsOf(`${opener.place.route} › ${opener.button}`, open);
  }
}

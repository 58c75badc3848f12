import type { Page } from "playwright-core";
import type { Measurement } from "../bench";
import { exampleCompany, openCompany } from "../example-company";
import { median } from "../median";
import { importInPage, openPage, serveSources } from "../page";
import { drawnAndBare, FRAME_MS, workOf } from "../page-work";
import { type Typed, typeEverywhere } from "./year/letters";
import { heldBy } from "./year/memory";
import { timeOpening } from "./year/opening";
import { fillYear } from "./year/records";
import { findSheets, type Opener, type Screens } from "./year/sheets";

const CHANGES = 1000;
/** Megabytes of the heap that come and go: what is known of the whole log is gathered anew every minute. */
const PLAY = 8;

/** The greatest wait of a letter that is still good. */
const LONGEST_MS = 100;

type Worked = () => Promise<number>;

/** What drawing each screen costs beside its markup alone, by turns. */
async function* drawAll(screens: Screens, worked: Worked): AsyncGenerator<Measurement> {
  const all: number[] = [];
  for (const place of await screens.places()) {
    await screens.show(place);
    const [drawn, bare] = await drawnAndBare(screens.draw, worked);
    const name = `${place.name} (${drawn.toFixed(1)} ms) against its markup alone`;
    all.push(drawn / bare);
    yield { name, value: drawn / bare, limit: 1.25 };
  }
  yield { name: `the middle one of ${all.length} screens`, value: median(all), limit: 0.8 };
}

/** The slowest field, and every other one that is too slow. */
async function typeAll(
  page: Page,
  screens: Screens,
  sheets: readonly Opener[],
  worked: Worked,
): Promise<Measurement[]> {
  const all: Typed[] = [];
  for await (const typed of typeEverywhere(page, screens, sheets, worked)) all.push(typed);
  const slowest = (what: string, value: "letter" | "pause", limit: number): Measurement[] =>
    all
      .toSorted((a, b) => b[value] - a[value])
      .filter((typed, at) => !at || typed[value] > limit)
      .map((typed) => ({ name: `${what} (${typed.where})`, value: typed[value], limit, unit: " ms" }));
  return [
    ...slowest(`letter in one of ${all.length} fields`, "letter", FRAME_MS),
    ...slowest("what follows a pause in typing", "pause", LONGEST_MS),
  ];
}

/** What so many changes of the screen leave behind. */
async function wander(page: Page, screens: Screens, stops: Parameters<Screens["wander"]>[1], how: string) {
  // What is made once and kept is there after the first rounds.
  await screens.wander(stops.length * 3, stops);
  const [first] = await screens.places();
  const held = async () => {
    // Each time with the same screen on show.
    if (first) await screens.show(first);
    return heldBy(page);
  };
  const before = await held();
  // In whole rounds: what was open last stays in the page until the next one, and one list alone has thousands of lines.
  await screens.wander(Math.ceil(CHANGES / stops.length) * stops.length, stops);
  const after = await held();
  const more = (what: "heap" | "nodes" | "listeners", limit: number, unit: string): Measurement => ({
    name: `${how}: more ${what} than before`,
    value: after[what] - before[what],
    limit,
    unit,
  });
  return [more("heap", PLAY, " MB"), more("nodes", CHANGES, ""), more("listeners", CHANGES / 10, "")];
}

/** A year of work: how soon the window can be used, each screen drawn, each letter seen, and what stays in memory. */
export async function* measure(): AsyncGenerator<Measurement> {
  const company = await openCompany(fillYear);
  const { opened, read } = await timeOpening(company);
  const name = `window usable (${(opened / 1000).toFixed(1)} s) against fetching and parsing its records alone`;
  yield { name, value: opened / read, limit: 0.5 };
  const { page, close } = await openPage("/", undefined, serveSources([exampleCompany(async () => company)]));
  try {
    const screens: Screens = importInPage(page, "tools/bench/in-page/year.ts");
    const worked = await workOf(page);
    yield* drawAll(screens, worked);
    const places = (await screens.places()).map((place) => ({ place }));
    yield* await wander(page, screens, places, `${CHANGES} changes of the screen`);
    const sheets = await findSheets(page, screens);
    yield* await wander(page, screens, sheets, `${CHANGES} sheets opened and closed`);
    yield* await typeAll(page, screens, sheets, worked);
  } finally {
    await close();
  }
}

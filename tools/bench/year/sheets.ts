import type { Page } from "playwright-core";
import type { Remote } from "../../page";
import type { Place } from "../in-page/year";

export type Screens = Remote<typeof import("../in-page/year")>;

/** Time for a sheet to open. */
const OPENING_MS = 120;

/** A button of a screen that opens a sheet. */
export interface Opener {
  place: Place;
  button: string;
}

export async function openSheet(page: Page, screens: Screens, { place, button }: Opener): Promise<void> {
  await screens.show(place);
  await screens.press(button);
  await page.waitForTimeout(OPENING_MS);
}

/** Presses every kind of button on every screen, to learn which of them open a sheet. */
export async function findSheets(page: Page, screens: Screens): Promise<Opener[]> {
  const pressed = new Set<string>();
  const found: Opener[] = [];
  for (const place of await screens.places()) {
    await screens.show(place);
    for (const button of await screens.buttons()) {
      const name = `${place.route} ${button}`;
      if (pressed.has(name)) continue;
      pressed.add(name);
      await openSheet(page, screens, { place, button });
      if (await screens.isSheetOpen()) found.push({ place, button });
    }
  }
  return found;
}

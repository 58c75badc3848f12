import {
  type Magazine,
  type MagPage,
  type MagPlan,
  MG_SERIES,
  magInit,
  mgConsume,
  mgLeft,
  mgPage,
} from "./magazine";

/** How the pages of an issue come about, and follow what is taken out. */

const MOST_CARDS = 4;
const grid = (items: number): MagPage =>
  mgPage("item", { cols: Math.max(1, Math.min(4, items)) as MagPage["cols"] });
const pagesOf = (count: number, k: MagPage["k"]): MagPage[] => Array.from({ length: count }, () => mgPage(k));

/** Grids for any number of items. Five become three and two, so that none stands alone on the last page. */
function grids(items: number): MagPage[] {
  if (items <= 0) return [];
  const now = items <= 4 ? items : items === 5 ? 3 : 4;
  return [grid(now), ...grids(items - now)];
}

/** The pages in the manner of a series. Without items they are planned for one. */
export function mgPlan({
  series,
  sub,
  orient,
  items,
}: Pick<Magazine, "series" | "sub" | "orient" | "items">): MagPage[] {
  const count = Math.max(1, items.length);
  if (series === "celeb" && sub === MG_SERIES.celeb.subs[0]) {
    const cards = Math.min(MOST_CARDS, items.length);
    return [...pagesOf(cards, "brand"), ...(count > cards ? [grid(count - cards)] : []), mgPage("still")];
  }
  if (series === "frame" && orient === "horizontal")
    return [...pagesOf(Math.max(2, Math.min(3, count)), "qa"), grid(count)];
  if (series === "pklook") {
    const single = Math.min(MOST_CARDS, count);
    return [mgPage("intro"), ...pagesOf(single, "item"), ...(count > single ? [grid(count - single)] : [])];
  }
  return [mgPage("hero"), mgPage("item"), ...grids(count - 1), mgPage("still")];
}

/** Replaces the pages, with all that was written on them, by those of the chosen series. */
export function mgTemplate(mag: Magazine = magInit()): void {
  mag.pages = mgPlan(mag);
  mag.cur = 0;
}

/** How many columns a page may have at most: as many as it has, and those for the items that are left. */
export const mgMostCols = ({ cols }: MagPage, plan: MagPlan = magInit()): number =>
  Math.min(4, cols + mgLeft(plan));

/** Makes another kind of page. False when there is no item left for its card. */
export function mgTurnInto(page: MagPage, k: MagPage["k"], plan: MagPlan = magInit()): boolean {
  page.k = k;
  if (mgLeft(plan) >= 0 || !mgConsume(page)) return true;
  if (k === "item") page.cols = 1;
  return k !== "brand";
}

/** A page for the items that are left, or one to rest at. */
export function mgAddPage(plan: MagPlan = magInit()): void {
  const left = mgLeft(plan);
  plan.pages.push(left > 0 ? mgPage("item", { cols: left > 1 ? 2 : 1 }) : mgPage("still"));
}

/** Takes an item out. Places for more items than are left go from the end of the issue. */
export function mgDropItem(id: string, mag: MagPlan = magInit()): void {
  mag.items = mag.items.filter((item) => item.id !== id);
  while (mgLeft(mag) < 0) {
    const last = mag.pages.at(-1);
    if (last && last.cols > 1) last.cols = (last.cols - 1) as MagPage["cols"];
    else mag.pages.pop();
  }
}

/** Takes a scene out. Pages that showed it show the cover's. */
export function mgDropShot(id: string, mag: Pick<Magazine, "shots" | "pages"> = magInit()): void {
  const gone = mag.shots.findIndex((shot) => shot.id === id);
  if (gone < 0) return;
  mag.shots.splice(gone, 1);
  for (const page of mag.pages)
    if (page.shot === gone) page.shot = -1;
    else if (page.shot > gone) page.shot--;
}

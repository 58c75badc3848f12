import { $, $$ } from "../../scripts/base/dom";

/** Tells whenever a part of the page comes into view or leaves it. What lies under the header is not in view. */
function watch(part: Element | null, tell: (isInView: boolean) => void): void {
  const report = (reports: IntersectionObserverEntry[]) => tell(!!reports.at(-1)?.isIntersecting);
  if (part) new IntersectionObserver(report, { rootMargin: "-69px 0px 0px" }).observe(part);
}

const hero = $("#hero");

/** The menu at the side: there between the hero and the end, except where the planner needs the width. */
export function wireRail(): void {
  const rail = $("#rail");
  const links = $$<HTMLAnchorElement>("[data-rail]", rail ?? document);
  const mark = (reports: IntersectionObserverEntry[]) => {
    const [current] = reports
      .filter(({ isIntersecting }) => isIntersecting)
      .sort((a, b) => b.intersectionRatio - a.intersectionRatio);
    if (!current) return;
    for (const link of links) link.classList.toggle("on", link.dataset.rail === current.target.id);
  };
  const reading = new IntersectionObserver(mark, {
    rootMargin: "-28% 0px -58% 0px",
    threshold: [0, 0.15, 0.4],
  });
  for (const link of links) {
    const section = $(`#${link.dataset.rail}`);
    if (section) reading.observe(section);
  }
  let [isPastHero, isAtPlanner] = [false, false];
  const sync = () => rail?.classList.toggle("in", isPastHero && !isAtPlanner);
  watch(hero, (isInView) => {
    isPastHero = !isInView;
    sync();
  });
  watch($("#planner"), (isInView) => {
    isAtPlanner = isInView;
    sync();
  });
}

/** As long as the dock takes to slide out. */
const SLIDE_MS = 340;

/** The offer at the bottom. The closing section says the same and needs no second one. */
export function wireDock(): void {
  const dock = $("#ctaDock");
  if (!dock) return;
  let [isPastHero, isAtEnd] = [false, false];
  let leaving = 0;
  const syncDock = () => {
    const isWanted = isPastHero && !isAtEnd;
    clearTimeout(leaving);
    if (isWanted) {
      dock.hidden = false;
      // A slide needs a place to begin from.
      void dock.offsetHeight;
    } else leaving = window.setTimeout(() => (dock.hidden = true), SLIDE_MS);
    dock.classList.toggle("in", isWanted);
  };
  watch(hero, (isInView) => {
    isPastHero = !isInView;
    syncDock();
  });
  watch($("#contact"), (isInView) => {
    isAtEnd = isInView;
    syncDock();
  });
}

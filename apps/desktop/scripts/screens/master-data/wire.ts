import { render } from "../../core/render";
import { S } from "../../core/store";
import { getDeck } from "../../domain/materials/deck";
import { deckLoaded } from "../../domain/materials/deck-changes";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { wireFilters } from "../../ui/lists/filter-bar";
import { wireLongLists } from "../../ui/lists/long-list";
import { deckActions, wireDeck } from "./deck-edits";
import { rateActions, wireRates } from "./rate-changes";
import type { Tab } from "./state";
import { templateActions } from "./templates";

const ACTIONS: Readonly<Record<Tab, Actions>> = {
  rates: rateActions,
  stats: deckActions("stats"),
  channels: deckActions("channels"),
  templates: templateActions,
};

function openTab(_: string, { dataset }: HTMLElement): void {
  Object.assign(S, { masterTab: dataset.k, masterQ: "" });
  render();
}

export function wireMaster(view: HTMLElement, signal: AbortSignal): void {
  const { masterTab: tab = "rates" } = S;
  wireActions(view, { ...ACTIONS[tab], tab: openTab }, signal);
  wireLongLists(view);
  const search = (words: string): void => {
    S.masterQ = words;
  };
  wireFilters(view, { "md-search": search }, render, signal);
  if (tab === "rates") wireRates(view, signal);
  if (tab === "stats" || tab === "channels") wireDeck(view, tab, signal);
  // The introduction is large and arrives after the screens.
  if (!getDeck()) void deckLoaded().then(() => getDeck() && !signal.aborted && render());
}

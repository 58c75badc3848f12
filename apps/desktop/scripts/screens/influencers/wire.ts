import { $ } from "../../base/dom";
import type { Outcome } from "../../core/records/save";
import { wireTyping } from "../../core/records/typing";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { movedNews } from "../../domain/campaigns/boards";
import type { TierKey } from "../../domain/influencers/followers";
import { importModal } from "../../tools/import";
import { wireCells } from "../../ui/fields/cells";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { wireFilters } from "../../ui/lists/filter-bar";
import { wireLongLists } from "../../ui/lists/long-list";
import { addPerson, copyLineup, deleteInfluencer, toggleEdit, turnGender } from "./changes";
import { sortNow } from "./found";
import { peopleImport } from "./import-spec";
import { markPayoutDone } from "./payouts";
import { infSheet } from "./sheet";
import { type InfluencerSortKey, STEP } from "./state";
import { fillFee, readField, writeField } from "./write";

/** Another choice of people is read from its beginning. */
function show(filter: Partial<typeof S>): void {
  Object.assign(S, filter, { infMore: STEP });
  render();
}

function sortBy(key: InfluencerSortKey): void {
  const now = sortNow();
  S.infSort = now?.key === key ? { key, dir: now.dir > 0 ? -1 : 1 } : { key, dir: 1 };
  render();
}

function more(count: number): void {
  S.infMore = count;
  render();
}
const EVERYBODY = 99_999;

const actions: Actions = {
  add: () => void addPerson(),
  copy: () => void copyLineup(),
  import: () => importModal(peopleImport),
  edit: toggleEdit,
  tier: (_, { dataset }) => show({ infTierF: dataset.k as TierKey }),
  "mail-only": () => show({ infMailOnly: !S.infMailOnly }),
  payouts: () => show({ infPayoutOnly: !S.infPayoutOnly }),
  sort: (_, { dataset }) => sortBy(dataset.k as InfluencerSortKey),
  more: () => more((S.infMore ?? STEP) + STEP),
  all() {
    more(EVERYBODY);
    toast("전부 그렸어요 — 많으면 조금 느릴 수 있어요");
  },
  open: (id) => infSheet(id),
  gender: (id) => void turnGender(id),
  done: (id) => void markPayoutDone(id, true),
  delete: (id) => void deleteInfluencer(id),
};

/** Fields from which other places of the screen are made. */
const COUNTED = ["followers", "contacted", "mailing"];

export function wirePeople(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireLongLists(view);
  const search = (words: string): void => {
    Object.assign(S, { infQ: words, infMore: STEP });
  };
  const manager = (id: string): void => {
    Object.assign(S, { infMgr: id, infMore: STEP });
  };
  wireFilters(view, { "inf-q": search, "inf-mgr": manager }, render, signal);

  const table = $("#inf-table", view);
  if (!table) return;
  wireCells(table, signal);
  const typing = {
    ...({ collection: "influencers", read: readField, write: writeField, follows: fillFee } as const),
    redraws: (field: string) => COUNTED.includes(field),
    async saved(outcome: Outcome, id: string, field: string) {
      if (field === "address" && outcome === "taken") toast(await movedNews([id]));
    },
  };
  wireTyping(table, typing, signal);
}

import type { Activity, Campaign, Contract, Proposal, Script } from "../../../../contracts";
import { dotted } from "../base/korean";
import { changeAll, type Outcome } from "../core/records/save";
import type { RecordOf } from "../core/store";
import { newAct } from "./acts";
import { isWritten, scenesOf } from "./scripts/scenes";

type Entry = Pick<Activity, "title" | "desc">;

function scriptEntry(script: Script): Entry {
  const { brand, product, raw } = script;
  const scenes = scenesOf(script).filter(isWritten).length;
  const draft = raw.trim() && ` · AI 초안 포함${scenes ? ` (씬 ${scenes}개 자동 채움)` : ""}`;
  return { title: "대본 문서 생성", desc: `${brand} ${product}`.trim() + draft };
}

/** What an advertiser's log says of a document that was begun for them. */
const ENTRIES = {
  proposals: ({ brand }: Proposal): Entry => ({
    title: "제안서 작성 시작",
    desc: `${brand} 콘텐츠 캠페인 제안서`,
  }),
  scripts: scriptEntry,
  contracts: ({ program }: Contract): Entry => ({ title: "계약서 초안 작성", desc: program }),
  campaigns: ({ round, channel, product }: Campaign): Entry => ({
    title: "캠페인 등록",
    desc: dotted(round, channel, product),
  }),
};
type Made = keyof typeof ENTRIES;

export function madeActs<C extends Made>(collection: C, record: RecordOf<C>): Activity[] {
  const entry = (ENTRIES[collection] as (made: RecordOf<C>) => Entry)(record);
  const { crm } = record;
  return crm ? [newAct("memo", { crm, ...entry })] : [];
}

/** Adds a document that was just made, and enters it into its advertiser's log. */
export const addMade = <C extends Made>(collection: C, record: RecordOf<C>): Promise<Outcome> =>
  changeAll((step) => {
    step.add(collection, record);
    step.add("acts", madeActs(collection, record));
  });

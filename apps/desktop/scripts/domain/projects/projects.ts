import { type Project, programOf } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, dayInTalk, dayOf, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { countBy } from "../../base/numbers";
import { canSee, may } from "../../core/access";
import { RECORD_NAME } from "../../core/records/record-names";
import { unread } from "../../core/records/save";
import { DB, find, type RecordOf, type Records, S } from "../../core/store";
import { currentFirst } from "../current";
import { changedOn } from "../papers";
import { amountText } from "../proposals/pricing";
import { scTitle } from "../scripts/script";

const USUAL_DAYS = 3;

/** A project of the present person, due soon. Give `crm` for an advertiser: their name follows. */
export const newProject = (fields: Partial<Project> = {}, now = today()): Project =>
  newRecord("projects", {
    brand: find("crm", fields.crm)?.brand ?? "",
    assignee: S.me,
    pm: S.me,
    due: addDays(now, USUAL_DAYS),
    ...fields,
  });

/** What keeps a project alive. Proposals are written before there is one, and outlive it. */
export const HELD_BY_PROJECT = ["tasks", "scripts", "contracts", "campaigns", "files"] as const;

/**
 * Nothing belongs to the project any more. Never true for people to whom the server does not show all that might: what
 * they cannot see may be there.
 */
export const projEmpty = (
  projectId: string,
  records: Pick<Records, (typeof HELD_BY_PROJECT)[number]> = DB,
): boolean =>
  HELD_BY_PROJECT.every((name) => may("read", name) && !unread().includes(name)) &&
  !HELD_BY_PROJECT.some((name) => records[name].some(({ proj }) => proj === projectId));

/** The papers that can be hung on a project. */
export const PROJECT_PAPERS = {
  script: "scripts",
  prop: "proposals",
  ct: "contracts",
  camp: "campaigns",
} as const;
export type PaperKind = keyof typeof PROJECT_PAPERS;
type PaperCollection = (typeof PROJECT_PAPERS)[PaperKind];
type Names = { [C in PaperCollection]: (paper: RecordOf<C>) => string };

/** What each is about. */
const CONTENTS: Names = {
  scripts: ({ product, blocks: [piece] }) => dotted(product, piece?.title, programOf(piece?.preset)?.ch),
  proposals: ({ blocks: [piece], at }) => dotted(piece?.title, at),
  contracts: ({ program, amount }) => dotted(program, amount > 0 && amountText(amount, "만")),
  campaigns: ({ round, product, channel }) => dotted(round, product, channel),
};

export interface ProjectPaper {
  kind: PaperKind;
  id: string;
  name: string;
  /** The project that it hangs on now. */
  proj: string | null;
}

function papersOf<C extends PaperCollection>(kind: PaperKind, collection: C, crmId: string): ProjectPaper[] {
  const papers = currentFirst((DB[collection] as RecordOf<C>[]).filter(({ crm }) => crm === crmId));
  const names = papers.map((paper) => CONTENTS[collection](paper) || RECORD_NAME[collection]);
  const count = countBy(names, (name) => name);
  return papers.flatMap((paper, index) => {
    if ("status" in paper && paper.status === "signed") return [];
    const day = "upload" in paper ? paper.upload : dayOf(changedOn(paper));
    const name = names[index] ?? "";
    return { kind, id: paper.id, proj: paper.proj ?? null, name: count(name) > 1 ? dotted(name, day) : name };
  });
}

/**
 * The advertiser's papers that can be hung on a project: no signed contracts, which take no change, and others only for
 * those who may open them, as their names carry the amount.
 */
export const crmDocList = (crmId: string): ProjectPaper[] => [
  ...papersOf("script", "scripts", crmId),
  ...papersOf("prop", "proposals", crmId),
  ...(canSee("contract") ? papersOf("ct", "contracts", crmId) : []),
  ...papersOf("camp", "campaigns", crmId),
];

const TITLES: Names = {
  scripts: (script) => scTitle(script),
  proposals: ({ brand }) => brand || "제목 없음",
  contracts: ({ company }) => company || "상호 미정",
  campaigns: ({ round, product }) => dotted(round, product || "제품 미정"),
};

/** A paper as a project lists it, with its day. */
export function docNameOf<C extends PaperCollection>(collection: C, paper: RecordOf<C> | undefined): string {
  if (!paper) return "(지워진 문서)";
  const title = TITLES[collection](paper);
  const day = dayOf(paper.at || changedOn(paper));
  // The title of a script ends with it already.
  return title.endsWith(day.slice(5)) ? title : dotted(title, dayInTalk(day));
}

import type { Brand, Contract, FileRecord, Project, Proposal, Script, Task } from "../../../../contracts";
import { hasName } from "../base/contact";
import { dayOf } from "../base/dates";
import { money, nf } from "../base/numbers";
import { canMoney } from "../core/access";
import type { ShareCard } from "../core/hooks";
import { osLink } from "../core/links";
import { staffOf } from "../core/people";
import { find } from "../core/store";
import { ctName, ctStatus } from "./contracts/contract";
import { changedOn } from "./papers";
import { tasksOf } from "./projects/work";
import { ppSum, totalText } from "./proposals/pricing";
import { filledWord, scFilledOf } from "./scripts/scenes";
import { scTitle } from "./scripts/script";
import { progressOf } from "./tasks/task";
import { rangeTxt, tEnd } from "./tasks/work";
import { FILE_KINDS, type FileKind, PROP_STATUS, STAGES, STATUS } from "./words";

/** What the company chat shows of a record. Made when it is sent, so that it tells how things stand then. */
type Row = readonly [label: string, value: string | null | undefined | false];

/** Lines that would say nothing are left out. */
const rowsOf = (...rows: Row[]): ShareCard["rows"] =>
  rows.flatMap(([label, value]) => (value ? [[label, value]] : []));

const nameOf = (staffId: string | null): string => staffOf(staffId).name;

const taskCard = (task: Task): ShareCard => ({
  kind: "업무",
  title: task.text,
  rows: rowsOf(
    ["담당", nameOf(task.owner)],
    ["기한", rangeTxt(task) || "미지정"],
    ["진행", `${progressOf(task)}%`],
    ["프로젝트", find("projects", task.proj)?.title],
  ),
  note: task.memo,
  due: tEnd(task) ?? "",
  link: osLink("task", task.id),
});

const brandCard = ({ id, brand, stage, owner, contact, email, budget, memo }: Brand): ShareCard => ({
  kind: "광고주",
  title: brand,
  rows: rowsOf(
    ["단계", STAGES[stage]?.[0] ?? stage],
    ["담당", nameOf(owner)],
    ["연락처", hasName(contact) && contact],
    ["이메일", email],
    ["집행", budget > 0 && canMoney() && `${money(budget)}원`],
  ),
  note: memo,
  due: "",
  link: osLink("crm", id),
});

function projectCard({ id, title, brand, assignee, due, status, note }: Project): ShareCard {
  const tasks = tasksOf(id);
  const done = tasks.filter((task) => task.done).length;
  return {
    kind: "프로젝트",
    title,
    rows: rowsOf(
      ["광고주", brand],
      ["담당", nameOf(assignee)],
      ["마감", due],
      ["상태", STATUS[status]?.[0] ?? status],
      ["업무", `${done}/${tasks.length} 완료`],
    ),
    note,
    due: due ?? "",
    link: osLink("proj", id),
  };
}

const fileCard = ({ id, name, kind, by, at, url }: FileRecord): ShareCard => ({
  kind: "자료",
  title: name,
  rows: rowsOf(["종류", FILE_KINDS[kind as FileKind]?.n ?? "자료"], ["올린이", nameOf(by)], ["날짜", at]),
  note: "",
  // An address that only this window knows opens for nobody else.
  link: url?.startsWith("https://") ? url : osLink("file", id),
});

const cardOf = <Of>(record: Of | undefined, card: (record: Of) => ShareCard): ShareCard | undefined =>
  record && card(record);

const CARDS = {
  task: (id: string) => cardOf(find("tasks", id), taskCard),
  crm: (id: string) => cardOf(find("crm", id), brandCard),
  proj: (id: string) => cardOf(find("projects", id), projectCard),
  file: (id: string) => cardOf(find("files", id), fileCard),
};

/** The card of a record; nothing once it is gone. */
export const slkCardOf = (kind: keyof typeof CARDS, id: string): ShareCard | undefined => CARDS[kind](id);

type Owner = Pick<Brand, "brand"> | undefined;

const amount = (won: number): string | false => canMoney() && `${nf(won)}원`;
/** A record from the server names a moment, one that was made in this window a day. */
const changedDay = (paper: Script | Proposal | Contract): string => dayOf(changedOn(paper));

function scriptCard(script: Script, owner: Owner): ShareCard {
  const filled = scFilledOf(script);
  return {
    kind: "대본",
    title: scTitle(script),
    rows: rowsOf(
      ["광고주", owner?.brand || script.brand],
      ["제품", script.product],
      ["씬", filled.tot ? `${filled.fil}/${filled.tot}` : `${filled.fil}`],
      ["상태", filledWord(filled)],
      ["고친 날", changedDay(script)],
    ),
    note: "",
  };
}

function proposalCard(proposal: Proposal, owner: Owner): ShareCard {
  const totals = ppSum(proposal);
  return {
    kind: "제안서",
    title: `${proposal.brand || owner?.brand || "업체 미지정"} 콘텐츠 캠페인 제안서`,
    rows: rowsOf(
      ["상태", PROP_STATUS[proposal.status]?.[0]],
      ["콘텐츠", totals.n > 0 && `${totals.n}편`],
      ["금액", canMoney() && totalText(proposal)],
      ["고친 날", changedDay(proposal)],
    ),
    note: "",
  };
}

const contractCard = (contract: Contract, owner: Owner): ShareCard => ({
  kind: "계약서",
  title: ctName(contract, contract.company || owner?.brand || ""),
  rows: rowsOf(
    ["상태", ctStatus(contract)[0]],
    ["금액", amount(contract.amount)],
    ["PDF", dayOf(contract.pdfAt ?? "")],
    ["고친 날", changedDay(contract)],
  ),
  note: "",
});

const DOC_CARDS = {
  script: (id: string, owner: Owner) => cardOf(find("scripts", id), (script) => scriptCard(script, owner)),
  prop: (id: string, owner: Owner) =>
    cardOf(find("proposals", id), (proposal) => proposalCard(proposal, owner)),
  contract: (id: string, owner: Owner) =>
    cardOf(find("contracts", id), (paper) => contractCard(paper, owner)),
};

/** The card of an advertiser's document. It has no link: documents cannot be opened from outside. */
export const docSlkCard = (kind: keyof typeof DOC_CARDS, id: string, owner?: Owner): ShareCard | undefined =>
  DOC_CARDS[kind](id, owner);

import type { Brand, FileRecord, Inquiry, Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { fmtPhone, isSamePerson } from "../../base/contact";
import { today } from "../../base/dates";
import { DB, S } from "../../core/store";
import type { IconName } from "../../ui/drawing/icons";
import { filesOf } from "../files/links";
import { TIERS } from "../words";

/** A lead that the present person found today. `fields` say what is different. */
export const newBrand = (fields: Partial<Brand> = {}): Brand =>
  newRecord("crm", { owner: S.me, hue: Math.floor(Math.random() * 360), at: today(), ...fields });

/** The way to a contract, step by step. Whoever is on hold stands beside it. */
export const STAGE_STEPS = ["new", "contacted", "nego", "live"] as const satisfies readonly Brand["stage"][];

type Standing = Pick<Brand, "stage" | "kind">;

/** A client on hold has the kind alone, whoever was moved in the table or by a won proposal the stage alone. */
export const isContracted = ({ stage, kind }: Standing): boolean => stage === "live" || kind === "client";
/** A client on hold is both on hold and contracted. */
export const isOnHold = ({ stage }: Pick<Brand, "stage">): boolean => stage === "lost";
export const isOpenLead = (brand: Standing): boolean => !isContracted(brand) && !isOnHold(brand);

/**
 * Whatever moves an advertiser to another stage does it by one of these. Written into a table, the stage says nothing
 * of who is a client.
 */
export function writeStage(brand: Brand, stage: Brand["stage"]): void {
  brand.stage = stage;
  brand.stageAuto = false;
}

/** Chosen for many at once. Whoever signs is a client from then on, and stays one. */
export function moveStage(brand: Brand, stage: Brand["stage"]): void {
  writeStage(brand, stage);
  if (stage === "live") brand.kind = "client";
}

/** Chosen for this advertiser alone: it also says whether they are a client. */
export function chooseStage(brand: Brand, stage: Brand["stage"]): void {
  writeStage(brand, stage);
  brand.kind = stage === "live" ? "client" : "lead";
}

/** Somebody has spoken with them, which only moves newcomers. */
export function afterTalk(brand: Brand): void {
  if (brand.stage === "new") writeStage(brand, "contacted");
}

/** The same for a mail, after which nobody has chosen anything. */
export function afterMail(brand: Brand): void {
  if (brand.stage === "new") brand.stage = "contacted";
}

/**
 * Their proposal has another status; `others` are those of their other ones. One that fell through puts nobody on hold
 * who has another offer, or whose contract runs: it was an earlier draft, or one offer more.
 */
export function afterProposal(
  brand: Brand,
  status: Proposal["status"],
  others: readonly Proposal["status"][],
): void {
  const stands = (other: Proposal["status"]) =>
    other === "sent" || other === "review" || (other === "won" && brand.stage === "live");
  if (status === "won") brand.stage = "live";
  if (status === "sent") afterMail(brand);
  if (status === "lost" && !others.some(stands)) brand.stage = "lost";
}

/** Where another contact person was entered: text messages would go on to the one before, under the new name. */
export const aboutNumber = (phone: string | undefined, before: string, now: string): string =>
  phone && !isSamePerson(before, now)
    ? `전화번호는 예전 그대로예요 (${fmtPhone(phone)}) — 새 담당자 번호는 표에서 고쳐 주세요`
    : "";

/** One of the three grades. Tables bring letters instead: such an advertiser is treated as a "주요 고객". */
export const gradeOf = ({ tier }: Pick<Brand, "tier">): keyof typeof TIERS =>
  Object.hasOwn(TIERS, tier) ? (tier as keyof typeof TIERS) : "key";

/** What the advertiser asked for last: an earlier inquiry speaks of an order that is long over. */
export function inquiryOf(crmId: string, inquiries: readonly Inquiry[] = DB.inquiries): Inquiry | undefined {
  let newest: Inquiry | undefined;
  for (const inquiry of inquiries)
    if (inquiry.crmId === crmId && (!newest || inquiry.at > newest.at)) newest = inquiry;
  return newest;
}

interface DocKind {
  n: string;
  color: string;
  icon: IconName;
  /** Made by the application: nobody can choose it for a file of their own. */
  made?: true;
}

/** An advertiser's papers, by the `doc` of their file. */
export const DOC_KINDS = {
  contract: { n: "계약서", color: "var(--accent-text)", icon: "signature" },
  license: { n: "사업자등록증", color: "var(--green)", icon: "badge-check" },
  bank: { n: "통장 사본", color: "var(--purple)", icon: "landmark" },
  script: { n: "대본 · 구성안", color: "var(--teal)", icon: "clapperboard" },
  brief: { n: "회사 브리프", color: "var(--orange)", icon: "notebook-pen", made: true },
  etc: { n: "기타 서류", color: "var(--ink-3)", icon: "file-text" },
} as const satisfies Record<string, DocKind>;

/** Older files may hold any word. */
export const docKindOf = ({ doc }: Pick<FileRecord, "doc">): DocKind =>
  Object.hasOwn(DOC_KINDS, doc ?? "") ? DOC_KINDS[doc as keyof typeof DOC_KINDS] : DOC_KINDS.etc;

/** The papers of an advertiser that the present person may see. */
export const docsOf = (crmId: string): FileRecord[] => filesOf({ crm: crmId }).filter(({ doc }) => !!doc);

import type { Activity, Brand, FileRecord, Inquiry, Script } from "../../../../../../contracts";
import { written } from "../../../base/contact";
import { isDay, nowISO } from "../../../base/dates";
import { 조사 } from "../../../base/korean";
import { may } from "../../../core/access";
import { RECORD_NAME } from "../../../core/records/record-names";
import type { Step } from "../../../core/records/save";
import { DB, find, type RecordOf } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { newBrand } from "../../../domain/brands/brands";
import { newRound } from "../../../domain/campaigns/round";
import { newContract } from "../../../domain/contracts/advertiser";
import {
  formText,
  hasReading,
  inquiryPapers,
  licenceText,
  otherContact,
  takeLicence,
} from "../../../domain/inquiries";
import { madeActs } from "../../../domain/made";
import { newProject } from "../../../domain/projects/projects";
import { newScript } from "../../../domain/scripts/script";
import {
  CRM_SOURCE,
  isBridgeInq,
  type LeadDoc,
  STAGES,
  sourceKeyOf,
  stageForSource,
} from "../../../domain/words";

const CONTACT = ["contact", "email", "phone"] as const;

/** What an inquiry adds to its advertiser: only where nothing is entered yet. */
export function fillBrand(brand: Brand, inquiry: Inquiry): void {
  // A dash marks that there is nobody, and is no name.
  for (const field of CONTACT) if (inquiry[field] && !written(brand[field])) brand[field] = inquiry[field];
  takeLicence(brand, inquiry);
}

/** The advertiser that an inquiry becomes. The budget of a form is no money spent yet. */
export function brandFromInquiry(inquiry: Inquiry): Brand {
  const source = sourceKeyOf(inquiry);
  const stage = stageForSource(source);
  const brand = newBrand({ brand: inquiry.brand || "(이름 없음)", stage, stageAuto: true, source });
  fillBrand(brand, inquiry);
  return brand;
}

function logOf(inquiry: Inquiry, brand: Brand, isNew: boolean): Activity[] {
  const { id: crm, stage } = brand;
  const title = isBridgeInq(inquiry) ? "브릿지 지원 접수" : "광고 문의 폼 접수";
  const acts = [newAct("memo", { crm, title, desc: formText(inquiry) })];
  if (isNew) {
    const door = CRM_SOURCE[sourceKeyOf(inquiry)]?.n ?? "알 수 없는 경로";
    const desc = `${조사(door, "로")} 들어와 자동으로 정했어요 — 다르면 단계를 눌러 바꾸세요`;
    acts.push(newAct("deal", { crm, title: `${STAGES[stage][0]} 단계로 시작`, desc }));
  }
  if (hasReading(inquiry))
    acts.push(newAct("memo", { crm, title: "사업자등록증 (확인 필요)", desc: licenceText(inquiry) }));
  // The card keeps the one it has, and the next colleague looks here for whom to answer.
  const contact = otherContact(inquiry, brand);
  if (contact) acts.push(newAct("memo", { crm, title: "문의한 담당자", desc: contact }));
  // One moment for all entries, so that the log keeps this order.
  const at = nowISO();
  return acts.map((act) => ({ ...act, at }));
}

/** A document that cannot be made holds up nothing else. */
function attempt<Made>(name: string, make: () => Made): Made | undefined {
  try {
    return make();
  } catch (error) {
    console.warn(`[문의] ${name}`, error);
    return undefined;
  }
}

/** Its project is there already: put on hold by mistake, an inquiry comes back to the advertiser it was registered for. */
export function hasOrder({ scriptId }: Inquiry, crm: string): boolean {
  const script = find("scripts", scriptId);
  return script?.crm === crm && !!find("projects", script.proj);
}

export interface FirstOrder {
  /** As people call them, in the order in which they are named. */
  made: string[];
  script?: Script;
}

/** A project for this order, with the documents asked for, all filled from this very inquiry. */
function orderFrom(
  step: Step,
  inquiry: Inquiry,
  { id: crm, brand }: Brand,
  wanted: readonly LeadDoc[],
): FirstOrder {
  // The pieces of a won proposal are projects as well, and no orders of their own.
  const number = DB.projects.filter((project) => project.crm === crm && !project.fromProp).length + 1;
  const project = newProject({
    crm,
    title: [brand || inquiry.brand || "광고주 미정", `${number}차`, inquiry.product]
      .filter(Boolean)
      .join(" "),
    due: isDay(inquiry.wantDate) ? inquiry.wantDate : "",
  });
  step.add("projects", project);
  const made: string[] = [RECORD_NAME.projects];
  const add = <C extends "scripts" | "contracts" | "campaigns">(collection: C, make: () => RecordOf<C>) => {
    const name = RECORD_NAME[collection];
    const record = attempt(name, make);
    if (!record) return undefined;
    step.add(collection, record);
    step.add("acts", madeActs(collection, record));
    made.push(name);
    return record;
  };

  const order = { crm, proj: project.id };
  const source = { inquiry };
  const script = wanted.includes("script") ? add("scripts", () => newScript(order, source)) : undefined;
  if (wanted.includes("contract")) add("contracts", () => newContract(order, source));
  if (wanted.includes("campaign"))
    add("campaigns", () => newRound({ ...order, ...(script && { script: script.id }) }, source));
  return { made, ...(script && { script }) };
}

/** A licence that was filed with the wrong advertiser goes on to the right one. */
export function moveFiled(step: Step, { files }: Inquiry, from: string, to: string): void {
  const isIts = ({ crm, path }: FileRecord): boolean =>
    crm === from && !!path && files.some((file) => file.path === path);
  const filed = DB.files.filter((file) => isIts(file) && may("update", "files", file));
  if (filed.length)
    step.conclude(
      "files",
      filed.map(({ id }) => id),
      (file) => {
        if (file.crm === from) file.crm = to;
      },
    );
}

interface Registration {
  wanted: readonly LeadDoc[];
  isNew: boolean;
  /** The advertiser for whom it was registered before, or for whom that broke off: there are papers already. */
  was: string | null;
}

/** Everything but the advertiser themselves, who are on the server already. */
export function registerFor(
  step: Step,
  inquiry: Inquiry,
  brand: Brand,
  { wanted, isNew, was }: Registration,
): FirstOrder {
  const crm = brand.id;
  step.add("acts", logOf(inquiry, brand, isNew));
  if (!was && may("create", "files")) step.add("files", inquiryPapers(inquiry, crm));
  if (was && was !== crm) moveFiled(step, inquiry, was, crm);
  const order = wanted.length ? orderFrom(step, inquiry, brand, wanted) : { made: [] };
  step.change("inquiries", inquiry.id, (one) => {
    Object.assign(one, { crmId: crm, status: "done" } satisfies Partial<Inquiry>);
    if (order.script) one.scriptId = order.script.id;
  });
  return order;
}

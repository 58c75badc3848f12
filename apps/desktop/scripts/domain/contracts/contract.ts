import { type Contract, type ContractTemplate, CT_CAST_NAMES } from "../../../../../contracts";
import { bySigns, dayOf, today } from "../../base/dates";
import { may } from "../../core/access";
import { DB, find } from "../../core/store";
import { newestOf } from "../papers";
import type { Word } from "../words";

/** Belongs to every change of a contract or a template. */
export function renewContract(paper: Contract | ContractTemplate): void {
  paper.updated = today();
}

/** A void contract is a draft again to whoever reads it. */
export const ctStatus = ({ status }: Pick<Contract, "status">): Word =>
  status === "signed" ? ["서명 완료", "ok"] : status === "confirmed" ? ["확인됨", "a"] : ["초안", ""];

/** Its paper tells what both sides have agreed on, also once it is void. */
export const ctWasSigned = ({ status }: Pick<Contract, "status">): boolean =>
  status === "signed" || status === "void";

/** Without a day of its own, a contract is of the day on which it is read; once signed, of that on which it was printed. */
export const signingDay = (contract: Contract, now: string): string => {
  const { signDate, pdfAt } = contract;
  return signDate || (ctWasSigned(contract) && pdfAt ? dayOf(pdfAt) : now);
};

export const ctOf = (crmId: string, contracts: readonly Contract[] = DB.contracts): Contract[] =>
  contracts.filter(({ crm }) => crm === crmId);

interface Made {
  at: string | null;
}

/** A day alone, on a record that the server has not answered yet, is later than all of its moments. */
const madeAt = ({ at }: Made): string => (at?.includes("T") ? at : `${at ?? ""}~`);

/** Of contracts or templates, the one that was made last. */
export const ctNewest = <One extends Made>(own: readonly One[]): One | undefined => newestOf(own, madeAt);

export const oldestFirst = <One extends Made>(list: readonly One[]): One[] =>
  list.toSorted((a, b) => bySigns(madeAt(a), madeAt(b)));

export const ctTpls = (): ContractTemplate[] => DB.ctTemplates;
export const ctTplOf = (id: string | null | undefined): ContractTemplate | undefined =>
  find("ctTemplates", id);
export const ctTplUsedBy = (id: string): Contract[] => DB.contracts.filter(({ tpl }) => tpl === id);
/** Whatever is written in the template, these say from then on, although both sides have signed something else. */
export const ctTplSigned = (id: string): Contract[] =>
  ctTplUsedBy(id).filter(({ status, body }) => status === "signed" && !body);

/** The wording that a contract has in place of the usual one: its own, or that of its template. */
export const ctBody = ({ body, tpl }: Pick<Contract, "body" | "tpl">): string =>
  body || ctTplOf(tpl)?.body || "";

/** With a performer, not with an advertiser: the name of its template tells. */
export const ctIsCast = ({ tpl }: Pick<Contract, "tpl">): boolean =>
  CT_CAST_NAMES.includes(ctTplOf(tpl)?.name ?? "");

/** By whom it is with, as lists, questions and the paper itself call it. */
export const ctName = (contract: Pick<Contract, "tpl">, who: string): string =>
  `${who} ${ctIsCast(contract) ? "출연 계약서" : "PPL 광고 계약서"}`.trim();

export const ctCanDel = (contract: Contract): boolean => may("delete", "contracts", contract);

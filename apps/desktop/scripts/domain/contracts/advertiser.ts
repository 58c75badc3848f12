import type { Contract } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { DB, S } from "../../core/store";
import { inquiryOf } from "../brands/brands";
import { firstText, type Sources } from "../papers";
import { ppSum } from "../proposals/pricing";
import { CT_FMT, CT_LEN } from "./choices";
import { nextDeal } from "./deals";
import { soldIn } from "./sold";

/**
 * A contract with an advertiser (`crm`), filled from their card, inquiry, newest proposal and rounds. What nobody knows
 * stays empty and shows as a hole.
 */
export function newContract(
  fields: Partial<Contract> = {},
  { inquiry: asked, records = DB, now = today() }: Sources = {},
): Contract {
  const { crm = null, proj } = fields;
  const brand = records.crm.find((one) => one.id === crm);
  const inquiry = asked ?? (crm ? inquiryOf(crm, records.inquiries) : undefined);
  const licence = inquiry?.bizInfo;
  const { proposal, shootDate } = nextDeal({ crm, proj }, records, now);
  const party = {
    company: [brand?.bizName, licence?.name],
    address: [brand?.bizAddr, licence?.address],
    bizNum: [brand?.bizNum, licence?.bizNum],
    ceo: [brand?.bizCeo, licence?.representative],
  };
  // What the licence adds has been confirmed by nobody, even where the rest of the advertiser's card has.
  const isRead =
    Object.values(party).some(([own, read]) => !own && read) ||
    (!brand?.bizOk && !!(licence?.name || licence?.bizNum || brand?.bizName));
  return newRecord("contracts", {
    prop: proposal?.id ?? null,
    company: firstText(...party.company, brand?.brand),
    address: firstText(...party.address),
    bizNum: firstText(...party.bizNum),
    ceo: firstText(...party.ceo),
    bizFrom: isRead ? "ocr" : "",
    program: proposal ? dotted(...soldIn(proposal).map(({ name }) => name)) : "",
    // A discount may exceed what it is taken from.
    amount: proposal ? Math.max(0, ppSum(proposal).sup) : 0,
    product: inquiry?.product ?? "",
    usp: inquiry?.usp ?? "",
    channels: inquiry?.channels.join(" / ") ?? "",
    guide: [inquiry?.caution, inquiry?.model].filter(Boolean).join("\n"),
    shootDate,
    len: CT_LEN[0],
    fmt: CT_FMT[0],
    revisions: 2,
    keepMonths: 6,
    termMonths: 6,
    by: S.me,
    at: now,
    updated: now,
    ...fields,
  });
}

import type { Inquiry } from "../../../../contracts";
import { dayOf, newerFirst } from "../base/dates";
import { DB, type Records } from "../core/store";

/** What was made for an advertiser: a round or a paper. */
interface Made {
  /** The inquiry it was made from, or the script and the project it belongs to. */
  inq?: string | null;
  script?: string | null;
  proj?: string | null;
  at?: string | null;
}

type Known = Pick<Records, "inquiries" | "scripts" | "campaigns">;
type InquiryOf = (made: Made) => Inquiry | undefined;

/** Those that count. What was put on hold may have been somebody else's. */
const newestFirst = (crmId: string, { inquiries }: Known): Inquiry[] =>
  inquiries.filter((one) => one.crmId === crmId && one.status !== "drop").sort(newerFirst);

/**
 * What was made belongs to the inquiry that it names, itself or through a script, else to the last that had come by that
 * day. What is older than all of them was begun for the first, unless a round was there by then: that work began without an
 * inquiry, and none tells about it.
 */
function among(inquiries: readonly Inquiry[], crmId: string, { scripts, campaigns }: Known): InquiryOf {
  const written = scripts.filter(({ inq }) => inquiries.some(({ id }) => id === inq));
  const behind: InquiryOf = ({ inq, script, proj, at }) => {
    const named = inq ?? written.find((one) => one.id === script || (!!proj && one.proj === proj))?.inq;
    // Contracts know the moment, all else the day.
    const hadCome = (one: Inquiry): boolean => !at || (at.includes("T") ? one.at : dayOf(one.at)) <= at;
    return inquiries.find(({ id }) => id === named) ?? inquiries.find(hadCome);
  };
  const hadWork = campaigns.some((round) => round.crm === crmId && !behind(round));
  return (made) => behind(made) ?? (hadWork ? undefined : inquiries.at(-1));
}

/** The inquiry that tells about what was made for an advertiser. */
export const inquiriesFor = (crmId: string, records: Known = DB): InquiryOf =>
  among(newestFirst(crmId, records), crmId, records);

/**
 * Tells the orders of an advertiser apart, by the inquiry that each begins with. That is one that got a script, or their
 * first, as its papers may have been begun on the card. Whoever only asks again orders nothing new.
 */
export function ordersOf(crmId: string, records: Known = DB): InquiryOf {
  const all = newestFirst(crmId, records);
  const orders = all.filter((one) => !!one.scriptId || one === all.at(-1));
  return among(orders, crmId, records);
}

import type { Inquiry } from "../../../../contracts";
import { bySigns, dayOf } from "../base/dates";
import { DB, type Records } from "../core/store";

/** What was made for an advertiser: a round or a paper. */
interface Made {
  /** The inquiry it was made from, and the project it belongs to. */
  inq?: string | null;
  proj?: string | null;
  at?: string | null;
}

/**
 * Tells the orders of an advertiser apart. Each begins with an inquiry that got a script, and the first with their first
 * inquiry, as its papers may have been begun on the card. What was made belongs to the one that it names itself or through
 * the script of its project, else to the last that had come by that day. With fewer than two, their newest inquiry tells
 * about it. Where a round was there before any inquiry, that work began without one, and none tells about it. What was put on
 * hold may have been somebody else's.
 */
export function ordersOf(
  crmId: string,
  { inquiries, scripts, campaigns }: Pick<Records, "inquiries" | "scripts" | "campaigns"> = DB,
): (made: Made) => Inquiry | undefined {
  const newestFirst = inquiries
    .filter((one) => one.crmId === crmId && one.status !== "drop")
    .sort((a, b) => bySigns(b.at, a.at));
  const orders = newestFirst.filter((one) => !!one.scriptId || one === newestFirst.at(-1));
  const beganWith = ({ inq, proj, at }: Made): Inquiry | undefined => {
    const named = inq ?? (proj && scripts.find((script) => script.proj === proj && script.inq)?.inq);
    return orders.find(({ id }) => id === named) ?? orders.find((one) => !at || dayOf(one.at) <= dayOf(at));
  };
  const hadWork = campaigns.some((round) => round.crm === crmId && !beganWith(round));
  return (made) => {
    const order = beganWith(made) ?? (hadWork ? undefined : orders.at(-1));
    return order && orders.length < 2 ? newestFirst[0] : order;
  };
}

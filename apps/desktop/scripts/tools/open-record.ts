import { may } from "../core/access";
import { DESKS } from "../core/desks";
import { type DocKind, hooks } from "../core/hooks";
import { go, openOver } from "../core/navigation";
import { findOrTell, missingText } from "../core/records/missing";
import { type Concerned, readAgain } from "../core/records/read-again";
import { isUnread } from "../core/records/sync";
import { find, S } from "../core/store";
import { toast } from "../ui/layers/toast";
import { forgetDocJustMade } from "./doc-guard";

export const openBrand = (id: string): void => void openOver("crm", () => hooks.crmSheet?.(id));
export const openProject = (id: string): void => void openOver("sched", () => hooks.projSheet?.(id));

/** The list of inquiries, and over it the one asked for. */
export function openInquiries(id?: string): void {
  const take = (): void => {
    S.crmFilt = "inq";
  };
  void openOver("crm", () => id && hooks.inqSheet?.(id), { take });
}

/**
 * What is added to an offer or a contract costs what the price list says, and a contract is held against its offer. This page
 * may know those of this morning, or have no offers yet.
 */
function lookAtPrices(id: string): void {
  const offer = find("contracts", id)?.prop;
  const concerned: Concerned = {
    ...(may("read", "rates") && { rates: "all" }),
    ...(offer && may("read", "proposals") && { proposals: [offer] }),
  };
  void readAgain(concerned).catch(() => {});
}

/** Opens a document on its screen. One just made is marked as such by `begin`, once the last one has been left. */
export function openDoc(kind: DocKind, id: string, begin = forgetDocJustMade): void {
  const { collection, route } = DESKS[kind];
  if (!find(collection, id) && !isUnread(collection)) {
    toast(missingText(collection));
    return;
  }
  const take = (): void => {
    begin();
    S[route] = id;
    if (kind === "contract") hooks.ctClear?.();
  };
  if (kind !== "script") lookAtPrices(id);
  void go(route, { take });
}

/** The list of papers, also where an offer lies open in its place. */
export function openDocList(): void {
  const take = (): void => {
    forgetDocJustMade();
    S.prop = undefined;
  };
  void go("prop", { take });
}

/** The campaigns of an advertiser, and `next` over them. Settings that were left for a document stay behind. */
export function openCampaigns(crm: string, next = () => {}): void {
  if (!findOrTell("crm", crm)) return;
  const take = (): void => {
    S.camp = crm;
    S.backTo = undefined;
  };
  void openOver("campaign", next, { take });
}

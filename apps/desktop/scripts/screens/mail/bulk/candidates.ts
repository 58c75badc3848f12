import type { Brand } from "../../../../../../contracts";
import { FirstFew } from "../../../base/first-few";
import { byName } from "../../../base/korean";
import { DB, S } from "../../../core/store";
import { isOpenLead } from "../../../domain/brands/brands";
import { sentMails } from "../../../domain/sending/sent";

const SHOWN = 12;
interface Candidate {
  brand: Brand;
  /** When they last had a mail; empty where they never did. */
  at: string;
}
const comesFirst = (a: Candidate, b: Candidate): boolean =>
  a.at === b.at ? byName(a.brand.brand, b.brand.brand) < 0 : a.at < b.at;

/** Whom one could write to next: those who never had a mail, then those who wait the longest. */
export function nextCandidates(): Brand[] {
  const chosen = new Set(S.mailTo);
  const { toBrand } = sentMails();
  const next = new FirstFew<Candidate>(SHOWN, comesFirst);
  for (const brand of DB.crm)
    if (brand.email && isOpenLead(brand) && !chosen.has(brand.id))
      next.offer({ brand, at: toBrand.get(brand.brand)?.at ?? "" });
  return next.items.map(({ brand }) => brand);
}

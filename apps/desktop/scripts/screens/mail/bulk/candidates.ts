import type { Brand } from "../../../../../../contracts";
import { byName } from "../../../base/korean";
import { DB, S } from "../../../core/store";
import { isOpenLead } from "../../../domain/brands/brands";
import { sentMails } from "../sent";

const SHOWN = 12;
/** Whom one could write to next: those who never had a mail, then those who wait the longest. */
export function nextCandidates(): Brand[] {
  const chosen = new Set(S.mailTo);
  const { toBrand } = sentMails();
  const last = ({ brand }: Brand): string => toBrand.get(brand)?.at ?? "";
  return DB.crm
    .filter((brand) => !!brand.email && isOpenLead(brand) && !chosen.has(brand.id))
    .map((brand) => ({ brand, at: last(brand) }))
    .sort((a, b) => (a.at === b.at ? byName(a.brand.brand, b.brand.brand) : a.at < b.at ? -1 : 1))
    .slice(0, SHOWN)
    .map(({ brand }) => brand);
}

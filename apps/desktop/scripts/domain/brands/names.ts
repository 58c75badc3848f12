import { withoutLegalForm } from "../../ui/lists/search-key";
import { accountIn } from "../accounts";

/** How names and accounts of advertisers are compared and stored, whoever has typed them. */
type Typed = string | null | undefined;

const squash = (text: string): string => text.replace(/[\s·・_\-–—.,'"]/g, "");

/** One key for all spellings of a name. For comparing alone: it is never shown or stored. */
export function crmBrandKey(name: Typed): string {
  const base = (name ?? "")
    .normalize("NFKC")
    .toLowerCase()
    .replace(/\([^)]*\)|\[[^\]]*\]/g, " ");
  const key = squash(withoutLegalForm(base));
  // "A Inc." would meet every other brand that is called A something.
  return key.length >= 2 ? key : squash(base);
}

/** "@" and the account, of whatever was typed: an address, a handle, a bare name. Other sites keep their address. */
export function crmIgNorm(typed: Typed): string {
  const account = accountIn(typed);
  return account && !account.includes("/") ? `@${account}` : account;
}

/** Ends a name to which somebody has written the channel: "블루펀-INSTAGRAM". */
export const CRM_IG_SUFFIX = /[-–—_/|]\s*(?:insta(?:gram)?|ig|인스타(?:그램)?)\s*$/i;

/** The name without that mark. No account follows from it: a guessed one would be somebody else's. */
export function crmSplitBrand(name: Typed): string {
  const text = (name ?? "").trim();
  return text.replace(CRM_IG_SUFFIX, "").trim() || text;
}

import { accountIn } from "../accounts";

/** How names and accounts of advertisers are compared and stored, whoever has typed them. */
type Typed = string | null | undefined;

/**
 * They say how a company is registered, not who it is. The Korean ones are written without a blank as well; the others
 * are words of their own: "Inchwood" keeps its "inc".
 */
const REGISTERED_AS = [
  /(?<=^|\s)(?:주식회사|유한회사|[주유]\))|(?:주식회사|유한회사)(?=\s|$)/g,
  /(?<=^|\s)co\.?,?\s*ltd\.?(?=\s|$)/g,
  /(?<=^|\s)(?:inc|ltd|co|corp|llc|gmbh)\.?(?=\s|$)/g,
];

const squash = (text: string): string => text.replace(/[\s·・_\-–—.,'"]/g, "");

/** One key for all spellings of a name. For comparing alone: it is never shown or stored. */
export function crmBrandKey(name: Typed): string {
  const base = (name ?? "")
    .normalize("NFKC")
    .toLowerCase()
    .replace(/\([^)]*\)|\[[^\]]*\]/g, " ");
  const key = squash(REGISTERED_AS.reduce((text, words) => text.replace(words, " "), base));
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

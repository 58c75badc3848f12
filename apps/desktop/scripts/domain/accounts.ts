import { webAddress, written } from "../base/contact";

/** What tables call the column of Instagram accounts. */
export const ACCOUNT_COLUMN = [
  "인스타",
  "인스타그램",
  "계정",
  "instagram",
  "인스타 계정",
  "인스타그램 계정",
  "인스타그램 주소",
];

const PROFILE = /^(?:https?:\/\/)?(?:[a-z]+\.)?(?:instagram\.com|instagr\.am)(?:\/(?:stories\/)?|$)/i;
/** Posts and searches, which are nobody's profile. */
const PAGE = /^(?:p|reels?|tv|explore)\/.*/is;
/** Each copy of a link has a tail of its own behind "@iru". */
const ELSEWHERE = /^(?:https?:\/\/)?(?:www\.)?((?:[\w-]+\.)+[a-z]{2,}\/(?:@[^\s/?#,]+|\w[^\s,]*))/i;

const withoutAddress = (text: string): string => text.replace(PROFILE, "").replace(PAGE, "");

/** Of several words or accounts, the first that is one of Instagram's for certain: "이루 @iru", "@iru, @iru.daily". */
const markedIn = (text: string): string | undefined =>
  text.split(/[\s,]+/).find((word) => /^@./.test(word) || (PROFILE.test(word) && withoutAddress(word)));

/**
 * The Instagram account of whatever was typed, without "@": a handle, or the address of its profile on any device.
 * A profile on another site stays an address, with the slash that no account has.
 */
export function accountIn(typed: string | null | undefined): string {
  const all = written(typed);
  const text = markedIn(all) ?? all;
  if (!PROFILE.test(text)) {
    const elsewhere = ELSEWHERE.exec(text)?.[1];
    if (elsewhere) return elsewhere;
  }
  return withoutAddress(text)
    .replace(/^(?:https?:\/\/)?@*\s*/i, "")
    .replace(/[\s/?#(,].*$/s, "");
}

/** By what accounts are compared. A mere word in the place of one, as "비공개" or "X", is nobody's. */
export function accountKey(typed: string | null | undefined): string {
  const account = accountIn(typed).toLowerCase();
  return /^[\w.-]{2,}$|\//.test(account) || markedIn(written(typed)) ? account : "";
}

/** Whether both are one account, however each was typed. */
export function isSameAccount(one: string | null | undefined, other: string | null | undefined): boolean {
  const account = accountKey(one);
  return !!account && account === accountKey(other);
}

/** What to search by: of the address of a profile its account, and anything else as it was typed. */
export const searchedAccount = (typed: string): string =>
  PROFILE.test(typed.trim()) ? accountIn(typed) : typed;

/** Where the profile of an account stands, wherever that is. */
export function profileOf(typed: string): string {
  const account = accountIn(typed);
  if (!account || account.includes("/")) return webAddress(account);
  return `https://www.instagram.com/${encodeURIComponent(account)}/`;
}

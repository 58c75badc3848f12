import { phoneIn } from "../../../../contracts/phone";
import { asSeen } from "../../../../contracts/values";

/**
 * A telephone number as screens show it, with the first zero that spreadsheets drop. Foreign numbers, and
 * notes in the place of a number, stay as they were typed.
 */
export function fmtPhone(phone: string | null | undefined): string {
  const text = (phone ?? "").trim();
  const parts = /^[\d\s()+.-]+$/.test(text) && /^(02|050\d|0\d\d)(\d{3,4})(\d{4})$/.exec(phoneIn(text));
  return parts ? parts.slice(1).join("-") : text;
}

/** An address as people write it. Whatever has no scheme is a page of the web. */
export const webAddress = (text: string): string =>
  !text || /^https?:\/\//i.test(text) ? text : `https://${text}`;

const NOTHING = /^(?:[-–—―ㅡ]+|없음|#?n\/a)$/i;

/** What somebody has written into a cell or a field. Many fill an empty one with a dash or a word. */
export function written(text: string | null | undefined): string {
  const own = asSeen(text ?? "").trim();
  return NOTHING.test(own) ? "" : own;
}

/** Whether two names may be one person's: some put their title behind theirs. */
export function isSamePerson(one: string | null | undefined, other: string | null | undefined): boolean {
  const [name = "", known = ""] = [one, other].map((text) => written(text).replace(/\s/g, "").toLowerCase());
  return name.includes(known) || known.includes(name);
}

export const hasName = (name: string | null | undefined): name is string => !!written(name);

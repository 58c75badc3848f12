import { digitsOf } from "./written-numbers";

/**
 * A mobile number as people write it: "+82 (0)10-1234-5678", "010.1234.5678", with any dashes and blanks. Spreadsheets
 * drop the zero that it begins with: "1012345678".
 */
const MOBILE =
  /(?<![\d+]|\d[\p{Pd} ).]{0,2})(?:(?:\+|00)?82[\p{Pd}\p{Zs}.)]*(?:\(?0\)?)?|0)?[\p{Pd}\p{Zs}.]?(1[016789])[\p{Pd}\p{Zs}.)]*(\d{3,4})[\p{Pd}\p{Zs}.]*(\d{4})(?!\d)/u;

const digitsIn = (mobile: RegExpExecArray): string => `0${mobile.slice(1).join("")}`;

/** Digits only, with the country code 82 turned into the leading zero. */
export const normalizePhone = (value: unknown): string => digitsOf(String(value ?? "")).replace(/^82/, "0");

/**
 * The number that somebody has written, normalised: with the zero that spreadsheets drop and without the one that many
 * write behind the country code. Beside other numbers, the mobile one counts.
 */
export function phoneIn(written: string | null | undefined): string {
  const text = written ?? "";
  const mobile = MOBILE.exec(text);
  if (mobile) return digitsIn(mobile);
  return digitsOf(text).replace(/^(?:00)?820?(?=\d{8})/, "0");
}

/** Mobile numbers alone take text messages. */
export const isSendablePhone = (value: unknown): boolean => /^01[016789]\d{7,8}$/.test(normalizePhone(value));

/** Made for mobile numbers, "010-1234-5678"; screens show the others with `fmtPhone`. */
export const formatPhone = (value: unknown): string =>
  normalizePhone(value).replace(/^(\d{3})(\d{3,4})(\d{4})$/, "$1-$2-$3");

/** The numbers of a text that take text messages, normalised, each once. */
export function mobilesIn(text: string): string[] {
  const found = new Set<string>();
  for (let rest = text; ; ) {
    const mobile = MOBILE.exec(rest);
    if (!mobile) break;
    found.add(digitsIn(mobile));
    // The next one is read by itself: behind digits it would count as part of a longer number.
    rest = rest.slice(mobile.index + mobile[0].length);
  }
  const whole = phoneIn(text);
  if (!found.size && isSendablePhone(whole)) found.add(whole);
  return [...found];
}

import { normalizePhone } from "../../../../contracts/phone";

/** For the eye alone: what is stored, copied and searched stays as it is. Foreign numbers and notes too. */
export function fmtPhone(phone: string | null | undefined): string {
  const digits = normalizePhone(phone);
  const parts =
    /^(\d{3})(\d{4})(\d{4})$/.exec(digits) ??
    /^(02)(\d{3,4})(\d{4})$/.exec(digits) ??
    /^(\d{3})(\d{3})(\d{4})$/.exec(digits);
  return parts ? parts.slice(1).join("-") : (phone ?? "").trim();
}

/** An address as people write it. Whatever has no scheme is a page of the web. */
export const webAddress = (text: string): string =>
  !text || /^https?:\/\//i.test(text) ? text : `https://${text}`;

/** Tables and older records write a dash where nobody is named. */
export const hasName = (name: string | null | undefined): name is string =>
  !!name?.trim() && name.trim() !== "—";

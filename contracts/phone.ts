/** Digits only, with the country code 82 turned into the leading zero. */
export function normalizePhone(value: unknown): string {
  const digits = String(value ?? "").replace(/\D/g, "");
  return digits.startsWith("82") ? `0${digits.slice(2)}` : digits;
}

/** Mobile numbers alone take text messages. */
export const isSendablePhone = (value: unknown): boolean => /^01[016789]\d{7,8}$/.test(normalizePhone(value));

/** "010-1234-5678", "010-123-4567"; any other length as bare digits. */
export const formatPhone = (value: unknown): string =>
  normalizePhone(value).replace(/^(\d{3})(\d{3,4})(\d{4})$/, "$1-$2-$3");

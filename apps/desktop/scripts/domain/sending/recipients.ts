import type { Brand, Mail } from "../../../../../contracts";
import { repliedOf } from "../brands/memory";

/** An advertiser, or an address that somebody typed: its brand is what they called it, or the address again. */
export type Recipient = Pick<Brand, "brand" | "email"> & Partial<Pick<Brand, "id" | "kind" | "stage">>;

/**
 * Whether somebody has answered us. Only they read amounts. What staff have marked holds over what stage and contract
 * tell.
 */
export function hasReplied(recipient: Partial<Recipient> | null | undefined): boolean {
  if (!recipient) return false;
  const { id, kind, stage } = recipient;
  return (id ? repliedOf(id) : undefined) ?? (kind === "client" || stage === "live" || stage === "nego");
}

/** People write an address in capitals or not. */
export const plain = (address: string | null | undefined): string => (address ?? "").trim().toLowerCase();

type Addressed = Pick<Recipient, "brand" | "email">;
/** Looked at for each of thousands of mails: most addresses differ in length already. */
const isSameAddress = (one: string, other = ""): boolean =>
  one.length === other.length && one.toLowerCase() === other.toLowerCase();

/** A mail belongs to an advertiser by its address, and by the name also when the address has changed since. */
export function mailIsFor(
  mail: Pick<Mail, "to" | "brand"> | null | undefined,
  recipient: Addressed | null | undefined,
): boolean {
  if (!mail || !recipient) return false;
  const { to, brand } = mail;
  return (!!to && isSameAddress(to, recipient.email)) || (!!brand && brand === recipient.brand);
}

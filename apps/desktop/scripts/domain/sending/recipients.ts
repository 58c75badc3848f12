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

type Addressed = Pick<Recipient, "brand" | "email">;
const plain = (address: string | null | undefined): string => (address ?? "").toLowerCase();

/** A mail belongs to an advertiser by its address, and by the name also when the address has changed since. */
export function mailIsFor(
  mail: Pick<Mail, "to" | "brand"> | null | undefined,
  recipient: Addressed | null | undefined,
): boolean {
  if (!mail || !recipient) return false;
  const sameAddress = !!mail.to && plain(mail.to) === plain(recipient.email);
  return sameAddress || (!!mail.brand && mail.brand === recipient.brand);
}

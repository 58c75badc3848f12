import type { Brand, Influencer } from "../../../../../contracts";
import { calledName, NO_NAME } from "../../../../../contracts/called";
import { isSendablePhone, phoneIn } from "../../../../../contracts/phone";
import { dotted } from "../../base/korean";
import { lastingEach } from "../../base/lasting-each";
import { isPM } from "../../core/access";
import { DB, S } from "../../core/store";
import { 제안거절 } from "../influencers/influencer";

/** Where those who get a text message come from: advertisers, performers, and numbers that somebody typed. */
export type Source = "crm" | "inf" | "direct";
export type Kept = Exclude<Source, "direct">;
export const KEPT_IN = { crm: "crm", inf: "influencers" } as const;

export interface Candidate {
  id: string;
  name: string;
  /** What stands beside the name. */
  sub: string;
  /** Digits only. */
  phone: string;
  /** Can be written to. */
  ok: boolean;
  /** Wants no advertising, and this is some. */
  refused?: boolean;
  /** The advertiser whose log tells of the message. */
  crmId?: string;
}
export type Target = Candidate & { kind: Source };
export type TypedNumber = Pick<Candidate, "id" | "phone" | "name" | "sub">;

declare module "../../core/store" {
  interface UiState {
    /** Chosen records, in the order chosen. */
    smsPicked?: Record<Kept, Set<string>>;
    smsDirect?: TypedNumber[];
    /** The text is advertising. */
    smsAd?: boolean;
  }
}

export function picked(): Record<Kept, Set<string>> {
  S.smsPicked ??= { crm: new Set(), inf: new Set() };
  return S.smsPicked;
}

/** A number as somebody has written it, read: thousands are at every draw, and hardly one of them has changed since. */
function numberOf({ phone: written }: { phone: string }) {
  const phone = phoneIn(written);
  return { written, phone, ok: isSendablePhone(phone) };
}

/** The server keeps performers' numbers back from everybody but PMs: what looks empty then may well be there. */
export const numbersKnown = (kind: Kept): boolean => kind === "crm" || isPM();

const nameOf = ({ brand }: Brand): string => brand || NO_NAME;
const contactOf = ({ contact }: Brand): string => contact || "담당자 미지정";

const advertisers = lastingEach(
  (one: Brand) => ({ ...numberOf(one), id: one.id, name: nameOf(one), sub: contactOf(one), crmId: one.id }),
  (made, one) => made.written === one.phone && made.name === nameOf(one) && made.sub === contactOf(one),
);

const performers = lastingEach(
  (one: Influencer, isAd: boolean) => {
    const { id, name, instagram, followers } = one;
    const { written, phone, ok } = numberOf(one);
    const refused = isAd && 제안거절(one);
    const sub = dotted(instagram, followers) || "인플루언서";
    const shown = { id, name: name || NO_NAME, sub, phone, refused, ok: !refused && ok };
    return { ...shown, written, from: { name, instagram, followers } };
  },
  ({ written, refused, from }, one, isAd) =>
    written === one.phone &&
    from.name === one.name &&
    from.instagram === one.instagram &&
    from.followers === one.followers &&
    refused === (isAd && 제안거절(one)),
);

/** Everybody of a source, whether they can be written to or not. */
export const rowsOf = (kind: Kept): readonly Candidate[] =>
  kind === "crm" ? advertisers(DB.crm) : performers(DB.influencers, !!S.smsAd);

export interface Reach {
  /** Everybody there is to choose from. */
  rows: Record<Kept, readonly Candidate[]>;
  targets: Target[];
  /** Records that are known to have no number for text messages, chosen or not. */
  noPhone: number;
}

/**
 * Who gets the message: advertisers, performers, then typed numbers, each in the order chosen. A number that stands
 * there twice gets two: each message speaks to somebody else.
 */
export function reach(): Reach {
  const rows = { crm: rowsOf("crm"), inf: rowsOf("inf") };
  let noPhone = 0;
  const chosen = (kind: Kept): Target[] => {
    const ids = picked()[kind];
    const found = new Map<string, Target>();
    for (const one of rows[kind]) {
      if (!one.ok) noPhone += Number(!one.refused && numbersKnown(kind));
      else if (ids.has(one.id)) found.set(one.id, { ...one, kind });
    }
    return [...ids].flatMap((id) => found.get(id) ?? []);
  };
  const typed = (S.smsDirect ?? []).map((one): Target => ({ ...one, ok: true, kind: "direct" }));
  const targets = [...chosen("crm"), ...chosen("inf"), ...typed];
  return { rows, targets, noPhone };
}

/** Stands in a text for whoever has no name. */
export const NAMELESS = "귀사";
/** What the server fills in for "{{brand}}". Nobody is called by a number. */
export const nameInText = ({ name }: Pick<Candidate, "name">): string => calledName(name) || NAMELESS;

/** They have their message, or are not wanted any more. */
export function unpick(gone: readonly Pick<Target, "id" | "kind">[]): void {
  const typed = new Set<string>();
  for (const { id, kind } of gone) {
    if (kind === "direct") typed.add(id);
    else picked()[kind].delete(id);
  }
  S.smsDirect = S.smsDirect?.filter(({ id }) => !typed.has(id));
}

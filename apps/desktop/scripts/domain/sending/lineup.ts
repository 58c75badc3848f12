import type { Influencer } from "../../../../../contracts";
import { dotted } from "../../base/korean";
import { DB, S } from "../../core/store";
import { shownInfluencers } from "../brands/memory";
import { infFollowerVal, infTier } from "../influencers/followers";
import { infIgText, 제안거절 } from "../influencers/influencer";
import { priceText } from "../influencers/payouts";
import { neverLeft } from "./never-left";
// Declares whom the mail being written introduces.
import "./draft";
import { hasReplied, type Recipient } from "./recipients";
import { mailsTo } from "./sent";

/** A list that is kept elsewhere may have tiers of its own. */
export type Introduced = Influencer & { tierLabel?: string };

/** Another program on the page may keep the lineup: it offers it under this name. */
function lineupFromOutside(): Introduced[] | undefined {
  const { ProcessA } = globalThis as { ProcessA?: { lineupList?(): Introduced[] | undefined } };
  try {
    return ProcessA?.lineupList && (ProcessA.lineupList() ?? []);
  } catch {
    return undefined;
  }
}

function chosen(): Introduced[] {
  const picked = new Set(S.mailInf);
  return DB.influencers.filter(({ id, mailing }) => (picked.size ? picked.has(id) : mailing));
}

/** Everybody whom the mail introduces. Who refuses proposals is in no lineup, however they got on the list. */
export const lineupSource = (): Introduced[] =>
  (lineupFromOutside() ?? chosen()).filter((person) => !!person.name && !제안거절(person));

const nameLine = (name: string): string => `· ${name} [`;

/** Whom earlier mails have introduced. After a lineup that was taken and has never left, only those whom the others name. */
function introducedTo({ id = "", brand = "", email = "" }: Partial<Recipient>): readonly string[] {
  const names = shownInfluencers(id);
  const unsent = neverLeft();
  const mails = names.length && unsent.size ? mailsTo({ brand, email }) : [];
  const namedBy = (isUnsent: boolean): string[] => {
    const own = mails.filter((one) => unsent.has(one.id) === isUnsent);
    return names.filter((name) => own.some(({ body }) => body.includes(nameLine(name))));
  };
  return namedBy(true).length ? namedBy(false) : names;
}

/** Strangers meet nobody twice: whom earlier mails have introduced stays out. */
function lineupFor(recipient: Partial<Recipient> | undefined): Introduced[] {
  const known = new Set(recipient?.id && !hasReplied(recipient) ? introducedTo(recipient) : []);
  return lineupSource().filter(({ name }) => !known.has(String(name)));
}

/** Largest first. Each number is read once: a thousand letters have a lineup of their own. */
export function byFollowers<Person extends Pick<Influencer, "followers">>(
  people: readonly Person[],
): Person[] {
  return people
    .map((person) => ({ person, size: infFollowerVal(person.followers) }))
    .sort((a, b) => b.size - a.size)
    .map(({ person }) => person);
}

/** Whom the mail to a recipient names. The others are counted. */
export function mailLineup(recipient?: Partial<Recipient>, max = 10): { shown: Introduced[]; more: number } {
  const all = byFollowers(lineupFor(recipient));
  return { shown: all.slice(0, max), more: Math.max(0, all.length - max) };
}

/** Names that a recipient knows after this mail: the page behind its link introduces everybody. */
export const lineupNamesFor = (recipient?: Partial<Recipient>): string[] =>
  lineupFor(recipient).map(({ name }) => String(name));

export const tierOf = ({ tierLabel, followers }: Introduced): string => tierLabel || infTier(followers).label;

/** Where to meet those whom a mail only counts: behind its link, where it has one. */
export const whereOthersAre = (): string =>
  S.mailLinkUrls?.lineup
    ? " — 첨부된 라인업 표를 참고해 주세요."
    : ". 회신 주시면 전체 라인업을 보내드리겠습니다.";

/**
 * The lineup as text. Only those who have answered read what somebody costs; without a recipient it is our own copy,
 * which keeps it.
 */
export function lineupBlock(
  recipient?: Partial<Recipient>,
  { max = 10, showAmounts = !recipient || hasReplied(recipient) } = {},
): string {
  const { shown, more } = mailLineup(recipient, max);
  const lines = shown.map((person) => {
    const { name, followers, gender, price, instagram } = person;
    const about = dotted(tierOf(person), followers, gender);
    return dotted(
      `${nameLine(String(name))}${about}]`,
      showAmounts && priceText(price),
      infIgText(instagram),
    );
  });
  if (more) lines.push(`· 그 외에도 제안드리는 인플루언서가 ${more}명 더 있습니다${whereOthersAre()}`);
  return lines.join("\n");
}

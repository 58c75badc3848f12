import type { Campaign, Inquiry, Proposal, Script } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { isDay, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { DB, S } from "../../core/store";
import { inquiryOf } from "../brands/brands";
import { inquiriesFor, ordersOf } from "../orders";
import { firstText, newestOf, type Sources } from "../papers";
import { scFilledOf } from "../scripts/scenes";

/** The rounds of an advertiser, oldest first. */
export const campOf = (crmId: string, rounds: readonly Campaign[] = DB.campaigns): Campaign[] =>
  rounds.filter(({ crm }) => crm === crmId);

/** The day on which the advertiser wants to see the video. One that has passed helps nobody. */
const wantDateOf = (inquiry: Pick<Inquiry, "wantDate"> | undefined, now = today()): string =>
  isDay(inquiry?.wantDate) && inquiry.wantDate >= now ? inquiry.wantDate : "";

export const campWantDate = (crmId: string): string => wantDateOf(inquiryOf(crmId));

/** The day that was wished for a round's own order, also once it has passed. */
export const roundWantDate = (round: Campaign): string =>
  wantDateOf(inquiriesFor(round.crm ?? "")(round), "");

/** The remark of a round whose day the advertiser has left open. It goes once there is one. */
export const DAY_OPEN = "업로드일 미정 — 광고주와 협의 필요";

const USUAL_CHANNEL = "벤타뷰티/포켓룩";

/** Old rounds are cleared away: counting those that are left would give a later one's number a second time. */
const nextNumber = (rounds: readonly Campaign[]): number =>
  Math.max(
    rounds.length,
    ...rounds.map(({ round }) => Number(/^(\d{1,4})차$/.exec(round.trim())?.[1] ?? 0)),
  ) + 1;

/**
 * The next round of an advertiser (`crm`), filled from the round before and from what the advertiser asked for. Nothing
 * is shown to the advertiser until staff turn it on.
 */
export function newRound(
  fields: Partial<Campaign> = {},
  { inquiry: asked, records = DB, now = today() }: Sources = {},
): Campaign {
  const { crm } = fields;
  const rounds = crm ? campOf(crm, records.campaigns) : [];
  const before = newestOf(rounds);
  const inquiry = asked ?? (crm ? inquiryOf(crm, records.inquiries) : undefined);
  // Two rounds are not uploaded on the same day: a later one takes only the day of its own inquiry.
  const wishes = asked || !before ? inquiry : undefined;
  const orderOf = ordersOf(crm ?? "", records);
  const order = orderOf({ at: now });
  const written = before
    ? undefined
    : newestOf(records.scripts.filter((script) => !!crm && script.crm === crm && orderOf(script) === order));
  const channels = (of: Inquiry | undefined) => of?.channels.join(" / ");
  return newRecord("campaigns", {
    crm: null,
    round: `${nextNumber(rounds)}차`,
    note: wishes?.dateTbd ? DAY_OPEN : "",
    script: written?.id ?? null,
    at: now,
    by: S.me,
    ...fields,
    channel: firstText(fields.channel, channels(asked), before?.channel, channels(inquiry), USUAL_CHANNEL),
    brand: firstText(
      fields.brand,
      records.crm.find(({ id }) => id === crm)?.brand,
      before?.brand,
      inquiry?.brand,
    ),
    product: firstText(fields.product, asked?.product, before?.product, inquiry?.product),
    upload: firstText(fields.upload, wantDateOf(wishes, now)),
  });
}

/**
 * One line that tells the papers of an advertiser apart where a round chooses one of them:
 * "크림 · 08-12 · 1차 · 씬 5/8". Where two read alike, the year belongs to it.
 */
export function docLabel(
  paper: Script | Proposal | undefined,
  kind: "대본" | "제안서",
  rounds: readonly Campaign[] = DB.campaigns,
  { year = false } = {},
): string {
  if (!paper) return kind;
  const linked = rounds.filter(({ script, prop }) => script === paper.id || prop === paper.id);
  const names = linked.map(({ round }) => round).filter(Boolean);
  const { fil, tot } = "scenes" in paper ? scFilledOf(paper) : { fil: 0, tot: 0 };
  return dotted(
    firstText("product" in paper && paper.product, paper.brand, kind).trim(),
    paper.at?.slice(year ? 0 : 5, 10),
    linked.length ? names.join("·") : "아직 안 걸림",
    tot > 0 && `씬 ${fil}/${tot}`,
  );
}

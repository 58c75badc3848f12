import { webAddress } from "../../../base/contact";
import { html, joined, type Markup, safeHref } from "../../../base/html";
import { profileOf } from "../../../domain/accounts";
import { INF_TIER_HUE, infTier } from "../../../domain/influencers/followers";
import { infIgText } from "../../../domain/influencers/influencer";
import {
  type Introduced,
  lineupSource,
  mailLineup,
  tierOf,
  whereOthersAre,
} from "../../../domain/sending/lineup";
import type { Filling } from "../../../domain/sending/offer-text";
import type { Recipient } from "../../../domain/sending/recipients";
import { cell, columnHeading, INK, link, note, style, table } from "./parts";

/** Where an account's profile stands, and what the link says. A narrow column breaks it before the account's name. */
export function profile({ instagram }: Introduced): { href: string; shown: Markup } | undefined {
  const text = infIgText(instagram);
  // "이루 @iru", or several accounts: as an address, all of it would lead nowhere.
  const href = text && safeHref((/[\s,]/.test(text) && profileOf(instagram)) || webAddress(text));
  return href ? { href, shown: joined(text.split(/(?<=\/)(?!\/)/), html`<wbr>`) } : undefined;
}

function row(person: Introduced): Markup {
  const { name, followers } = person;
  const hue = INF_TIER_HUE[infTier(followers).key];
  const account = profile(person);
  const tier = html`<span ${style(`padding:1px 8px;border:1px solid ${hue};border-radius:9px;font-size:12px;font-weight:700;color:${INK};white-space:nowrap`)}>${tierOf(person)}</span>`;
  return html`<tr>${cell(html`<b>${name}</b>`, "width:20%;overflow-wrap:anywhere")}${cell(tier)}${cell(followers || "—")}${cell(account ? link(account.href, account.shown) : "—", "width:38%;font-size:12px;overflow-wrap:anywhere")}</tr>`;
}

/** Whom we introduce, as a table that any mail program draws. */
export function lineupBlockHTML(
  recipient?: Partial<Recipient>,
  { sent = false }: Filling = {},
): Markup | string {
  const { shown, more } = mailLineup(recipient);
  if (!shown.length && sent) return "";
  if (!lineupSource().length)
    return note("인플루언서 메뉴에서 ✉ 메일 대상을 선택하면 이 자리에 표로 들어갑니다.");
  const head = html`<tr>${["이름", "티어", "팔로워", "인스타그램"].map((name) => columnHeading(name))}</tr>`;
  return html`${table([head, ...shown.map(row)])}${
    more > 0 && note(`※ 그 외에도 제안드릴 수 있는 인플루언서가 ${more}명 더 있습니다${whereOthersAre()}`)
  }`;
}

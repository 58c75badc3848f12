import { clock, DAY_MS, fmt, KO_DAY, pad } from "../../base/dates";
import { html, type Markup, safeHref } from "../../base/html";
import { DB } from "../../core/store";

/** Labels and texts of messages. */

const SLK_EMOJI: Readonly<Record<string, string>> = {
  "+1": "👍",
  thumbsup: "👍",
  heart: "❤️",
  eyes: "👀",
  fire: "🔥",
  white_check_mark: "✅",
  cry: "😢",
  raised_hands: "🙌",
  heavy_check_mark: "✔️",
  pray: "🙏",
  clap: "👏",
  tada: "🎉",
  smile: "😄",
  joy: "😂",
  ok_hand: "👌",
  rocket: "🚀",
};
export const slkEmoji = (name: string): string =>
  Object.hasOwn(SLK_EMOJI, name) ? (SLK_EMOJI[name] ?? "") : `:${name}:`;

export function slkDayLabel(date: Date): string {
  const day = fmt(date);
  if (day === fmt(new Date(clock()))) return "오늘";
  if (day === fmt(new Date(clock() - DAY_MS))) return "어제";
  return `${date.getMonth() + 1}월 ${date.getDate()}일 (${KO_DAY[date.getDay()]})`;
}

export function slkTime(instant: string): string {
  const date = new Date(instant);
  return `${date.getHours()}:${pad(date.getMinutes())}`;
}

/** The same colour for the same name, in degrees. */
export const slkHue = (name: string): number =>
  [...name].reduce((hue, sign) => (hue * 31 + (sign.codePointAt(0) ?? 0)) % 360, 0);

const LINK = /(https?:\/\/[^\s<]+)/;
const LINK_SHOWN = 44;

function link(address: string): Markup {
  const shown = address.length > LINK_SHOWN ? `${address.slice(0, LINK_SHOWN)}…` : address;
  const href = safeHref(address);
  return href
    ? html`<a class="link" href="${href}" target="_blank" rel="noopener">${shown}</a>`
    : html`${shown}`;
}

const escaped = (name: string): string => name.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&");

/** Whoever is called with "@", and the reader's own name wherever it stands. "김민수" does not speak of 김민. */
function withCalls(text: string, ownName: string): Markup {
  const longer = DB.staff.flatMap(({ name }) =>
    name !== ownName && name.startsWith(ownName) ? escaped(name) : [],
  );
  const own = ownName ? `|${[...longer, escaped(ownName)].join("|")}` : "";
  const parts = text.split(new RegExp(`((?<=^|\\s)@[^\\s<]+${own})`));
  return html`${parts.map((part, at) =>
    at % 2 && (part.startsWith("@") || part === ownName) ? html`<mark class="slk-at">${part}</mark>` : part,
  )}`;
}

/** A message as it is read: links first, since an address may hold a name. */
export const slkText = (text: string, ownName: string): Markup =>
  html`${text.split(LINK).map((part, at) => (at % 2 ? link(part) : withCalls(part, ownName)))}`;

import {
  ChartColumn,
  Check,
  Eye,
  Link,
  MessageCircle,
  Repeat,
  Search,
  Share2,
  ShoppingBag,
  User,
} from "lucide";
import { html, type Markup, raw } from "../../scripts/base/html";
import { mailTo } from "../proposal";

const PICTOGRAMS = {
  eye: Eye,
  link: Link,
  share: Share2,
  message: MessageCircle,
  chart: ChartColumn,
  user: User,
  bag: ShoppingBag,
  repeat: Repeat,
  search: Search,
  check: Check,
};

const attributes = (of: object): string =>
  Object.entries(of)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join("");

/** All pictograms once. Their lines come from the icon package alone. */
export const pictograms = html`<svg hidden>${Object.entries(PICTOGRAMS).map(
  ([name, lines]) =>
    html`<symbol id="i-${name}" viewBox="0 0 24 24">${raw(lines.map(([tag, of]) => `<${tag}${attributes(of)}/>`).join(""))}</symbol>`,
)}</svg>`;

export const pictogram = (name: keyof typeof PICTOGRAMS): Markup =>
  html`<svg class="ic" aria-hidden="true"><use href="#i-${name}"/></svg>`;

export const chapterHeading = (eyebrow: string, title: string, line = ""): Markup =>
  html`<header class="head"><p class="eyebrow">${eyebrow}</p><h2>${title}</h2>${line && html`<p class="lead">${line}</p>`}</header>`;

/** A link to a page outside, which leaves this one open. */
export const outside = (url: string, text: Markup | string, look = "more"): Markup =>
  html`<a class="${look}" href="${url}" target="_blank" rel="noopener noreferrer">${text}</a>`;

const QUOTE = "[VANTU 견적 문의]";

/** Asks for a quote where no prices are shown. */
export const invitation = (question: string): Markup =>
  html`<a class="invite quote-only" href="${mailTo(QUOTE)}">${question} <b>견적 문의 →</b></a>`;

export const quoteBar = (title: string, line: string, button: string, subject = QUOTE): Markup =>
  html`<div class="quote-bar quote-only"><div><b>${title}</b><p>${line}</p></div><a class="btn dark" href="${mailTo(subject)}">${button}</a></div>`;

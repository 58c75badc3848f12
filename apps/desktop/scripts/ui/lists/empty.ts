import { html, type Markup } from "../../base/html";

interface Way {
  sign?: Markup | string;
  /** What helps, in a sentence. */
  about?: Markup | string | false;
  /** What ends it, for those who may press it. */
  button?: Markup | false;
}

/** Nothing is here yet, or nothing fits: says so, and what to do first. */
export const emptyNote = (title: Markup | string, { sign, about, button }: Way = {}): Markup =>
  html`<div class="empty">${!!sign && html`<div class="empty-i" aria-hidden="true">${sign}</div>`}<div class="empty-t">${title}</div>${!!about && html`<div>${about}</div>`}${button}</div>`;

/** The same where the first card would stand. */
export const emptyCard = (title: Markup | string, way?: Way): Markup =>
  html`<div class="card">${emptyNote(title, way)}</div>`;

/** Something is on its way. */
export const waitNote = (text = "불러오는 중…"): Markup =>
  html`<div class="wait" role="status"><span class="dots"><i></i><i></i><i></i></span>${text}</div>`;

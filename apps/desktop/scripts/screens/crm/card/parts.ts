import { html, type Markup, nothing } from "../../../base/html";

/** The card as its parts know it. */
export interface BrandCard {
  /** The advertiser. */
  id: string;
  /** Puts the information away again, at the next draw. */
  fold(): void;
  /** Something of it was changed where it stands, so that it is put away once it is left. */
  isWritten?: boolean;
}

/** A part of the card: what it is called stands at the left, with whatever `beside` adds to it. */
export const part = (title: Markup | string, content: Markup, beside: Markup = nothing): Markup =>
  html`<section class="part beside"><header class="part-h"><h3 class="part-t">${title}</h3>${beside}</header><div class="grow">${content}</div></section>`;

export const counted = (title: string, count: number): Markup =>
  html`${title} <span class="sec-n">${count}</span>`;
export const caption = (text: string): Markup => html`<p class="cap">${text}</p>`;

/** What a part says while it has nothing to show. */
export const nil = (text: string, note: string): Markup =>
  html`<p class="nil"><b class="strong">${text}</b> ${note}</p>`;

export const linkButton = (act: string, label: string): Markup =>
  html`<button type="button" class="link" data-a="${act}">${label}</button>`;

/** Names and values of one part. Values that are missing take their line along. */
export const facts = (
  rows: readonly (readonly [name: string, value: Markup | string | undefined])[],
): Markup =>
  html`<div class="kv even">${rows.map(
    ([name, value]) => !!value && html`<span class="kv-k">${name}</span><span class="lines">${value}</span>`,
  )}</div>`;

import { html, type Markup } from "../../../base/html";
import type { MagPicture } from "../../../domain/magazine/magazine";

/** How long the texts of an issue may be. */
const LONGEST = {
  title: 60,
  sub1: 30,
  sub2: 30,
  outro1: 40,
  outro2: 40,
  brand: 24,
  price: 20,
  name: 46,
  desc: 90,
  q1: 34,
  q2: 34,
  cap: 220,
} as const;
export type TextField = keyof typeof LONGEST;

export const isTextField = (name: string | undefined): name is TextField => !!name && name in LONGEST;

/** A field whose letters go into the issue, or into the item or page around it, as they are typed. */
export const textField = (name: TextField, label: string, value: string, hint = label): Markup =>
  html`<input class="field" data-field="${name}" value="${value}" maxlength="${LONGEST[name]}" placeholder="${hint}" aria-label="${label}" autocomplete="off">`;

export const textArea = (name: TextField, label: string, value: string, hint = label): Markup =>
  html`<textarea class="field area" rows="2" data-field="${name}" maxlength="${LONGEST[name]}" placeholder="${hint}" aria-label="${label}">${value}</textarea>`;

/** A line of a summary. */
export const issueFact = (name: string, value: string): Markup =>
  html`<span class="kv-k">${name}</span><span>${value}</span>`;

/** A picture as lists show it, once it is there. */
export const smallPicture = (picture: MagPicture | null | undefined): Markup | false =>
  !!picture?.url && html`<img src="${picture.url}" alt="" decoding="sync">`;

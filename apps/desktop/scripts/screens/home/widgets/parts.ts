import { html, type Markup } from "../../../base/html";
import { isOpen } from "../../../core/render";
import type { Route } from "../../../core/routes";
import { icon } from "../../../ui/icons";

/** What a widget is and how much it holds, then its controls. */
export const head = (title: string, count: string | number, controls?: Markup | false): Markup =>
  html`<header class="wgt-h"><h2 class="sec-t">${title}</h2>${!!count && html`<span class="sec-n">${count}</span>`}${controls}</header>`;

/** The way to the screen behind a widget, once there is one. */
export const arrowTo = (route: Route, title: string): Markup | false =>
  isOpen(route) &&
  html`<button type="button" class="ib sm right out" id="home-to-${route}" data-a="go" data-to="${route}" title="${title}" aria-label="${title}">${icon("arrow-right")}</button>`;

/** What scrolls in a widget. It keeps its place under the name when the screen is drawn again. */
export const scroller = (name: string, content: Markup, reached?: Markup): Markup =>
  html`<div class="wgt-b scrollwrap"><div class="vscroll" data-keep="home-${name}"${reached}>${content}</div></div>`;

/** Rows to read. With nothing to press in them, the keyboard scrolls from the list itself. */
export const rows = (name: string, items: readonly Markup[], empty: string): Markup =>
  items.length
    ? scroller(name, html`<ul>${items}</ul>`, html` tabindex="0"`)
    : scroller(name, html`<p class="nil">${empty}</p>`);

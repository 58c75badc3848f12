import { html, type Markup } from "../../../base/html";
import { isOpen } from "../../../core/render";
import type { Route } from "../../../core/routes";
import { icon } from "../../../ui/drawing/icons";

/** What a widget is and how much it holds, then its controls. */
export const widgetHead = (title: string, count: string | number, controls?: Markup | false): Markup =>
  html`<header class="wgt-h"><h2 class="sec-t">${title}</h2>${!!count && html`<span class="sec-n">${count}</span>`}${controls}</header>`;

/** The way to the screen behind a widget, once there is one. */
export const arrowTo = (route: Route, title: string): Markup | false =>
  isOpen(route) &&
  html`<button type="button" class="ib sm right out" id="home-to-${route}" data-a="go" data-to="${route}" title="${title}" aria-label="${title}">${icon("arrow-right")}</button>`;

/** What scrolls in a widget. */
export const scroller = (content: Markup, reached?: Markup): Markup =>
  html`<div class="wgt-b scrollwrap"><div class="vscroll"${reached}>${content}</div></div>`;

/** Rows to read. With nothing to press in them, the keyboard scrolls from the list itself. */
export const widgetRows = (items: readonly Markup[], empty: string): Markup =>
  items.length
    ? scroller(html`<ul>${items}</ul>`, html` tabindex="0"`)
    : scroller(html`<p class="nil">${empty}</p>`);

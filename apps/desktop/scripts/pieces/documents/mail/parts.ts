import { html, type Markup, raw } from "../../../base/html";

/** Mail programs take style sheets away, so each element that holds text says how it looks. */
const FONT = raw("-apple-system,&#39;Apple SD Gothic Neo&#39;,&#39;Malgun Gothic&#39;,sans-serif");
export const style = (rules: string): Markup => html`style="font-family:${FONT};${rules}"`;

export const INK = "#1b1c1f";
export const SOFT = "#6b6e77";
export const LINE = "#e3e4e8";

/** A table that only places things: mail programs know no other way. */
export const table = (rows: Markup | readonly Markup[], rules = ""): Markup =>
  html`<table role="presentation" width="100%" cellpadding="0" cellspacing="0" border="0" style="border-collapse:collapse;${rules}">${rows}</table>`;

export const smallPrint = (text: Markup | string): Markup =>
  html`<div ${style(`font-size:12px;font-weight:400;line-height:1.6;color:${SOFT}`)}>${text}</div>`;

export const note = (text: Markup | string): Markup =>
  html`<p ${style(`margin:10px 0 0;font-size:12px;line-height:1.6;color:${SOFT}`)}>${text}</p>`;

export const link = (href: string, text: Markup | string, rules = "color:#0057ae"): Markup =>
  html`<a href="${href}" target="_blank" rel="noopener noreferrer" ${style(`${rules};text-decoration:underline`)}>${text}</a>`;

/** Cells of a table that people read: a dark line of headings, then the rows. */
export const columnHeading = (text: string, rules = ""): Markup =>
  html`<td ${style(`padding:9px 6px;font-size:12px;font-weight:700;color:#ffffff;background:${INK};word-break:keep-all;${rules}`)}>${text}</td>`;

export const cell = (content: Markup | string, rules = ""): Markup =>
  html`<td valign="top" ${style(`padding:10px 6px;border-bottom:1px solid ${LINE};font-size:13px;line-height:1.55;color:${INK};word-break:keep-all;overflow-wrap:break-word;${rules}`)}>${content}</td>`;

import { html, type Markup } from "../../base/html";

/** A line of a menu (`<select>`). The menu shows the one whose value is `chosen`, else its first. */
export const option = (value: string, label: string, chosen?: string | null): Markup =>
  html`<option value="${value}"${value === chosen && html` selected`}>${label}</option>`;

import { html, type Markup } from "../../../base/html";
import { segment, tabs } from "../state";

export const brandsView = (): Markup =>
  html`<h1 class="h1">고객관리</h1>${segment() === "inq" && tabs.inquiries?.view()}`;

import { html } from "../../apps/desktop/scripts/base/html";
import { hooks } from "../../apps/desktop/scripts/core/hooks";
import { VIEWS } from "../../apps/desktop/scripts/core/render";
import { DB, S } from "../../apps/desktop/scripts/core/store";

/** A plain advertiser screen whose sheet only tells which record it was opened for, and over which screen. */
export function openCrm(): void {
  VIEWS.crm = () => html`<h1 class="h1">고객관리</h1>`;
  hooks.crmSheet = (id) => {
    document.title = `${S.route}: ${DB.crm.find((brand) => brand.id === id)?.brand}`;
  };
}

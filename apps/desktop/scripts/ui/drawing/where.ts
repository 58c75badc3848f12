import { html } from "../../base/html";

/** Where a list stands that something is chosen from: "위" instead, where there is no room beside each other. */
export const WHERE_LIST_IS = html`<span class="where"><span class="where-b">왼쪽</span></span>`;

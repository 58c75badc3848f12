import { $, fill } from "../../../base/dom";
import { html } from "../../../base/html";
import { onSheetEnd } from "../../../ui/layers/sheet";

/**
 * Shows a whole document in the place that its sheet keeps for it (`data-page`), and gives its address, which ends
 * with the sheet. No script of the document runs there.
 */
export function pageFrame(sheet: HTMLElement, page: string, title: string): string {
  const address = page && URL.createObjectURL(new Blob([page], { type: "text/html;charset=utf-8" }));
  fill(
    $("[data-page]", sheet),
    address
      ? html`<iframe class="m-page" sandbox="" src="${address}" title="${title}"></iframe>`
      : html`<p class="nil">미리보기를 만들 수 없습니다</p>`,
  );
  if (address) onSheetEnd(() => URL.revokeObjectURL(address));
  return address;
}

import { html } from "../../apps/desktop/scripts/base/html";
import { popBeside } from "../../apps/desktop/scripts/ui/layers/popup";

/** Opens a panel with more rows than fit into the window from a button at its foot; how far it stands above that. */
export function gapAbove(): number {
  const opener = document.createElement("button");
  opener.style.cssText = "position: fixed; bottom: 10px; height: 30px";
  document.body.append(opener);
  let bottom = 0;
  popBeside(opener, html`${Array.from({ length: 90 }, () => html`<p>직원</p>`)}`, (panel, close) => {
    bottom = panel.getBoundingClientRect().bottom;
    close();
  });
  const { top } = opener.getBoundingClientRect();
  opener.remove();
  return top - bottom;
}

import { html, type Markup } from "../../base/html";

/** How far something has come, as part of a circle `size` pixels wide. Null where there is nothing to count. */
export const ring = (percent: number | null, size = 64, color = "var(--accent)"): Markup =>
  html`<span class="ring ${percent === null && "none"}" style="--p:${percent ?? 0};--size:${size}px;--k:${color}">${
    percent === null ? "–" : `${percent}%`
  }</span>`;

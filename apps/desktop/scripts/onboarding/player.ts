import { $, $$, fill, write } from "../base/dom";
import { html, nothing } from "../base/html";
import { clamp } from "../base/numbers";
import { MENU_LABEL } from "../core/access";
import type { Route } from "../core/routes";
import { FIELDS } from "../ui/layers/focus";
import { closeModal, mdl, modalOpen, onSheetEnd, openModal } from "../ui/layers/sheet";
import { GUIDE, guideStepHidden } from "./guide";
import { pictureOf } from "./picture";
import { playScene, stopScene } from "./scene";
import { markSeen } from "./seen";
import type { Slide } from "./slide";

/** The slides of a screen, one at a time, in a wide sheet. */

const SETTLE_MS = 260;

let slides: readonly Slide[] = [];
let current = 0;
let shownFor: Route = "dash";

const body = (): HTMLElement | null => $("#gd-body", mdl());

function finish(): void {
  markSeen(shownFor);
  closeModal();
}

function drawFooter(): void {
  $$(".gd-dot", mdl()).forEach((dot, at) => {
    dot.classList.toggle("on", at === current);
    dot.setAttribute("aria-current", String(at === current));
  });
  const [previous, next] = [$("#gd-prev", mdl()), $("#gd-next", mdl())];
  write(next, current === slides.length - 1 ? "닫기" : "다음 →");
  // A button that can no longer be pressed would take the focus along.
  if (!current && document.activeElement === previous) next?.focus();
  previous?.toggleAttribute("disabled", !current);
}

function draw(): void {
  const slide = slides[current];
  if (!slide) return;
  stopScene();
  // The last picture holds copies that look just like what is searched for.
  body()?.replaceChildren();
  const copy = pictureOf(slide);
  const stage = html`<div class="gd-stage">
    <div class="gd-shot" id="gd-shot"></div>
    <button type="button" class="btn sm gd-re" title="다시 보기" tabindex="-1">↻ 다시 보기</button>
  </div>`;
  fill(
    body(),
    html`${copy ? stage : nothing}<div class="gd-text"><div class="gd-t">${slide.t}</div>${slide.d}</div>`,
  );
  drawFooter();
  const picture = $("#gd-shot", mdl());
  const again = $(".gd-re", mdl());
  if (!copy || !picture) return;
  picture.append(copy);
  const offerAgain = (offered: boolean): void => {
    again?.classList.toggle("on", offered);
    if (again) again.tabIndex = offered ? 0 : -1;
  };
  playScene(picture, slide, () => offerAgain(true), SETTLE_MS);
  again?.addEventListener("click", () => {
    offerAgain(false);
    playScene(picture, slide, () => offerAgain(true));
  });
}

function turnTo(index: number): void {
  if (index >= slides.length) {
    finish();
    return;
  }
  current = clamp(index, 0, slides.length - 1);
  draw();
}

/** The arrows belong to the guide while it is open, before any screen hears of them. */
function turnByKey(event: KeyboardEvent): void {
  const by = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  const elsewhere = (event.target as Element).closest?.(FIELDS);
  if (!by || elsewhere || !modalOpen() || !body()) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  turnTo(current + by);
}

declare global {
  /** Present once the guide listens for the arrow keys. */
  var __gdKey: typeof turnByKey | undefined;
}

function listen(): void {
  if (globalThis.__gdKey) return;
  globalThis.__gdKey = turnByKey;
  document.addEventListener("keydown", turnByKey, true);
}

export function guideModal(route: Route): void {
  const shown = GUIDE[route]?.filter((slide) => !guideStepHidden(slide)) ?? [];
  if (!shown.length) return;
  slides = shown;
  current = 0;
  shownFor = route;
  markSeen(route);
  for (const button of $$(".gd-q.new")) button.classList.remove("new");
  const label = MENU_LABEL[route as keyof typeof MENU_LABEL] ?? route;
  const dots = slides.map(
    ({ t }, at) =>
      html`<button type="button" class="gd-dot" aria-label="${at + 1}번째" title="${t}" data-at="${at}"></button>`,
  );
  openModal(
    html`<h2 class="mdl-t">${label} · 사용법</h2>
      <p class="mdl-s">${slides.length}장 · 화살표 키로도 넘길 수 있어요</p>
      <div class="gd-body" id="gd-body" aria-live="polite"></div>
      <div class="mdl-f"><span class="gd-dots">${dots}</span>
        <button type="button" class="btn quiet" id="gd-skip">건너뛰기</button>
        <button type="button" class="btn" id="gd-prev">← 이전</button>
        <button type="button" class="btn pri" id="gd-next"></button></div>`,
    true,
  );
  onSheetEnd(stopScene);
  const sheet = mdl();
  sheet.classList.add("gd-wide");
  draw();
  // The foot stays in view: going there must not push the heading out.
  $("#gd-next", sheet)?.focus({ preventScroll: true });
  $("#gd-skip", sheet)?.addEventListener("click", finish);
  $("#gd-prev", sheet)?.addEventListener("click", () => turnTo(current - 1));
  $("#gd-next", sheet)?.addEventListener("click", () => turnTo(current + 1));
  for (const dot of $$(".gd-dot", sheet)) dot.addEventListener("click", () => turnTo(Number(dot.dataset.at)));
  listen();
}

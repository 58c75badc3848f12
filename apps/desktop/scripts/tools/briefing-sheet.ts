import { $, $$, write } from "../base/dom";
import { html, type Markup, nothing } from "../base/html";
import { hooks } from "../core/hooks";
import { go } from "../core/navigation";
import { staffOf } from "../core/people";
import { isOutdated, isUnread, untilRead } from "../core/records/sync";
import { isOpen } from "../core/render";
import type { Route } from "../core/routes";
import { appShown } from "../core/sign-in/lock";
import { lookingAt, S } from "../core/store";
import { icon } from "../ui/drawing/icons";
import { wireActions } from "../ui/hand/actions";
import { inMidWord } from "../ui/hand/letters";
import { escapeTaken } from "../ui/layers/escape";
import { closeModal, mdl, modalOpen, openModal } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";
import { emptyNote } from "../ui/lists/empty";
import {
  type Briefing,
  type BriefingCard,
  briefing,
  briefingDay,
  briefingSections,
  type Section,
} from "./briefing";
import { briefMarkSeen, isPutOff, putOffToday } from "./briefing-marks";
import { openInquiries } from "./open-record";

const SHOWN = 5;
const LOOK_AGAIN_MS = 500;

/** Who cannot open the screen behind an item is told all the same. */
function card({ id, title, line, go: route, isWhole }: BriefingCard): Markup {
  const one = !isWhole && "one";
  const told = html`<span class="dot"></span>
    <span class="grow ${one}"><span class="it-t ${one}">${title}</span><span class="it-s ${one}">${line}</span></span>`;
  return html`<div class="row" data-item data-id="${id}">
    ${
      isOpen(route)
        ? html`<button class="it tap grow" type="button" data-a="open" data-route="${route}">${told}${icon("chevron-right", "s quiet-t")}</button>`
        : html`<div class="it grow">${told}</div>`
    }
    <button class="btn sm quiet" type="button" data-a="fold" title="이 항목만 접습니다 · 나머지는 그대로 남아요">확인함</button>
  </div>`;
}

const section = ({ title, color, cards }: Section): Markup => html`
  <section class="part" style="--k:var(${color})">
    <h3 class="part-t"><span class="dot"></span>${title}<span class="sec-n">${cards.length}</span></h3>
    ${cards.slice(0, SHOWN).map(card)}
    ${cards.length > SHOWN ? html`<p class="it it-s">외 ${cards.length - SHOWN}건</p>` : nothing}
  </section>`;

const allClear = emptyNote("모두 정리된 상태예요", { sign: "✓", about: "기한 초과도, 오늘 마감도 없습니다" });

function sheet(found: Briefing): Markup {
  const { name } = staffOf(S.me);
  const heading = found.total
    ? `${name}님, 오늘 확인할 항목이 ${found.total}건 있어요`
    : `${name}님, 오늘 급한 항목은 없어요`;
  return html`
    <div class="row">
      <span class="it-i" style="--k:var(${found.total ? "--orange" : "--green"})">${icon(found.total ? "triangle-alert" : "check")}</span>
      <h2 class="mdl-t grow">${heading}</h2>
    </div>
    <p class="mdl-s">${briefingDay()}</p>
    ${found.total ? briefingSections(found).map(section) : allClear}
    <div class="mdl-f">
      <label class="ck left"><input type="checkbox" class="ck-i" data-put-off>오늘 다시 보지 않기</label>
      <button type="button" class="btn pri" data-a="done">확인했습니다</button>
    </div>`;
}

function finish(): void {
  if ($<HTMLInputElement>("[data-put-off]", mdl())?.checked) putOffToday();
  closeModal();
}

function open(id: string, route: Route): void {
  finish();
  if (id.startsWith("inq:")) openInquiries();
  else go(route);
}

function fold(id: string, button: HTMLElement): void {
  briefMarkSeen(id);
  const at = $$("[data-a=fold]", mdl()).indexOf(button);
  const part = button.closest(".part");
  button.closest("[data-item]")?.remove();
  if (part && !$("[data-item]", part)) part.remove();
  const left = $$("[data-a=fold]", mdl());
  if (!left.length) {
    closeModal();
    toast("오늘 확인할 항목을 모두 접었어요");
    return;
  }
  (left[at] ?? left.at(-1))?.focus();
  write($(".mdl-t", mdl()), `${staffOf(S.me).name}님, 오늘 확인할 항목이 ${left.length}건 남았어요`);
}

function show(found: Briefing): void {
  const root = openModal(sheet(found));
  wireActions(root, {
    open: (id, button) => open(id, button.dataset.route as Route),
    fold,
    done: finish,
  });
  // Enter closes it. A long one still begins at its top.
  $("[data-a=done]", root)?.focus({ preventScroll: true });
}

let waiting: number | undefined;

/**
 * The briefing on entering. What a link has just opened stays, and so does a word that is being written: the briefing
 * comes once nothing lies open and the keys rest.
 */
function showWhenFree(): void {
  clearTimeout(waiting);
  if (!appShown()) return;
  if (modalOpen() || escapeTaken() || inMidWord()) {
    waiting = window.setTimeout(showWhenFree, LOOK_AGAIN_MS);
    return;
  }
  const { result: found, names } = lookingAt(briefing);
  const missing = names.filter(isUnread);
  if (missing.length) void untilRead(missing).then(showWhenFree);
  else if (names.some(isOutdated)) waiting = window.setTimeout(showWhenFree, LOOK_AGAIN_MS);
  else if (found.total && !isPutOff()) show(found);
}

/** With `force` it comes in any case, also to say that nothing is left to do. */
export function showBriefing(force = false): void {
  if (force) show(briefing());
  else showWhenFree();
}
hooks.showBriefing = () => showBriefing();

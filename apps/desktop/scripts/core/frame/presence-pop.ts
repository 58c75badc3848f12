import type { Staff } from "../../../../../contracts";
import { clock, KO_DAY, timeOf, today } from "../../base/dates";
import { $, $$, fill } from "../../base/dom";
import { html, joined, type Markup, nothing } from "../../base/html";
import { closePop, leadInto, togglePop } from "../../ui/layers/popup";
import { toast } from "../../ui/layers/toast";
import { go } from "../navigation";
import { saveText } from "../records/save";
import { drawnAlong, isOpen } from "../render";
import { DB, S } from "../store";
import { attendOf, PRES, type PresenceState, presOf, presStale, setPres } from "./presence";

const wordsOf = (state: string) => PRES[state as PresenceState] ?? PRES.off;

/** The dot on the person's own picture beside the menu. */
function paintMyPres(): void {
  $("#me-pres")?.style.setProperty("background", wordsOf(presOf(S.me).state).c);
}

function myDayText(): string {
  if (presStale(S.me)) return "오늘 근무 상태를 정해주세요 · 눌러서 바꾸기";
  const day = attendOf(S.me);
  const parts = [wordsOf(presOf(S.me).state).n];
  if (day) {
    parts.push(`출근 ${timeOf(day.inAt)}`);
    parts.push(day.outAt ? `퇴근 ${timeOf(day.outAt)}` : `${day.txt} 근무 중`);
  }
  return [...parts, "눌러서 바꾸기"].join(" · ");
}

/** The badge on the person's photo at home. It waves until today's state is chosen. */
function paintPresBtn(): void {
  if (!S.me) return;
  const badge = $("#dash-pe") ?? $(".dash-pe");
  const stale = presStale(S.me);
  const { e, c } = wordsOf(presOf(S.me).state);
  if (badge) {
    badge.textContent = stale ? "👋" : e;
    badge.classList.toggle("pulse", stale);
    badge.style.setProperty("--k", c);
  }
  $("#dash-me")?.setAttribute("title", myDayText());
}

/** Another window may have changed the state, and home draws its badge anew. */
export function paintPresence(): void {
  paintMyPres();
  paintPresBtn();
}
drawnAlong.add(paintPresence);

const LISTED: readonly string[] = ["in", "field", "away", "off"] satisfies PresenceState[];
const rank = (staffId: string): number => LISTED.indexOf(presOf(staffId).state);

function stateButtons(): Markup {
  const present = presOf(S.me).state;
  return html`${Object.entries(PRES).map(
    ([state, { n, e }]) =>
      html`<button class="opt${state === present ? " on" : ""}" type="button" data-pres="${state}">
        <span>${e}</span>${n}
      </button>`,
  )}`;
}

function myDay(): Markup {
  const day = attendOf(S.me);
  const steps = day?.log ?? [];
  const line = (label: string, value?: string | null) =>
    html`<span class="kv-k">${label}</span><span class="num">${value || "—"}</span>`;
  return html`<div class="pres-day">
    <div class="kv">
      ${line("출근", day && timeOf(day.inAt))}${line("퇴근", day?.outAt && timeOf(day.outAt))}${line("근무 시간", day?.txt)}
    </div>
    ${
      steps.length > 1 &&
      html`<div class="cap">${joined(
        steps.map(({ at, state }) => `${timeOf(at)} ${wordsOf(state).n}`),
        " · ",
      )}</div>`
    }
  </div>`;
}

function colleague({ id, name }: Staff): Markup {
  const { n, c } = wordsOf(presOf(id).state);
  const day = attendOf(id);
  return html`<div class="pres-i">
    <span class="dot" style="--k:${c}"></span>
    <span class="grow one">${name}${id === S.me ? html` <small>(나)</small>` : nothing}</span>
    <span style="color:${c}">${n}</span>${day ? html`<span class="num">${timeOf(day.inAt)}~</span>` : nothing}
  </div>`;
}

function team(): Markup {
  const everybody = [...DB.staff].sort((a, b) => rank(a.id) - rank(b.id));
  const working = everybody.filter(({ id }) => presOf(id).state !== "off").length;
  return html`<div class="pop-h">
      <span class="cap grow">지금 근무 중 <b>${working}</b>/${everybody.length}</span>
      ${isOpen("capacity") && html`<button class="link" type="button" data-capacity>팀원 현황 ›</button>`}
    </div>
    ${everybody.map(colleague)}`;
}

function heading(): Markup {
  const now = new Date(clock());
  return html`<div class="pop-h">
    근무 상태<span class="cap">${today().replaceAll("-", ".")} ${KO_DAY[now.getDay()]}요일</span>
  </div>`;
}

async function choose(state: PresenceState): Promise<void> {
  closePop();
  const outcome = await setPres(state);
  const day = attendOf(S.me);
  // Back from a break the first start still holds, and a day that never began has no end.
  const [what, at] = state === "in" ? ["출근", day?.inAt] : ["퇴근", day?.outAt];
  toast(saveText(outcome, at ? `${what} 기록 · ${timeOf(at)}` : `${PRES[state].n} 상태로 변경했어요`));
}

/** Where one says how the day goes, and sees how everybody's does. Pressed again, it closes. */
export function openPresPop(): void {
  const panel = $("#pres-pop");
  if (!panel) return;
  fill(panel, html`${heading()}${stateButtons()}${myDay()}<hr class="sep">${team()}`);
  if (!togglePop($("#dash-me") ?? $("#me-chip") ?? document.body, panel)) return;
  for (const button of $$("[data-pres]", panel))
    button.addEventListener("click", () => void choose(button.dataset.pres as PresenceState));
  $("[data-capacity]", panel)?.addEventListener("click", () => {
    closePop();
    go("capacity");
  });
  leadInto(panel);
}

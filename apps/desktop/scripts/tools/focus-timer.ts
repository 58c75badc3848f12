import { clock, pad } from "../base/dates";
import { $, fill, write } from "../base/dom";
import { html } from "../base/html";
import { imeEnter } from "../base/korean";
import { type IconName, icon } from "../ui/drawing/icons";
import { chips, clearChips, wireOneChip } from "../ui/fields/chips";
import { closeButton, closeModal, openModal } from "../ui/layers/sheet";
import { askNoticePermission, raiseNotice } from "../ui/layers/system-notice";
import { toast } from "../ui/layers/toast";

type Mode = "timer" | "watch";

/**
 * The one countdown or stopwatch of this window. The clock tells how much time has passed, never the number of
 * ticks: a hidden window ticks seldom, and a sleeping computer not at all.
 */
export const FT = {
  mode: "timer" as Mode,
  running: false,
  iv: undefined as number | undefined,
  /** Seconds left of a countdown, seconds counted by the stopwatch, seconds chosen. */
  remain: 0,
  elapsed: 0,
  total: 0,
};

/** Until when time has been counted. */
let countedTo = 0;
/** A lone timer is kept on time in a hidden window, where repeated ones come up to a minute late. */
let ring: number | undefined;

export const ftFmt = (seconds: number): string => {
  const whole = Math.max(0, Math.round(seconds));
  return `${pad(Math.floor(whole / 60))}:${pad(whole % 60)}`;
};

const FT_IC: Record<"play" | "pause" | "stop", IconName> = {
  play: "play",
  pause: "pause",
  stop: "square",
};

function ftClear(): void {
  clearInterval(FT.iv);
  clearTimeout(ring);
  FT.iv = ring = undefined;
}

/** The longest wait a browser takes; more would ring at once. */
const LONGEST_MS = 2 ** 31 - 1;

function setRing(): void {
  clearTimeout(ring);
  if (!FT.running || FT.mode !== "timer") return;
  const look = (): void => {
    ftTick();
    setRing();
  };
  ring = window.setTimeout(look, Math.min(FT.remain * 1000, LONGEST_MS));
}

/** Counts the time that has passed since the last look. */
function count(): void {
  const now = clock();
  const passed = Math.max(0, now - countedTo) / 1000;
  countedTo = now;
  if (!FT.running) return;
  if (FT.mode === "timer") FT.remain = Math.max(0, FT.remain - passed);
  else FT.elapsed += passed;
}

export function ftTick(): void {
  if (!FT.running) return;
  count();
  if (FT.mode === "timer" && FT.remain <= 0) ftComplete();
  else ftRenderPill();
}

export function ftStart(mode: Mode, minutes: number): void {
  ftClear();
  const total = mode === "timer" ? minutes * 60 : 0;
  Object.assign(FT, { mode, running: true, elapsed: 0, total, remain: total });
  countedTo = clock();
  void askNoticePermission();
  $("#focus-pill")?.removeAttribute("hidden");
  ftRenderPill();
  FT.iv = window.setInterval(ftTick, 1000);
  setRing();
}

export function ftToggle(): void {
  count();
  FT.running = !FT.running;
  setRing();
  ftRenderPill();
}

function ftComplete(): void {
  FT.running = false;
  FT.remain = 0;
  ftClear();
  ftBeep();
  const minutes = Math.round(FT.total / 60);
  ftNotify("집중 시간 종료 ⏱", `${minutes}분 집중 완료 — 잠깐 쉬어가세요`);
  toast(`집중 ${minutes}분 완료 — 수고했어요`);
  ftRenderPill();
}

export function ftStop(): void {
  count();
  FT.running = false;
  ftClear();
  $("#focus-pill")?.setAttribute("hidden", "");
  if (FT.mode === "watch" && FT.elapsed >= 1) toast(`스톱워치 종료 · ${ftFmt(FT.elapsed)} 기록`);
}

function label(done: boolean): string {
  if (done) return "완료 ✓";
  if (FT.mode === "watch") return "스톱워치";
  return FT.running ? "집중 중" : "일시정지";
}

let drawn = "";

/** Draws the buttons anew only when they change, so that a press and the focus outlast the second. */
function ftRenderPill(): void {
  const pill = $("#focus-pill");
  if (!pill) return;
  const { mode, running, remain, elapsed, total } = FT;
  const done = mode === "timer" && remain <= 0 && total > 0 && !running;
  const look = [mode, running, done].join();
  if (look !== drawn || !pill.firstChild) {
    const [name, sign] = running ? (["일시정지", FT_IC.pause] as const) : (["재개", FT_IC.play] as const);
    pill.classList.toggle("done", done);
    fill(
      pill,
      html`<span class="focus-t num"></span><span class="note">${label(done)}</span>
        ${!done && html`<button class="ib sm" type="button" title="${name}" data-toggle>${icon(sign)}</button>`}
        <button class="ib sm" type="button" title="종료" data-stop>${icon(FT_IC.stop)}</button>`,
    );
    $("[data-toggle]", pill)?.addEventListener("click", ftToggle);
    $("[data-stop]", pill)?.addEventListener("click", ftStop);
    drawn = look;
  }
  write($(".focus-t", pill), ftFmt(mode === "timer" ? remain : elapsed));
}

function ftBeep(): void {
  try {
    const audio = new AudioContext();
    const tone = audio.createOscillator();
    const volume = audio.createGain();
    const at = audio.currentTime;
    tone.frequency.value = 880;
    volume.gain.setValueAtTime(0.0001, at);
    volume.gain.exponentialRampToValueAtTime(0.25, at + 0.03);
    volume.gain.exponentialRampToValueAtTime(0.0001, at + 0.9);
    tone.connect(volume).connect(audio.destination);
    tone.start(at);
    tone.stop(at + 0.95);
    tone.onended = () => void audio.close();
  } catch {
    // The notice and the toast tell it without a sound.
  }
}

const ftNotify = (title: string, body: string): void => raiseNotice(title, body, "kovi-focus");

const MODES = [
  { value: "timer", label: "타이머 · 카운트다운" },
  { value: "watch", label: "스톱워치 · 카운트업" },
];
const MINUTES = [15, 25, 45, 60];
const USUAL_MINUTES = 25;

function focusModal(): void {
  let mode: Mode = "timer";
  let minutes = USUAL_MINUTES;
  const sheet = openModal(html`
    <h2 class="mdl-t">집중 타이머</h2>
    <p class="mdl-s">집중 시간을 정하면 끝났을 때 컴퓨터 알림으로 알려드려요</p>
    <span class="lbl">모드</span>${chips("focus-mode", MODES, mode)}
    <div data-time>
      <span class="lbl">집중 시간</span>
      <div class="row">
        ${chips(
          "focus-minutes",
          MINUTES.map((one) => ({ value: String(one), label: `${one}분` })),
          String(minutes),
        )}
        <input type="number" class="field sm grow" data-own min="1" max="180" step="any" placeholder="직접(분)" aria-label="직접(분)">
      </div>
    </div>
    <div class="mdl-f">
      ${closeButton("취소")}
      <button type="button" class="btn pri" data-start data-focus>시작</button>
    </div>`);
  const own = $<HTMLInputElement>("[data-own]", sheet);
  const start = (): void => {
    closeModal();
    ftStart(mode, Math.max(1, minutes));
  };
  wireOneChip(sheet, "focus-mode", (value) => {
    mode = value as Mode;
    $("[data-time]", sheet)?.toggleAttribute("hidden", mode === "watch");
  });
  wireOneChip(sheet, "focus-minutes", (value) => {
    minutes = Number(value);
    if (own) own.value = "";
  });
  own?.addEventListener("input", () => {
    if (!(own.valueAsNumber > 0)) return;
    minutes = own.valueAsNumber;
    clearChips(sheet, "focus-minutes");
  });
  own?.addEventListener("keydown", (event) => {
    if (!imeEnter(event)) return;
    // The focus goes back to the button that opened this, which the same key would press again.
    event.preventDefault();
    start();
  });
  $("[data-start]", sheet)?.addEventListener("click", start);
}

$("#focus-btn")?.addEventListener("click", focusModal);

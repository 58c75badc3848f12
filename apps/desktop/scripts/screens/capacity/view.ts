/*
 * Draws the capacity screen: totals for the team, then a card for each staff member with figures,
 * date habits, a load bar and short lists of work. `capacityView` reads each person's load once,
 * pairs it with the person, sorts the pairs and hands them to `totals` and `card`, so both show
 * the same numbers. `figures`, `habits`, `healthTag` and `whoText` also serve the person's sheet.
 * Nothing here changes the store.
 */
import type { Brand, Project, Staff, Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { PERMS, permOf } from "../../core/access";
import { DB } from "../../core/store";
import { daysFrom } from "../../domain/acts";
import { type Contacts, contactLog } from "../../domain/brands/contacts";
import { freshness } from "../../domain/brands/quiet";
import { projectDue } from "../../domain/projects/work";
import { dueMark, tEnd } from "../../domain/tasks/work";
import { type Capacity, capacities, HEALTH, type Health } from "../../domain/team/capacity";
import { FRESH_COLOR } from "../../pieces/brands";
import { av } from "../../pieces/people";
import { tag } from "../../pieces/tags";
import { screenHead } from "../../ui/drawing/screen-head";

/**
 * Rows that a list on a card shows at most.
 */
const SHOWN = 3;
/** Percent of the bar that one open task fills. */
const LOAD_PER_TASK = 14;

/**
 * These are names of CSS variables for the load bar, whereas `LOOK` holds classes for text.
 */
const COLOUR: Record<Health, string> = { ok: "green", warn: "orange", bad: "red" };
const LOOK: Record<Health, string> = { ok: "t-ok", warn: "t-warn", bad: "t-bad" };

export const healthTag = (health: Health): Markup => tag(HEALTH[health]);

export const whoText = ({ id, dept }: Staff): string => dotted(dept, PERMS[permOf(id)]);

/** Names and numbers side by side, red, orange or green where they say something. */
export const figures = (...all: readonly (readonly [name: string, value: string, look?: string])[]): Markup =>
  html`<dl class="evenly cap-n">${all.map(
    ([name, value, look = ""]) =>
      html`<div><dt class="stat-k">${name}</dt><dd class="cap-v ${look}">${value}</dd></div>`,
  )}</dl>`;

/**
 * A single overdue task is enough for red; zero gives an empty look, which `totals` also takes as
 * the sign to leave out its dot.
 */
const over = (count: number): string => (count ? LOOK.bad : "");

/** How reliably somebody keeps dates. */
export function habits({ kept, earlyDays, lateDays }: Capacity, withDays = false): Markup {
  const { earlyRate, lateRate, pushTotal, pushDays } = kept;
  // Days appear only on request and above zero: a rate of 45 with `earlyDays` 3 reads `45% (평균 3일
  // 전)` on the sheet and `45%` on the card.
  const days = (text: string, count: number): string => (withDays && count ? ` (${text})` : "");
  // The borders differ in kind. An early rate of exactly 40 is already green; a late rate of 15 is
  // still plain, 16 to 30 orange and 31 red; one or two postponements are orange and the third
  // turns red.
  return figures(
    [
      "조기 완료",
      `${earlyRate}%${days(`평균 ${earlyDays}일 전`, earlyDays)}`,
      earlyRate >= 40 ? LOOK.ok : "",
    ],
    [
      "지연 완료",
      `${lateRate}%${days(`평균 ${lateDays}일`, lateDays)}`,
      lateRate > 30 ? LOOK.bad : lateRate > 15 ? LOOK.warn : "",
    ],
    [
      "기한 연기",
      `${pushTotal}회${days(`총 ${pushDays}일`, pushDays)}`,
      pushTotal >= 3 ? LOOK.bad : pushTotal ? LOOK.warn : "",
    ],
  );
}

/**
 * Takes the name of a CSS variable without its dashes, such as `red`.
 */
const dot = (colour: string): Markup => html`<span class="dot" style="--k:var(--${colour})"></span>`;

/**
 * Shows the first `SHOWN` rows and, if a unit is given, how many are left: 5 tasks with the unit
 * `건` give three rows and `외 2건`. Without a unit no remainder is mentioned.
 */
const part = <T>(
  title: string,
  all: readonly T[],
  row: (one: T) => Markup,
  none: string,
  unit = "",
): Markup =>
  html`<div><h3 class="stat-k cap-h">${title}</h3>${
    all.length ? html`<ul>${all.slice(0, SHOWN).map(row)}</ul>` : html`<p class="note">${none}</p>`
  }${!!unit && all.length > SHOWN && html`<p class="note">외 ${all.length - SHOWN}${unit}</p>`}</div>`;

const line = (lead: Markup | false, name: string, about: string): Markup =>
  html`<li class="row keep cap-r">${lead}<span class="grow one">${name}</span><span class="note">${about}</span></li>`;

function taskLine(task: Task): Markup {
  const end = tEnd(task);
  // Days left until the end: -1 is red, 0 and 1 are orange, 2 and more take the accent. A task
  // without an end stays `undefined` rather than 0, which would make it look due today.
  const left = end ? dDiff(today(), end) : undefined;
  const colour = left === undefined ? "ink-3" : left < 0 ? "red" : left <= 1 ? "orange" : "accent";
  return line(dot(colour), task.text, dotted(dueMark(task).text, task.pushes > 0 && `${task.pushes}회 연기`));
}

const projectLine = (project: Project): Markup =>
  line(false, project.title, dotted(project.brand, projectDue(project).text));

/**
 * Takes the contact log first and returns the row function, because `part` hands its `row` nothing
 * but the brand to draw.
 */
const brandLine =
  (log: (id: string) => Contacts) =>
  ({ id, brand }: Brand): Markup => {
    const { last, count } = log(id);
    // Without a contact `days` is `undefined`, and `freshness` is asked with that too, so the dot
    // is chosen in the same way for brands nobody has contacted.
    const days = daysFrom(last?.at);
    const when = days === undefined ? "접촉 없음" : `${days}일 전`;
    return line(dot(FRESH_COLOR[freshness(days).look]), brand, `${when} · ${count}회`);
  };

type Loaded = readonly [person: Staff, load: Capacity];

function card([person, load]: Loaded, log: (id: string) => Contacts): Markup {
  const { open, overdue, progress, carried, projects, brands, health } = load;
  // Seven open tasks fill 98% of the bar; eight would make 112, so the width is capped at 100.
  const width = Math.min(100, open.length * LOAD_PER_TASK);
  // Both the card and the name inside it carry the `open` action: the card is a large target for
  // the pointer, and the button lets the keyboard reach it. A `progress` of `null` shows a dash,
  // to keep it apart from a real 0%.
  return html`<div class="card pad roomy tap" data-id="${person.id}" data-a="open">
    <span class="row keep">${av(person.id, "lg")}<span class="grow"><button type="button" class="it-t one" data-a="open">${person.name}</button><span class="it-s one">${whoText(person)}</span></span>${healthTag(health)}</span>
    ${figures(["진행 중", String(open.length)], ["기한 초과", String(overdue.length), over(overdue.length)], ["평균 진행률", progress === null ? "–" : `${progress}%`])}
    ${habits(load)}
    <div><span class="ends stat-k"><span>업무 부하</span><span>${open.length ? `${open.length}건 · 평균 ${carried}일 경과` : "여유 있음"}</span></span><span class="meter cap-m"><span class="meter-f" style="width:${width}%;--k:var(--${COLOUR[health]})"></span></span></div>
    ${part("지금 하고 있는 업무", open, taskLine, "진행 중인 업무 없음", "건")}
    ${part("맡고 있는 프로젝트", projects, projectLine, "담당 프로젝트 없음")}
    ${part("담당 광고주 · 접촉 상태", brands, brandLine(log), "담당 광고주 없음", "곳")}</div>`;
}

function totals(all: readonly Loaded[]): Markup {
  // Adds up one number from each person's load; the overloaded count uses it by turning a health
  // of `bad` into 1 and anything else into 0.
  const sum = (count: (load: Capacity) => number): number =>
    all.reduce((total, [, load]) => total + count(load), 0);
  const late = sum(({ overdue }) => overdue.length);
  const stat = (name: string, value: number, about: string, look = ""): Markup =>
    html`<div class="card stat"><div class="stat-k">${name}</div><div class="stat-v ${look}">${value}${!!look && html` <span class="dot urges" style="--k:var(--red)"></span>`}</div><div class="note">${about}</div></div>`;
  return html`<div class="stats">${stat(
    "진행 중 업무",
    sum(({ open }) => open.length),
    "팀 전체",
  )}${stat("기한 초과", late, "즉시 조치 필요", over(late))}${stat(
    "최근 7일 완료",
    sum(({ recent }) => recent.length),
    "팀 처리량",
  )}${stat(
    "과부하 인원",
    sum(({ health }) => Number(health === "bad")),
    "재분배 검토",
  )}</div>`;
}

/** Who has how much to do: those with the most that is over come first. */
export function capacityView(): Markup {
  // Called once for the whole draw; the function it returns is then asked for each person.
  const capacityOf = capacities();
  // Two overdue and one open come before one overdue and nine open; the open count decides only
  // between equals, and a full tie keeps the staff order. `map` makes a new array, so sorting
  // leaves `DB.staff` as it was.
  const all = DB.staff
    .map((person): Loaded => [person, capacityOf(person.id)])
    .sort(([, a], [, b]) => b.overdue.length - a.overdue.length || b.open.length - a.open.length);
  const log = contactLog();
  return html`${screenHead(
    "팀원 현황",
    "업무량 · 달성률 · 지연 성향을 한 화면에서 봅니다 — 카드를 누르면 담당 업무 전체가 열립니다",
    html`<button type="button" class="btn quiet out" data-xp="capacity">현황 CSV</button>`,
  )}
    ${totals(all)}<div class="cards cap-grid" style="--min:320px">${all.map((one) => card(one, log))}</div>`;
}

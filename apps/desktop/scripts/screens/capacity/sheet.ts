/*
 * Draws the sheet of one staff member: load figures and date habits, then lists of tasks, projects
 * and brands, with a button for assigning more work. `capSheet` hands `view` and the wiring to
 * `recordSheet`. `view` takes one capacity reading for the person and passes its lists to `part`
 * or `whenAny`, whose rows are built by `line`. Figures, habits and the health tag come from the
 * screen's own view module, so a card and its sheet judge by the same thresholds.
 */
import type { Brand, Staff, Task } from "../../../../../contracts";
import { addDays, today } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { hooks } from "../../core/hooks";
import { daysFrom } from "../../domain/acts";
import { type Contacts, contactLog } from "../../domain/brands/contacts";
import { QUIET_DAYS } from "../../domain/brands/quiet";
import { projectDue } from "../../domain/projects/work";
import { dueMark, rangeTxt } from "../../domain/tasks/work";
import { capacityOf, daysLate } from "../../domain/team/capacity";
import { STAGES, type Word } from "../../domain/words";
import { av } from "../../pieces/people";
import { recordSheet } from "../../pieces/record-sheet";
import { tag } from "../../pieces/tags";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal } from "../../ui/layers/sheet";
import { figures, habits, healthTag, whoText } from "./view";

const EARLY_SHOWN = 5;

/**
 * Rows given as a string become a sentence in place of the list. The count is handed over apart
 * from the rows because `whenAny` may shorten them: with 8 early tasks the heading says 8 above
 * five rows.
 */
const part = (title: string, count: number, rows: readonly Markup[] | string): Markup =>
  html`<section class="part beside"><header class="part-h"><h3 class="part-t">${title}${count > 0 && html` <span class="sec-n">${count}</span>`}</h3></header>
    ${typeof rows === "string" ? html`<p class="nil">${rows}</p>` : html`<ul>${rows}</ul>`}</section>`;
/** Parts that would say nothing are left out. */
const whenAny = (title: string, all: readonly Task[], row: (task: Task) => Markup, most = all.length) =>
  all.length ? part(title, all.length, all.slice(0, most).map(row)) : nothing;

const line = (name: string, ...about: (Markup | string | false)[]): Markup =>
  html`<li class="row keep cap-r"><span class="grow one">${name}</span>${about.map((one) => (typeof one === "string" ? html`<span class="note">${one}</span>` : one))}</li>`;

/** Which days it was moved from and to is known only in the window in which that happened. */
function pushedLine({ text, pushes, pushDays, pushLog }: Task): Markup {
  // Only the newest move is spelled out, while the tag takes its number from `pushes`; without a
  // log the dates drop out and the tag stays.
  const last = pushLog?.at(-1);
  return line(
    text,
    !!last && `${last.from} → ${last.to}`,
    html`<span class="tag warn">${pushes}회${pushDays > 0 && ` · ${pushDays}일`}</span>`,
  );
}

function openLine(task: Task): Markup {
  const range = rangeTxt(task);
  const percent = task.prog || 0;
  return line(
    task.text,
    range ? `${range} · ${dueMark(task).text}` : "기한 미지정",
    html`<span class="prog" style="--p:${percent}%"><span class="prog-b"></span><span class="prog-n">${percent}%</span></span>`,
  );
}

function brandLine({ brand, stage }: Brand, { last, count }: Contacts): Markup {
  const days = daysFrom(last?.at);
  // A last contact 6 days ago is ok, 7 days no longer is, and bad begins on day `QUIET_DAYS`
  // itself. No contact at all gets its own words and no colour.
  const when: Word =
    days === undefined
      ? ["기록 없음", ""]
      : [`${days}일 전`, days < 7 ? "ok" : days < QUIET_DAYS ? "warn" : "bad"];
  return line(brand, last?.title || "접촉 기록 없음", tag(STAGES[stage]), tag(when), `${count}회`);
}

function view(person: Staff): Markup {
  const load = capacityOf(person.id);
  const { open, overdue, recent, kept, projects, brands, health } = load;
  const log = contactLog();
  // `daysLate` is negative for a task finished early, so -3 is turned round to read as 3 days
  // before. The part for open tasks stays even when empty and says so in a sentence; the other
  // parts vanish.
  return html`<header class="row keep">${av(person.id, "lg")}<div class="grow"><h2 class="mdl-t">${person.name}</h2><p class="note">${whoText(person)}</p></div>${healthTag(health)}</header>
    <div class="col below">${figures(["진행 중", String(open.length)], ["기한 초과", String(overdue.length), overdue.length ? "t-bad" : ""], ["7일 완료", String(recent.length)])}${habits(load, true)}</div>
    ${whenAny("기한을 미룬 업무", kept.pushed, pushedLine)}
    ${whenAny("마감 전에 끝낸 업무", kept.early, (task) => line(task.text, `${-daysLate(task)}일 전 완료`), EARLY_SHOWN)}
    ${whenAny("기한 초과", overdue, (task) => line(task.text, html`<span class="soon">${dueMark(task).text}</span>`))}
    ${part("진행 중 업무", open.length, open.length ? open.map(openLine) : "진행 중인 업무가 없습니다")}
    ${
      projects.length > 0 &&
      part(
        "담당 프로젝트",
        projects.length,
        projects.map((project) => line(project.title, project.brand, projectDue(project).text)),
      )
    }
    ${
      brands.length > 0 &&
      part(
        "담당 광고주",
        brands.length,
        brands.map((brand) => brandLine(brand, log(brand.id))),
      )
    }
    <footer class="mdl-f">${closeButton()}${hooks.taskModal && html`<button type="button" class="btn pri" data-a="assign">업무 배정</button>`}</footer>`;
}

/**
 * Days from today to the due date that the task form starts with: work assigned on the 10th is due
 * on the 12th.
 */
const USUAL_DAYS = 2;

/** All that a person has to do, and the way to give them more. */
export const capSheet = (id: string): void =>
  void recordSheet("staff", id, {
    view,
    wire: (root, _, signal) =>
      wireActions(
        root,
        {
          assign() {
            // Closes this sheet first, so that the closing cannot hit the task form opened next.
            closeModal();
            // The due date is worked out at the press, so a sheet left open past midnight still
            // counts from the right day.
            hooks.taskModal?.(null, { owner: id, due: addDays(today(), USUAL_DAYS) });
          },
        },
        signal,
      ),
  });

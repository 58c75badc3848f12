/*
 * Replaces staff, advertisers, log and tasks in the store with generated ones, draws home once and
 * returns the times of its redraws. The records refer to each other by ids built from their
 * position, so the counts passed in also bound the ids that may be used.
 */
import { addDays, today } from "../../../apps/desktop/scripts/base/dates";
import { $ } from "../../../apps/desktop/scripts/base/dom";
import { newStaff } from "../../../apps/desktop/scripts/core/people";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newTask } from "../../../apps/desktop/scripts/core/tasks";
import { newRecord } from "../../../contracts/new-record";
import { timeRedraws } from "./redraws";

const MINUTE_MS = 60_000;
const COLOURS = ["#0071e3", "#30a46c", "#f07f26", "#8e4ec6"];

interface Sizes {
  brands: number;
  acts: number;
  tasks: number;
  people: number;
}

/** A large company after some years: everybody has work, and half of the advertisers were left alone for a while. */
export function redrawHome({ brands, acts, tasks, people }: Sizes) {
  const many = <T>(count: number, make: (at: number) => T): T[] =>
    Array.from({ length: count }, (_, at) => make(at));
  // The person behind `S.me` stays, because some of the tasks below are given to that id.
  DB.staff = [
    ...DB.staff.filter(({ id }) => id === S.me),
    ...many(people, (at) => newStaff({ id: `p${at}`, name: `김예시${at}`, color: COLOURS[at % 4] ?? "" })),
  ];
  DB.crm = many(brands, (at) => newRecord("crm", { id: `b${at}`, brand: `보람상점 ${at}호점` }));
  const now = Date.now();
  // Entries run from the oldest to the newest, a minute apart, the last one a minute ago. Steps of
  // 7 scatter them: entries 0, 1 and 2 go to `b0`, `b7` and `b14`.
  DB.acts = many(acts, (at) =>
    newRecord("acts", {
      id: `a${at}`,
      type: "call",
      title: "유선 통화",
      by: `p${at % people}`,
      crm: `b${(at * 7) % brands}`,
      at: new Date(now - (acts - at) * MINUTE_MS).toISOString(),
    }),
  );
  DB.tasks = many(tasks, (at) => {
    // Due dates run from 20 days ago to 39 days ahead. Tasks 0, 10, 20 and so on belong to `S.me`.
    const due = addDays(today(), (at % 60) - 20);
    const owner = at % 10 ? `p${at % people}` : S.me;
    return newTask({ text: `${at}번째 촬영 콘티 확인`, owner, start: due, due, shared: true });
  });
  S.route = "dash";
  render();
  return timeRedraws(() => $("#view")?.innerHTML ?? "");
}

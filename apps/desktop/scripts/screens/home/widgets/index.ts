import type { Markup } from "../../../base/html";
import type { WidgetKey } from "../layout";
import { activity } from "./activity";
import { calendar } from "./calendar";
import { deadlines } from "./deadlines";
import { followUp } from "./follow-up";
import { myTasks } from "./my-tasks";
import { progress } from "./progress";
import { publishing } from "./publishing";
import { requests } from "./requests";
import { roster } from "./roster";
import { team } from "./team";
import { todaysTasks } from "./today";

/** What each widget shows, by the columns and rows that it has. */
export const W_RENDER: Readonly<Record<WidgetKey, (cols: number, rows: number) => Markup>> = {
  deadline: deadlines,
  focus: progress,
  mytasks: myTasks,
  cal: calendar,
  act: activity,
  crmw: followUp,
  queue: publishing,
  reqlog: requests,
  rosterw: roster,
  quickw: todaysTasks,
  teamprog: team,
};

import type { Inquiry, Notice, Project, Task } from "../../../../contracts";
import { ago, clock, dayOf, dDiff, KO_DAY, newerFirst, today } from "../base/dates";
import { dotted } from "../base/korean";
import { isPM } from "../core/access";
import { isMember, personName } from "../core/people";
import { unread } from "../core/records/save";
import type { Route } from "../core/routes";
import { DB, S } from "../core/store";
import { isOnHold } from "../domain/brands/brands";
import { type QuietBrand, quietBrands } from "../domain/brands/quiet";
import { ddTxt, tEnd } from "../domain/tasks/work";
import { isBridgeInq } from "../domain/words";
import { briefIsSeen, briefSeenAll } from "./briefing-marks";
import { inquiryWords, newInquiries, unreadNotes } from "./notices";

/** What wants the person's attention today, less what they put aside. */
export interface Briefing {
  overdue: Task[];
  dueNow: Task[];
  projs: Project[];
  follow: QuietBrand[];
  newNotes: Notice[];
  newInq: Inquiry[];
  total: number;
}

const daysTo = (day: string | null): number => (day ? dDiff(today(), day) : Number.NaN);
const daysLeft = (task: Task): number => daysTo(tEnd(task));

const itemId = {
  task: ({ id }: Task) => `task:${id}`,
  proj: ({ id }: Project) => `proj:${id}`,
  crm: ({ brand }: QuietBrand) => `crm:${brand.id}`,
  note: ({ id, title }: Notice) => `note:${id || title}`,
  inq: ({ id }: Inquiry) => `inq:${id}`,
};

export function briefing(): Briefing {
  const marks = briefSeenAll();
  const open = <Item>(items: readonly Item[], id: (item: Item) => string): Item[] =>
    items.filter((item) => !briefIsSeen(id(item), marks));
  const everything = isPM();
  const mine = (who: string | null): boolean => everything || who === S.me;

  const tasks = DB.tasks
    .filter((task) => !task.done && tEnd(task) && isMember(task, S.me))
    .sort((a, b) => daysLeft(a) - daysLeft(b));
  const projects = DB.projects
    .filter(({ status, assignee, due }) => status !== "done" && mine(assignee) && daysTo(due) <= 2)
    .sort((a, b) => daysTo(a.due) - daysTo(b.due));
  const brands = DB.crm.filter((brand) => !isOnHold(brand) && mine(brand.owner));

  const lists = {
    overdue: open(
      tasks.filter((task) => daysLeft(task) < 0),
      itemId.task,
    ),
    dueNow: open(
      tasks.filter((task) => [0, 1].includes(daysLeft(task))),
      itemId.task,
    ),
    projs: open(projects, itemId.proj),
    // Without the log every advertiser would seem forgotten.
    follow: open(unread().includes("acts") ? [] : quietBrands(brands), itemId.crm),
    newNotes: open(unreadNotes().sort(newerFirst), itemId.note),
    newInq: open(newInquiries().sort(newerFirst), itemId.inq),
  };
  return { ...lists, total: Object.values(lists).reduce((total, list) => total + list.length, 0) };
}

export interface BriefingCard {
  id: string;
  title: string;
  line: string;
  go: Route;
  /** Its words may stand nowhere else, and are shown whole. */
  isWhole?: true;
}

export interface Section {
  title: string;
  color: string;
  cards: BriefingCard[];
}

const inquiryCard = (inquiry: Inquiry): BriefingCard => {
  const { from, about } = inquiryWords(inquiry);
  return {
    id: itemId.inq(inquiry),
    title: isBridgeInq(inquiry) ? `브릿지 지원 · ${from}` : from,
    line: dotted(about, dayOf(inquiry.at)),
    go: "crm",
  };
};

const overdueCard = (task: Task): BriefingCard => {
  const late = `${tEnd(task)} 마감 · ${ddTxt(daysLeft(task))}`;
  return {
    id: itemId.task(task),
    title: task.text,
    line: task.pushes ? `${late} · ${task.pushes}회 연기` : late,
    go: "tasks",
  };
};

const dueCard =
  (when: string) =>
  (task: Task): BriefingCard => ({
    id: itemId.task(task),
    title: task.text,
    line: `${when} · 진행 ${task.prog || 0}%`,
    go: "tasks",
  });

const projectCard = (project: Project): BriefingCard => {
  const { title, brand, due } = project;
  return { id: itemId.proj(project), title, line: `${brand} · ${due} · ${ddTxt(daysTo(due))}`, go: "sched" };
};

const quietCard = (quiet: QuietBrand): BriefingCard => ({
  id: itemId.crm(quiet),
  title: quiet.brand.brand,
  line:
    quiet.days === undefined
      ? "접촉 기록 없음"
      : `${quiet.days}일째 무접촉 · 담당 ${personName(quiet.brand.owner)}`,
  go: "crm",
});

const noteCard = (note: Notice): BriefingCard => ({
  id: itemId.note(note),
  title: note.title,
  line: dotted(note.desc, ago(note.at)),
  go: (note.go || "tasks") as Route,
  isWhole: true,
});

export function briefingSections({ newInq, overdue, dueNow, projs, follow, newNotes }: Briefing): Section[] {
  const dueToday = dueNow.filter((task) => tEnd(task) === today());
  const dueTomorrow = dueNow.filter((task) => tEnd(task) !== today());
  const sections: Section[] = [
    {
      title: newInq.some(isBridgeInq) ? "새 문의" : "새 광고 문의",
      color: "--green",
      cards: newInq.map(inquiryCard),
    },
    { title: "기한 초과", color: "--red", cards: overdue.map(overdueCard) },
    { title: "오늘 마감", color: "--orange", cards: dueToday.map(dueCard("오늘 마감")) },
    { title: "내일 마감", color: "--orange", cards: dueTomorrow.map(dueCard("내일 마감")) },
    { title: "임박한 프로젝트", color: "--purple", cards: projs.map(projectCard) },
    { title: "팔로업 필요 광고주", color: "--teal", cards: follow.map(quietCard) },
    { title: "새 알림", color: "--accent-text", cards: newNotes.map(noteCard) },
  ];
  return sections.filter(({ cards }) => cards.length);
}

export const briefingDay = (): string =>
  `${today().replaceAll("-", ".")} ${KO_DAY[new Date(clock()).getDay()]}요일 브리핑`;

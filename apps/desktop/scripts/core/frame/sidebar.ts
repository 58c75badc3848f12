import type { Project, Task } from "../../../../../contracts";
import { listIn } from "../../../../../contracts/values";
import { dDiff, today } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { type IconName, icon } from "../../ui/drawing/icons";
import { redraw } from "../../ui/drawing/redraw";
import { isPM, MENU_LABEL, routeHidden } from "../access";
import { hooks } from "../hooks";
import { isMember } from "../people";
import { drawnAlong, isOpen } from "../render";
import type { Route } from "../routes";
import { DB, S, savePrefs } from "../store";

interface MenuItem {
  key: Route;
  label: string;
  icon: IconName;
}
interface MenuGroup {
  group: string;
}

const item = (key: keyof typeof MENU_LABEL, icon: IconName): MenuItem => ({
  key,
  label: MENU_LABEL[key],
  icon,
});

/** The main menu: a heading, then its entries. Screens without one are reached from other screens. */
export const NAV: readonly (MenuGroup | MenuItem)[] = [
  { group: "내 일" },
  item("dash", "house"),
  item("sketch", "pen-tool"),
  item("tasks", "square-check"),
  item("sched", "calendar"),
  { group: "업무 도구" },
  item("mail", "mail"),
  item("sms", "message-circle"),
  item("crm", "users"),
  item("prop", "file-text"),
  item("files", "folder"),
  { group: "우리 회사" },
  item("channels", "tv"),
  item("campaign", "chart-line"),
  item("inf", "user-check"),
  item("mag", "layout-grid"),
  item("upload", "upload"),
  { group: "관리" },
  item("roster", "calendar-clock"),
  item("guide", "book-open-text"),
  item("capacity", "chart-column"),
  item("staff", "user-minus"),
  item("master", "database"),
];

export const menuItems = NAV.filter((entry): entry is MenuItem => "key" in entry);

/** Menus as the sidebar groups them; those without an entry there come last. */
export function menuGroups<Menu extends Route>(menus: readonly Menu[]): { name: string; menus: Menu[] }[] {
  const rest = new Set<Route>(menus);
  const groups: { name: string; menus: Menu[] }[] = [];
  for (const entry of NAV) {
    if ("group" in entry) groups.push({ name: entry.group, menus: [] });
    else if (rest.delete(entry.key)) groups.at(-1)?.menus.push(entry.key as Menu);
  }
  groups.push({ name: "그 밖에", menus: [...rest] as Menu[] });
  return groups.filter((group) => group.menus.length);
}

/** A PM finds the whole team on that screen, everybody else their own profile. */
export const staffMenuName = (): string => (isPM() ? "팀 / 권한" : "내 프로필");
export const menuName = ({ key, label }: Omit<MenuItem, "icon">): string =>
  key === "staff" ? staffMenuName() : label;

/** What the person folded away on this device. A taste, never a right: the screens still open. */
export const navHidden = (): readonly string[] => listIn(S.navHide[S.me]);
export const navIsHidden = (route: Route): boolean => navHidden().includes(route);

export function setNavHidden(routes: readonly string[] | null | undefined): void {
  if (routes?.length) S.navHide[S.me] = [...routes];
  else delete S.navHide[S.me];
  savePrefs();
}

/** A plain loop, as it runs over thousands of tasks at every draw. */
function openWork(): number {
  const { me } = S;
  let open = 0;
  for (const task of DB.tasks) if (!task.done && isMember(task, me)) open++;
  for (const { to, status } of DB.taskreqs) if (to === me && status === "wait") open++;
  return open;
}

export function navBadge(route: Route): Markup {
  const count = route === "tasks" ? openWork() : 0;
  return count ? html`<span class="count">${count}</span>` : nothing;
}

type InboxItem =
  { kind: "proj"; record: Project; days: number } | { kind: "task"; record: Task; days: number };

/** The person's open work, nearest due date first. Projects without one stand last, infinitely far away. */
export function inboxItems(): InboxItem[] {
  const now = today();
  const left = (due: string | null): number => (due ? dDiff(now, due) : Number.POSITIVE_INFINITY);
  const projects = DB.projects
    .filter(({ assignee, status }) => assignee === S.me && status !== "done")
    .map((record) => ({ kind: "proj" as const, record, days: left(record.due) }));
  const tasks = DB.tasks
    .filter((task) => task.due && !task.done && isMember(task, S.me))
    .map((record) => ({ kind: "task" as const, record, days: left(record.due) }));
  return [...projects, ...tasks].sort((a, b) => (a.days === b.days ? 0 : a.days - b.days));
}

/** The present screen stays listed even when it was folded away: one always sees where one is. */
const isListed = ({ key }: MenuItem): boolean =>
  isOpen(key) && !routeHidden(key) && (key === S.route || !navIsHidden(key));

function menuButton(item: MenuItem): Markup {
  const name = menuName(item);
  const current = item.key === S.route ? html` aria-current="page"` : nothing;
  return html`<button class="menu-i" type="button" data-route="${item.key}" title="${name}"${current}>
    ${icon(item.icon)}${name}${navBadge(item.key)}
  </button>`;
}

function menu(): Markup {
  const parts: Markup[] = [];
  let heading: MenuGroup | undefined;
  for (const entry of NAV) {
    if ("group" in entry) heading = entry;
    else if (isListed(entry)) {
      // The heading comes with the first entry listed under it, or not at all.
      if (heading) parts.push(html`<div class="menu-g">${heading.group}</div>`);
      heading = undefined;
      parts.push(menuButton(entry));
    }
  }
  return html`${parts}`;
}

let shown = "";
let shownRoute: Route | undefined;

function drawMenu(): void {
  const nav = $("#nav");
  const markup = menu();
  if (!nav || (nav.firstChild && markup.text === shown)) return;
  shown = markup.text;
  redraw(nav, markup);
  // The menu shows the present screen, also when another way has led there.
  if (shownRoute !== S.route) $("[aria-current]", nav)?.scrollIntoView({ block: "nearest" });
  shownRoute = S.route;
}

// The count of open work changes with the records, so the menu is looked after at each draw.
drawnAlong.add(drawMenu);

export function renderNav(): void {
  drawMenu();
  hooks.refreshBell?.();
}

import { fileSight, routeHidden } from "../core/access";
import { menuItems, menuName } from "../core/frame/sidebar";
import { hooks } from "../core/hooks";
import { go } from "../core/navigation";
import { staffOf } from "../core/people";
import { isOpen } from "../core/render";
import { DB } from "../core/store";
import { PLATS, PROP_STATUS, STAGES } from "../domain/words";
import { openBrand, openDoc, openProject } from "./open-record";

/** Something that can be done from every screen, as the palette lists it. */
export interface Command {
  icon: string;
  label: string;
  /** Stands beside the label and is searched with it. */
  keywords: string;
  perform(): void;
}

const words = (...parts: (string | false | null | undefined)[]): string =>
  parts.map((part) => part || "").join(" · ");

function* menus(): Generator<Command> {
  for (const item of menuItems)
    if (isOpen(item.key) && !routeHidden(item.key))
      yield { icon: "⌘", label: menuName(item), keywords: "이동", perform: () => void go(item.key) };
}

function* projects(): Generator<Command> {
  if (!isOpen("sched")) return;
  for (const { id, title, brand, assignee } of DB.projects)
    yield {
      icon: "🎬",
      label: title,
      keywords: words("프로젝트", brand, staffOf(assignee).name),
      perform: () => openProject(id),
    };
}

function* brands(): Generator<Command> {
  if (!isOpen("crm")) return;
  for (const { id, brand, kind, stage, owner } of DB.crm)
    yield {
      icon: kind === "client" ? "⭐" : "🎯",
      label: brand,
      keywords: words("고객관리", STAGES[stage]?.[0], staffOf(owner).name),
      perform: () => openBrand(id),
    };
}

function* files(): Generator<Command> {
  if (!isOpen("files")) return;
  const sees = fileSight();
  for (const file of DB.files)
    if (sees(file))
      yield {
        icon: file.glyph || (file.type === "folder" ? "📁" : "📄"),
        label: file.name,
        keywords: "파일함",
        perform: () => hooks.openInFileBox?.(file.id),
      };
}

function* people(): Generator<Command> {
  if (!isOpen("staff")) return;
  for (const { id, name, role } of DB.staff)
    yield { icon: "👤", label: name, keywords: words(id, role), perform: () => void go("staff") };
}

function* tasks(): Generator<Command> {
  if (!isOpen("tasks")) return;
  for (const { text, owner, due, done } of DB.tasks)
    if (!done)
      yield {
        icon: "✅",
        label: text,
        keywords: `${words("업무", staffOf(owner).name)}${due ? ` · ${due}` : ""}`,
        perform: () => void go("tasks"),
      };
}

function* proposals(): Generator<Command> {
  if (!isOpen("crm") || !isOpen("prop")) return;
  for (const { id, brand, status, blocks } of DB.proposals)
    yield {
      icon: "📄",
      label: `${brand || "미지정"} 제안서`,
      keywords: words(PROP_STATUS[status]?.[0], `${blocks?.length ?? 0}편`),
      perform: () => openDoc("proposal", id),
    };
}

function* channels(): Generator<Command> {
  if (!isOpen("channels")) return;
  for (const { name, plat } of DB.channels)
    yield {
      icon: "📺",
      label: name,
      keywords: words("채널", PLATS[plat]?.n),
      perform: () => void go("channels"),
    };
}

/** Every command the present person has now, source by source, the nearest first: screens, then what they hold. */
export const commands = (): Generator<Command>[] =>
  [menus, projects, brands, files, people, tasks, proposals, channels].map((source) => source());

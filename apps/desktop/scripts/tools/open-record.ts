import { hooks } from "../core/hooks";
import { goAfter } from "../core/navigation";
import { render } from "../core/render";
import type { Route } from "../core/routes";
import { find, S } from "../core/store";
import { forgetDocJustMade } from "./doc-guard";

/** A screen needs a moment to settle before a record's sheet opens over it. */
const SETTLE_MS = 60;

/** Moves to a screen and goes on there, unless the person ended up somewhere else. */
function goThen(route: Route, next: () => void): void {
  void goAfter(route, (shown) => {
    if (shown === route) next();
  });
}

export const openBrand = (id: string): void =>
  goThen("crm", () => void setTimeout(() => hooks.crmSheet?.(id), SETTLE_MS));

/** The list of inquiries, and over it the one asked for while it is still there. */
export const openInquiries = (id?: string): void =>
  goThen("crm", () => {
    S.crmFilt = "inq";
    render();
    if (find("inquiries", id)) setTimeout(() => hooks.inqSheet?.(id ?? ""), SETTLE_MS);
  });

export const openProposal = (id: string): void =>
  goThen("prop", () => {
    forgetDocJustMade();
    S.prop = id;
    render();
  });

export const openProject = (id: string): void =>
  goThen("sched", () => void setTimeout(() => hooks.projSheet?.(id), SETTLE_MS));

/** The file box with the folder open, or with the one that holds the file. */
export const openInFileBox = (id: string): void =>
  goThen("files", () => {
    const file = find("files", id);
    if (!file) return;
    S.dir = (file.type === "folder" ? file.id : file.parent) ?? undefined;
    render();
  });

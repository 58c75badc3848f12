import { type DocKind, hooks } from "../core/hooks";
import { goAfter, openOver, SETTLE_MS } from "../core/navigation";
import { render } from "../core/render";
import type { Route } from "../core/routes";
import { find, S } from "../core/store";
import { mailTab, showMailTab } from "../domain/sending/mail-tabs";
import { forgetDocJustMade } from "./doc-guard";

/** Moves to a screen and goes on there, unless the person ended up somewhere else. */
function goThen(route: Route, next: () => void): void {
  void goAfter(route, (shown) => {
    if (shown === route) next();
  });
}

export const openBrand = (id: string): void => void openOver("crm", () => hooks.crmSheet?.(id));

/** The list of inquiries, and over it the one asked for while it is still there. */
export const openInquiries = (id?: string): void =>
  goThen("crm", () => {
    S.crmFilt = "inq";
    render();
    if (find("inquiries", id)) setTimeout(() => hooks.inqSheet?.(id ?? ""), SETTLE_MS);
  });

/** Where each kind of document is written, and what names the open one. */
const DESKS = {
  script: { route: "script", open: "script" },
  proposal: { route: "prop", open: "prop" },
  contract: { route: "contract", open: "contract" },
} as const satisfies Record<DocKind, { route: Route; open: keyof typeof S }>;

/** Opens a document on its screen. One just made is marked as such by `begin`, once the last one has been left. */
export function openDoc(kind: DocKind, id: string, begin = forgetDocJustMade): void {
  const { route, open } = DESKS[kind];
  goThen(route, () => {
    begin();
    S[open] = id;
    render();
  });
}

/**
 * The mail screen: the conversation with one advertiser, or one mail to several. Documents go with the latter alone;
 * without anybody named it keeps whom it has.
 */
export const openMail = (ids: readonly string[], { documents = false } = {}): void =>
  goThen("mail", () => {
    showMailTab(documents || ids.length > 1 ? "bulk" : "chat");
    if (ids.length) S.mailTo = [...ids];
    // Addresses typed for another mail would get this one too. Conversations are no recipients.
    if (ids.length && mailTab() === "bulk") S.mailDirect = [];
    render();
  });

export const openProject = (id: string): void => void openOver("sched", () => hooks.projSheet?.(id));

/** The file box with the folder open, or with the one that holds the file. */
export const openInFileBox = (id: string): void =>
  goThen("files", () => {
    const file = find("files", id);
    if (!file) return;
    S.dir = (file.type === "folder" ? file.id : file.parent) ?? undefined;
    render();
  });

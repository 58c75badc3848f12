import { $ } from "../../base/dom";
import { mailTab } from "../../domain/sending/mail-tabs";
import { followMails } from "../../domain/sending/never-left";
import { wireActions } from "../../ui/hand/actions";
import { wireListKeys } from "../../ui/lists/list-keys";
import { wireLongLists } from "../../ui/lists/long-list";
import { wireBulk } from "./bulk";
import { wireChat } from "./chat";
import { listActions, wireSearch } from "./list";
import { readMailboxOnce, syncMailbox } from "./mailbox";
import { newMailModal } from "./recipient-dialogs";
import { syncRecommendedDraft } from "./recommended";
import { wireTabs } from "./tabs";

export function wireMail(view: HTMLElement, signal: AbortSignal): void {
  const tab = mailTab();
  wireTabs(signal);
  const list = $(".mc-side", view);
  if (list) wireSearch(list, signal);
  wireLongLists(view);
  wireListKeys($("#m-list", view), `mail-${tab}`, signal);
  const both = { sync: () => void syncMailbox(), "new-mail": newMailModal };
  wireActions(view, { ...listActions(tab, syncRecommendedDraft), ...both }, signal);
  if (tab === "bulk") wireBulk(view, signal);
  else wireChat(view, signal);
  readMailboxOnce();
  followMails();
}

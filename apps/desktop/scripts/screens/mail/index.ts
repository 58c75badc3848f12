import "./mail.css";
import { $ } from "../../base/dom";
import type { Markup } from "../../base/html";
import { VIEWS, WIRE } from "../../core/render";
import { type MailTab, mailTab } from "../../domain/sending/mail-tabs";
import { wireActions } from "../../ui/actions";
import { wireListKeys } from "../../ui/list-keys";
import { wireLongLists } from "../../ui/long-list";
import { bulkView, wireBulk } from "./bulk";
import { chatMailHTML, wireChat } from "./chat";
import { listActions, wireSearch } from "./list";
import { readMailboxOnce, syncMailbox } from "./mailbox";
import { newMailModal } from "./recipient-dialogs";
import { syncRecommendedDraft } from "./recommended";
import { wireTabs } from "./tabs";

interface Part {
  view(): Markup;
  wire(view: HTMLElement, signal: AbortSignal): void;
}

/** Each tab draws the whole screen, its heading included. What both have is bound here. */
const TABS: Record<MailTab, Part> = {
  chat: { view: chatMailHTML, wire: wireChat },
  bulk: { view: bulkView, wire: wireBulk },
};

VIEWS.mail = () => TABS[mailTab()].view();

WIRE.mail = (view, signal) => {
  wireTabs();
  const list = $(".mc-side", view);
  if (list) wireSearch(list, signal);
  wireLongLists(view);
  wireListKeys($("#m-list", view), `mail-${mailTab()}`, signal);
  const both = { sync: () => void syncMailbox(), "new-mail": newMailModal };
  wireActions(view, { ...listActions(mailTab(), syncRecommendedDraft), ...both }, signal);
  TABS[mailTab()].wire(view, signal);
  readMailboxOnce();
};

import { device } from "../../base/device";
import { find, S } from "../../core/store";
// Declares whom the mail being written goes to.
import "./draft";
import { applyTemplatePriceMode } from "./templates";

/** An address that no advertiser has. The label stands in for the brand. */
export interface DirectEntry {
  id: string;
  email: string;
  label: string;
}

export type MailTab = "chat" | "bulk";

declare module "../../core/store" {
  interface UiState {
    /** Typed and pasted addresses of the tab on show. */
    mailDirect?: DirectEntry[];
    /** Who is chosen in the other tab: one never slips into the other's list. */
    mailChatTo?: string[];
    mailChatDirect?: DirectEntry[];
    mailBulkTo?: string[];
    mailBulkDirect?: DirectEntry[];
  }
}

const KEY = "kvos_mail_tab";

/** Conversations, or one mail to many. This device remembers which. */
export function mailTab(): MailTab {
  S.mailTab ??= device.text(KEY) === "bulk" ? "bulk" : "chat";
  return S.mailTab;
}

/** Moves to a tab of the mail screen, which finds its own people again. The caller draws. */
export function showMailTab(tab: MailTab): void {
  if (mailTab() === tab) return;
  const { mailTo = [], mailDirect = [] } = S;
  if (tab === "chat") {
    Object.assign(S, { mailBulkTo: mailTo, mailBulkDirect: mailDirect });
    Object.assign(S, { mailTo: [...(S.mailChatTo ?? [])], mailDirect: [...(S.mailChatDirect ?? [])] });
  } else {
    Object.assign(S, { mailChatTo: mailTo, mailChatDirect: mailDirect });
    Object.assign(S, { mailTo: [...(S.mailBulkTo ?? [])], mailDirect: [...(S.mailBulkDirect ?? [])] });
    applyTemplatePriceMode(find("templates", S.mailTpl));
  }
  S.mailTab = tab;
  device.setText(KEY, tab);
}

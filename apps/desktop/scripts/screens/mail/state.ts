import type { MailTemplate } from "../../../../../contracts";
import type { MailboxItem } from "../../../backend/commands-sending";
import type { MailFile } from "../../domain/sending/draft";
import type { DirectEntry } from "../../domain/sending/mail-tabs";

export interface Words {
  subject: string;
  body: string;
}

/** What somebody writes, and the template it began with as that read then: it may have been mended since. */
export interface Written extends Words {
  from?: Pick<MailTemplate, "id" | "subject" | "body"> | undefined;
}

/** A half-written message. Each conversation has its own. */
export interface ChatDraft extends Written {
  files: MailFile[];
  /** Colleagues who get a copy. Until somebody has chosen, that is oneself. */
  cc?: string[];
  /** Whom it was last written to. */
  to?: DirectEntry;
}

declare module "../../core/store" {
  interface UiState {
    /** Drafts of the conversations, by advertiser or by the address that nobody has. */
    mailDrafts?: Record<string, ChatDraft>;
    /** The one that is open. */
    mailChatDraft?: ChatDraft;
    /** What many are to get; none until it is first shown. */
    mailDraft?: Written | undefined;
    /** What is searched for in the list of either tab. */
    mailQ?: string;
    /** What is being typed to add somebody to the mail to many. */
    mailAdd?: string;
    /** Whom mail to many is offered. */
    mailAudience?: "lead" | "never" | "all";
    /** The company's mailbox as it was last read. */
    mailInbox?: MailboxItem[];
    /** It has been read by itself already. */
    mailInboxTried?: boolean;
    /** The conversation that somebody has opened back to its first letter. */
    mailEarlier?: string;
    /** Letters that somebody has opened or folded. The others follow the rule. */
    mailUnfolded?: Record<string, boolean>;
    mailChatTplOpen?: boolean;
    mailChatMore?: boolean;
  }
}

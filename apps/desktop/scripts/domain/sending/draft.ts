import { S } from "../../core/store";
import type { Recipient } from "./recipients";

/** A file that goes with this one mail. */
export interface MailFile {
  name: string;
  /** Where the window keeps it. Empty when it could not: such a file does not leave. */
  url: string;
  /** As shown: "12KB". */
  size: string;
}

/** The mail being written. Documents and rules read it; only the mail screen and these rules write it. */
declare module "../../core/store" {
  interface UiState {
    /** Advertisers it goes to, in the order chosen. */
    mailTo?: string[];
    mailTab?: "bulk" | "chat";
    /** The chosen template, or "__free" for free writing. */
    mailTpl?: string;
    /** The proposal that goes with it. */
    mailProposalId?: string;
    /** Its documents show prices. */
    prodPrice?: boolean;
    /** What somebody has chosen in place of what the template says. It lasts until they choose another text. */
    mailPrices?: boolean | undefined;
    /** Offered products of the rate card, in the order chosen. */
    mailProds?: string[];
    /** Influencers to introduce. */
    mailInf?: string[];
    /** Colleagues who get a copy, in the order chosen. */
    mailCcStaff?: string[];
    /** Documents that are made for each recipient, by key, and files as they are. */
    mailAtt?: { std: string[]; files: MailFile[] };
    /** Whose documents are being made at this moment, and where those made already can be read. */
    mailFor?: Recipient;
    mailLinkUrls?: { proposal?: string; lineup?: string };
  }
}

/** What goes with the mail. Change it in place. */
export function mailAtt(): NonNullable<typeof S.mailAtt> {
  S.mailAtt ??= { std: [], files: [] };
  return S.mailAtt;
}

/** A proposal or template that is deleted goes with no mail. Gives what puts it back, should the server refuse. */
export function leaveOut(field: "mailProposalId" | "mailTpl", ids: readonly string[]): () => void {
  const id = S[field];
  if (!id || !ids.includes(id)) return () => {};
  S[field] = undefined;
  return () => {
    S[field] ??= id;
  };
}

/** Nobody is introduced any more who has told us to stop. */
export function introduceNoMore(influencerId: string): void {
  S.mailInf = S.mailInf?.filter((id) => id !== influencerId);
}

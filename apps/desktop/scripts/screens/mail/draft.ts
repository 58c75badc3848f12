import type { MailTemplate } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { holdsDrafts } from "../../core/drafts";
import { find, S } from "../../core/store";
import { type MailFile, mailAtt } from "../../domain/sending/draft";
import { plain } from "../../domain/sending/recipients";
import { toast } from "../../ui/layers/toast";
import type { Partner } from "./conversations";
import type { ChatDraft, Words, Written } from "./state";

/** An address keeps its half-written message when it becomes an advertiser. */
const keyOf = ({ id, email, direct }: Pick<Partner, "id" | "email" | "direct">): string =>
  (direct && plain(email)) || id;

/** The half-written message of a conversation, which becomes the open one. */
export function chatDraft(who: Partner): ChatDraft {
  const drafts = S.mailDrafts ?? {};
  const address = plain(who.email);
  const [own, other] = [drafts[keyOf(who)], drafts[address]];
  const draft = (own && isWorth(own) ? own : other) ?? own ?? { subject: "", body: "", files: [] };
  if (draft === other) delete drafts[address];
  draft.to = { id: who.id, email: who.email, label: who.brand };
  S.mailDrafts = { ...drafts, [keyOf(who)]: draft };
  S.mailChatDraft = draft;
  return draft;
}

const FIELDS = { subject: "#m-sub", body: "#m-body" } as const;

/** Puts text into a field as if it were typed, so that what stood there can be brought back with one key. */
export function typeInto(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  field.focus({ preventScroll: true });
  field.select();
  if (!document.execCommand(text ? "insertText" : "delete", false, text)) field.value = text;
}

/** A mail needs both. Where one is missing, the person is told, with the caret in its field. */
export function isMailWritten({ subject, body }: Words): boolean {
  if (subject && body) return true;
  $(FIELDS[subject ? "body" : "subject"])?.focus();
  toast("제목과 본문을 입력해 주세요");
  return false;
}

/**
 * Writes into the message of a conversation, and into its fields where they are on show. What a person gets in place
 * of their own words can be taken back.
 */
export function writeChat(who: Partner, words: Written, { takesBack = false } = {}): void {
  const draft = chatDraft(who);
  const thread = `[data-id="${CSS.escape(who.id)}"]`;
  for (const name of ["subject", "body"] as const) {
    const field = $<HTMLInputElement | HTMLTextAreaElement>(`${thread} ${FIELDS[name]}`);
    if (field && takesBack) typeInto(field, words[name]);
    else if (field) field.value = words[name];
  }
  Object.assign(draft, { from: undefined, ...words });
}

/** A text that begins with a template, as fields hold it: they know one kind of line end. */
export function takenFrom({ id, subject, body }: MailTemplate): Written {
  const words: Words = { subject, body: body.replace(/\r\n?/g, "\n") };
  return { ...words, from: { id, ...words } };
}

export const templateOf = ({ from }: Written): MailTemplate | undefined => find("templates", from?.id);

/** Nobody has changed a word of its template. */
export const isAsTaken = ({ subject, body, from }: Written): boolean =>
  subject.trim() === from?.subject.trim() && body.trim() === from.body.trim();

/** Whether somebody would miss it. A template that nobody has changed is soon chosen again. */
const isOwn = (draft: Written): boolean => !!(draft.subject.trim() || draft.body.trim()) && !isAsTaken(draft);

const isWorth = (draft: ChatDraft): boolean => draft.files.length > 0 || isOwn(draft);

/** The same of the mail to many. */
export const isMailOwn = (): boolean => !!S.mailAtt?.files.length || (!!S.mailDraft && isOwn(S.mailDraft));

holdsDrafts("메일", () => isMailOwn() || Object.values(S.mailDrafts ?? {}).some(isWorth));

export const fileNames = (files: readonly MailFile[]): string => files.map(({ name }) => name).join(", ");

/** Files that went with one mail, or were meant for it, go with no other. */
export function takeFilesOff(files: readonly MailFile[]): void {
  const extras = mailAtt();
  extras.files = extras.files.filter((file) => !files.includes(file));
  files.forEach(releaseFile);
}

/** A proposal goes with the mail to many, in its text and as a paper. */
export function putProposalIn(proposal: string): void {
  S.mailProposalId = proposal;
  const extras = mailAtt();
  if (!extras.std.includes("proposal")) extras.std = [...extras.std, "proposal"];
}

/**
 * The text of the mail to many begins afresh. The chosen programmes and standard papers stay: the next one mostly has
 * the same.
 */
export function emptyMail(): void {
  S.mailTpl = S.mailDraft = S.mailProposalId = S.mailPolished = S.mailPrices = undefined;
  S.mailInf = [];
  S.mailCcStaff = [S.me];
  S.mailSimpleStep = 1;
}

/** When a colleague deletes an advertiser, what was being written to them goes on as a message to their address. */
export function keepOrphans(): void {
  const { mailDrafts = {}, mailDirect = [] } = S;
  for (const [key, draft] of Object.entries(mailDrafts)) {
    const { to } = draft;
    const isKnown = !to || !!find("crm", to.id) || mailDirect.some(({ id }) => id === to.id);
    if (isKnown || !isWorth(draft)) continue;
    S.mailDirect = [...(S.mailDirect ?? []), to];
    delete mailDrafts[key];
    mailDrafts[keyOf({ ...to, direct: true })] = draft;
  }
}

/** A file that is no longer wanted: the window lets go of it. */
export const releaseFile = ({ url }: MailFile): void => {
  if (url) URL.revokeObjectURL(url);
};

import { $ } from "../../../../base/dom";
import { 조사 } from "../../../../base/korean";
import { server } from "../../../../core/server";
import { find, S } from "../../../../core/store";
import type { Piece } from "../../../../domain/leaving/news";
import { wordsOf } from "../../../../domain/leaving/news";
import { aboutBlanks } from "../../../../domain/proposals/proposal";
import type { MailFile } from "../../../../domain/sending/draft";
import { mailAtt } from "../../../../domain/sending/draft";
import { linkedProposal, readersOfProposal } from "../../../../domain/sending/offer";
import { plain, type Recipient } from "../../../../domain/sending/recipients";
import { mailCcList } from "../../../../domain/sending/sender";
import { confetti } from "../../../../ui/layers/confetti";
import { toast } from "../../../../ui/layers/toast";
import { emptyMail, takeFilesOff } from "../../draft";
import { gapsIn } from "../../letter/gaps";
import { type MailWriting, makeLetter } from "../../letter/letter";
import type { MailPaper } from "../../letter/mail-program";
import type { MailSending, SentLetter } from "../../letter/records";
import { askForAddress, canGetMail, inBrief } from "../../recipients";
import { aboutWithheld, documentsFor, materialNames } from "../materials";
import { everybody, isTyped, takeOffList } from "../people";
import { bulkDraft } from "../text";

/** So many mails at once are advertising, and go at the server's pace. */
export const MANY = 10;

/** Without a server, the computer's own mail program sends. */
export const hasServer = (): boolean => !!server.client?.callSendMail;

/** Few people get their mail one by one, each with documents of their own. */
export const goesDirectly = (people: readonly Recipient[]): boolean =>
  people.filter(canGetMail).length < MANY || !server.client?.enqueueMailBatch;

/** A mail that is ready, its documents, and what is to be written down once it has left. */
interface Ready extends SentLetter {
  papers: readonly MailPaper[];
  sending: MailSending;
}

/** Everything that leaves with one press. */
export interface Post {
  people: readonly Recipient[];
  /** On the list, and without an address that takes mail. */
  leftOut: readonly Recipient[];
  /** Attached for this mail alone, whether or not they go along. */
  files: readonly MailFile[];
  sending: MailSending;
  /** What it would lack, or tell strangers. */
  gaps: readonly (string | false)[];
  ready: readonly Ready[];
  /** The same mails, should their documents not get online. */
  withoutDocuments: readonly Ready[];
}

export function writingNow(): MailWriting {
  const { subject, body, from } = bulkDraft();
  return {
    subject: subject.trim(),
    body: body.trim(),
    from,
    template: find("templates", S.mailTpl),
    prices: !!S.prodPrice,
    hasPapers: true,
  };
}

/**
 * The mails as they stand at this moment, all at once: what somebody picks while the first ones leave is for the next
 * mail. Where nobody can get one, the person is told.
 */
export function makePost(
  writing: MailWriting,
  design: string | undefined,
  spared: readonly Recipient[] = [],
): Post | undefined {
  // Several advertisers may share an address, such as their agency's.
  const isSpared = ({ id, email }: Recipient): boolean =>
    spared.some((one) => (one.id && id ? one.id === id : plain(one.email) === plain(email)));
  const all = everybody().filter((one) => !isSpared(one));
  const people = all.filter(canGetMail);
  if (!people.length) {
    if (all.length) askForAddress(all);
    else toast("수신 대상을 선택해 주세요");
    return undefined;
  }
  const isDirect = hasServer() && goesDirectly(people);
  const files = isDirect ? mailAtt().files.map(({ name }) => name) : [];
  const sending: MailSending = { template: writing.template, cc: mailCcList(), files };
  const make = (hasDocuments: boolean): Ready[] =>
    people.map((recipient) => {
      const { papers, links } = hasDocuments ? documentsFor(recipient) : { papers: [], links: {} };
      return {
        recipient,
        papers,
        proposal: linkedProposal(recipient)?.id,
        letter: makeLetter(recipient, writing, { design, links }),
        sending: { ...sending, files: [...materialNames(links), ...files] },
      };
    });
  return {
    people,
    leftOut: all.filter((one) => !people.includes(one)),
    files: [...mailAtt().files],
    sending,
    gaps: [...gapsIn(writing, people, design), isDirect && aboutWithheld(people)],
    ready: make(isDirect),
    withoutDocuments: isDirect ? make(false) : [],
  };
}

/** Whose mail it is, also where the advertiser gets another address. */
export const pieceId = (one: Recipient): string => (one.id && !isTyped(one) ? one.id : plain(one.email));

/** Each mail with its documents, as its recipient reads it. */
export function mailPieces({ ready }: Post): Piece[] {
  // A lineup is the same for everybody.
  const pages = new Set(ready.flatMap(({ papers }) => papers.map(({ page }) => page)));
  const words = new Map([...pages].map((page) => [page, wordsOf(page)]));
  return ready.map(({ recipient, letter: { to, subject, text }, papers }) => ({
    id: pieceId(recipient),
    name: recipient.brand,
    to,
    text: [subject, text, ...papers.map(({ page }) => words.get(page))].join("\n"),
  }));
}

/** An attached proposal reaches those alone whom it is meant for. */
function aboutProposal(people: readonly Recipient[]): string | false {
  const proposal = find("proposals", S.mailProposalId);
  const { readers, others } = readersOfProposal(people);
  const who = readers.length ? inBrief(readers) : proposal?.brand;
  return (
    !!proposal &&
    others.length > 0 &&
    `끌어온 제안서는 ${who} 메일에만 들어가요 (${조사(inBrief(others), "은")} 제외)`
  );
}

/** What its person should know before it leaves. */
export const notesOn = ({ people, leftOut, gaps }: Post): (string | false)[] => [
  leftOut.length > 0 && `메일 주소가 없거나 올바르지 않은 ${조사(inBrief(leftOut), "은")} 빼고 보내요`,
  aboutProposal(people),
  people.map((one) => aboutBlanks(linkedProposal(one))).find(Boolean) ?? false,
  ...gaps,
];

export const celebrate = (): void => confetti($("#m-send-all")?.getBoundingClientRect(), 22, 115);

const isStill = ({ subject, body }: MailWriting): boolean => {
  const now = bulkDraft();
  return now.subject.trim() === subject && now.body.trim() === body;
};

/**
 * Everybody who can get the mail has it: the next one begins afresh, for others. What somebody has written or attached
 * meanwhile stays.
 */
export function beginAfresh(sent: MailWriting, files: readonly MailFile[]): void {
  const left = everybody();
  if (left.some(canGetMail)) return;
  takeOffList(left);
  takeFilesOff(files);
  if (isStill(sent)) emptyMail();
}

import { once } from "../../../../core/once";
import { reasonOf } from "../../../../core/reason";
import type { Concerned } from "../../../../core/records/read-again";
import { render } from "../../../../core/render";
import { letOut } from "../../../../domain/leaving/gate";
import { mailConcerns } from "../../../../domain/sending/concerns";
import { mailOutbox } from "../../../../domain/sending/outbox";
import type { Recipient } from "../../../../domain/sending/recipients";
import { toast } from "../../../../ui/layers/toast";
import { isMailWritten } from "../../draft";
import { designOf, type MailWriting } from "../../letter/letter";
import { openInMailProgram } from "../../letter/mail-program";
import { recordSent } from "../../letter/records";
import { documentsFor } from "../materials";
import { everybody, takeOffList } from "../people";
import { sendFew, sureOfFew } from "./few";
import { sendMany, sureOfMany } from "./many";
import {
  beginAfresh,
  goesDirectly,
  hasServer,
  MANY,
  mailPieces,
  makePost,
  type Post,
  pieceId,
  writingNow,
} from "./post";
import { MAIL_TO_MANY } from "./progress";
import { whoStaysOut } from "./spare";

/** Nobody publishes the documents: they go as files, and no mail links to them. */
function leaveToMailProgram(
  { people, ready, sending, files }: Post,
  writing: MailWriting,
  news: readonly string[],
): void {
  const mails = ready.map((one) => {
    const { papers } = people.length < MANY ? documentsFor(one.recipient) : { papers: [] };
    return { ...one, papers, sending: { ...one.sending, files: papers.map(({ name }) => name) } };
  });
  takeOffList(people);
  for (const one of mails) recordSent([one], one.sending);
  openInMailProgram(mails, sending, news);
  beginAfresh(writing, files);
}

const refused =
  (what: string) =>
  (error: unknown): undefined =>
    void toast(`${what} · ${reasonOf(error)}`);

async function press(): Promise<void> {
  try {
    // Whoever has it already has left the list, and the news about that must not be covered.
    if (!(await mailOutbox.settle()) && !everybody().length) return;
  } catch (error) {
    return refused("접수하지 못했어요")(error);
  }
  if (!everybody().length) return toast("수신 대상을 선택해 주세요");
  const writing = writingNow();
  if (!isMailWritten(writing)) return;
  // A typed address may be an advertiser's by now.
  const owners: Concerned = everybody().some(({ id }) => !id) ? { crm: "all" } : {};
  const isLocal = !hasServer();
  const design = await designOf(writing);
  let spared: readonly Recipient[] = [];
  const passed = await letOut<Post>({
    concerns: () => ({ ...mailConcerns(everybody(), writing.body + (design ?? "")), ...owners }),
    make: () => makePost(writing, design, spared),
    pieces: mailPieces,
    isLocal,
    ...(!isLocal && {
      async spare() {
        const unwanted = await whoStaysOut();
        spared = unwanted ?? [];
        return unwanted?.map(pieceId);
      },
      ask: (post, changes) => (goesDirectly(post.people) ? sureOfFew : sureOfMany)(post, changes),
    }),
  }).catch(refused("보내지 못했어요"));
  if (!passed) return;
  takeOffList(spared);
  const { made: post, news } = passed;
  if (isLocal) leaveToMailProgram(post, writing, news);
  else await (goesDirectly(post.people) ? sendFew : sendMany)(post, writing, news);
}

/** Sends to everybody on the list. Pressed again meanwhile, it does nothing. */
export async function sendToAll(): Promise<void> {
  await once(MAIL_TO_MANY, press);
  render();
}

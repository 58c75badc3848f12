import { $ } from "../../../base/dom";
import { once } from "../../../core/once";
import { reasonOf } from "../../../core/reason";
import { render } from "../../../core/render";
import { server } from "../../../core/server";
import { find, S } from "../../../core/store";
import { letOut, withNews } from "../../../domain/leaving/gate";
import { mailConcerns } from "../../../domain/sending/concerns";
import type { MailFile } from "../../../domain/sending/draft";
import { addressOwners } from "../../../domain/sending/owners";
import { mailCcList, mailCcNames } from "../../../domain/sending/sender";
import { templateShowsPrices } from "../../../domain/sending/templates";
import { busy } from "../../../ui/layers/busy";
import { confetti } from "../../../ui/layers/confetti";
import { toast } from "../../../ui/layers/toast";
import { mailChatSingle, type Partner } from "../conversations";
import { chatDraft, isMailWritten, releaseFile, templateOf, writeChat } from "../draft";
import { askForAddress, canGetMail } from "../recipients";
import type { ChatDraft } from "../state";
import { askToSend, deliverMail, mailAttachments } from "./deliver";
import { gapsIn } from "./gaps";
import { designOf, type MailWriting, makeLetter } from "./letter";
import { openInMailProgram } from "./mail-program";
import { type MailSending, recordSent, type SentLetter } from "./records";

/** Under this name a mail is on its way. */
export const MAIL_OF_CHAT = "mail";

/** What somebody has added while the mail was on its way stays. */
const leftOf = (now: string, sent: string): string =>
  now.startsWith(sent) ? now.slice(sent.length).trimStart() : now;

/** The conversation goes on with an empty message, and without a template. */
function useUp(who: Partner, { subject, body, files }: ChatDraft): void {
  const draft = chatDraft(who);
  const rest = leftOf(draft.body, body);
  writeChat(who, { subject: rest && draft.subject !== subject ? draft.subject : "", body: rest });
  const more = draft.files.filter((file) => !files.includes(file));
  draft.files.splice(0, draft.files.length, ...more);
  files.forEach(releaseFile);
}

async function send(
  { recipient, letter }: SentLetter,
  files: readonly MailFile[],
  cc: string,
): Promise<void> {
  busy.on("메일 준비 중", "첨부 자료를 만들고 있어요");
  const attachments = await mailAttachments(files);
  const { to, subject, text, html } = letter;
  busy.on("메일 보내는 중", "1곳에 보냅니다");
  busy.step(`${recipient.brand} (1/1)`);
  await deliverMail({ to, subject, text, cc, attachments, ...(html && { html }) });
}

/** The same person as they are now. Of a deleted advertiser, the address is left. */
const asNow = (who: Partner): Partner =>
  find("crm", who.id) ?? (who.direct && addressOwners().brandAt(who.email)) ?? who;

async function sendTo(who: Partner): Promise<void> {
  const now = chatDraft(who);
  const draft: ChatDraft = { ...now, files: [...now.files] };
  const template = templateOf(draft);
  const [subject, body] = [draft.subject.trim(), draft.body.trim()];
  if (!isMailWritten({ subject, body })) return;
  if (!canGetMail(who)) return askForAddress([who]);
  const prices = templateShowsPrices(template);
  const writing: MailWriting = { subject, body, template, from: draft.from, prices };
  const { cc: copied = [S.me] } = draft;
  const isLocal = !server.client?.callSendMail;
  try {
    const design = isLocal ? undefined : await designOf(writing);
    const passed = await letOut<SentLetter & { cc: string }>({
      concerns: () => ({
        ...mailConcerns([who], body + (design ?? ""), copied),
        // The address may be an advertiser's by now.
        ...(who.direct && { crm: "all" }),
      }),
      make() {
        const recipient = asNow(who);
        if (canGetMail(recipient))
          return { recipient, letter: makeLetter(recipient, writing, { design }), cc: mailCcList(copied) };
        askForAddress([recipient]);
        return undefined;
      },
      pieces: ({ recipient: { brand: name }, letter: { to, subject, text } }) => [
        { id: who.id, name, to, text: `${subject}\n${text}` },
      ],
      isLocal,
      ...(!isLocal && {
        ask: ({ recipient }, changes) =>
          askToSend([recipient], draft.files, gapsIn(writing, [recipient], design), changes),
      }),
    });
    if (!passed) return;
    const { made: sent, news } = passed;
    const sending: MailSending = {
      template,
      cc: sent.cc,
      files: draft.files.map(({ name }) => name),
    };
    if (!isLocal) await send(sent, draft.files, sending.cc);
    // The advertiser may have a half-written message of their own.
    useUp(chatDraft(asNow(who)) === now ? asNow(who) : who, draft);
    recordSent([sent], sending);
    if (isLocal) return openInMailProgram([sent], sending, news, mailCcNames(copied));
    confetti($("#m-send")?.getBoundingClientRect(), 22, 115);
    toast(withNews(`${sent.recipient.brand} · 1명에게 보냈어요`, news));
  } catch (error) {
    console.warn("[메일 보내기]", error);
    toast(`보내지 못했어요 · ${reasonOf(error)}`);
  } finally {
    busy.off();
  }
}

/** Sends the message of the open conversation. */
export async function sendChat(): Promise<void> {
  const who = mailChatSingle();
  if (!who) return toast("대화 상대를 먼저 골라주세요");
  await once(MAIL_OF_CHAT, () => sendTo(who));
  render();
}

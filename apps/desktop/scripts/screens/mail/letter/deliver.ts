import { newId } from "../../../../../../contracts/ids";
import type { MailSendRequest } from "../../../../backend/commands-sending";
import { BACKEND_ERROR, type BackendError, serverSaid } from "../../../../backend/errors";
import { base64Of } from "../../../base/base64";
import { hasName } from "../../../base/contact";
import { dotted } from "../../../base/korean";
import { wait } from "../../../base/wait";
import { untilDone } from "../../../core/records/save";
import { server } from "../../../core/server";
import { find } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { digest } from "../../../domain/sending/digest";
import type { MailFile } from "../../../domain/sending/draft";
import { plain, type Recipient } from "../../../domain/sending/recipients";
import { askOk, type Change } from "../../../ui/layers/ask";
import { busy } from "../../../ui/layers/busy";
import { fileNames } from "../draft";
import { lastLetter, writerOf } from "../inbox";
import { inBrief } from "../recipients";

const NAMED = 9;
/**
 * A wrong company, or the address of somebody who has left, is seen here at the latest. Contact persons change: whoever
 * wrote last may not be the one who gets the answer.
 */
function whoGetsIt(people: readonly Recipient[]): string[] {
  const [one, ...others] = people;
  if (!one || others.length) return [`받는 곳 ${inBrief(people, NAMED)}`];
  const { id, brand, email } = one;
  const contact = find("crm", id)?.contact;
  const last = lastLetter(one);
  const isOther = last && plain(last.from) !== plain(email);
  return [
    `받는 곳 ${dotted(brand !== email && brand, hasName(contact) && contact, email)}`,
    isOther
      ? `마지막 메일은 ${dotted(writerOf(last), last.from)}에서 왔어요 — 이 메일은 그쪽으로 가지 않아요`
      : "",
  ];
}

/** The question before mails leave one by one. It names the files: one of an earlier mail would be seen here. */
export function askToSend(
  people: readonly Recipient[],
  files: readonly MailFile[],
  notes: readonly (string | false)[],
  changes: readonly Change[],
): Promise<boolean> {
  const lines = [
    `발신 ${BRAND.mailSender}`,
    "실제로 발송되며 되돌릴 수 없어요",
    ...whoGetsIt(people),
    files.length > 0 && `직접 첨부한 파일도 함께 가요 (${fileNames(files)})`,
    ...notes,
  ];
  const desc = lines.filter(Boolean).join("\n");
  return askOk(`${people.length}명에게 메일을 보낼까요?`, { desc, changes, ok: "보내기" });
}

/** Mails that the server has not confirmed, with the key of their first try. */
const unconfirmed = new Map<string, string>();

/** Waits before the tries that follow a silence. */
const TRIES: readonly number[] = [500, 3_000];

/** A server that is still at the first try refuses the second: that says as little. */
const SILENCE: readonly (string | undefined)[] = [BACKEND_ERROR.UNAVAILABLE, BACKEND_ERROR.CONFLICT];
const isSilence = (error: unknown): boolean => SILENCE.includes((error as { code?: string } | null)?.code);

async function send(mail: MailSendRequest, key: string, tries = TRIES): Promise<void> {
  const { client } = server;
  if (!client?.callSendMail) throw new Error("서버에 연결되지 않았어요");
  try {
    await client.callSendMail(mail, key);
  } catch (error) {
    if (!isSilence(error)) throw error;
    const [pause, ...more] = tries;
    if (pause === undefined)
      throw serverSaid(error as BackendError)
        ? error
        : new Error("서버가 응답하지 않았어요", { cause: error });
    await wait(pause);
    await send(mail, key, more);
  }
}

/**
 * Hands a mail to the server. One without an answer may have left all the same: it is asked for again under its first
 * key, by itself and whenever somebody sends the very same mail, and so it goes out once.
 */
export async function deliverMail(mail: MailSendRequest): Promise<void> {
  const name = digest(JSON.stringify(mail));
  const key = unconfirmed.get(name) ?? newId();
  unconfirmed.set(name, key);
  await untilDone(send(mail, key));
  unconfirmed.delete(name);
}

async function attachment({ name, url }: MailFile) {
  try {
    const blob = await (await fetch(url)).blob();
    return {
      filename: name || "attachment",
      content: await base64Of(blob),
      contentType: blob.type || "application/octet-stream",
    };
  } catch (cause) {
    throw new Error(`${name} 파일을 읽지 못했어요`, { cause });
  }
}

/** Files as they travel. Fails when one cannot be read: no mail leaves without what it speaks of. */
export async function mailAttachments(files: readonly MailFile[]) {
  const all = [];
  for (const file of files) {
    busy.step(`${file.name || "첨부"} 불러오는 중…`);
    all.push(await attachment(file));
  }
  return all;
}

import { MAIL_BRAND_MAX, MAIL_NAME_MAX } from "../../../../../../../contracts/mail-policy";
import type { MailBatch } from "../../../../../backend/commands-sending";
import { render } from "../../../../core/render";
import { server } from "../../../../core/server";
import { S } from "../../../../core/store";
import { handOver } from "../../../../domain/sending/hand-over";
import { busy } from "../../../../ui/layers/busy";
import { toast } from "../../../../ui/layers/toast";
import { recordSent, type Sending, type Sent } from "../../letter/records";
import { letGoOf } from "../people";
import { showProgress } from "./progress";

function batchOf(letters: readonly Sent[], cc: string): MailBatch {
  const [first] = letters;
  const name = `${first?.recipient.brand || first?.letter.to} 외 ${letters.length - 1}곳`;
  return {
    name: name.slice(0, MAIL_NAME_MAX),
    cc,
    ad: true,
    items: letters.map(({ recipient, letter: { to, subject, text, html } }) => ({
      to,
      subject,
      text,
      brand: recipient.brand.slice(0, MAIL_BRAND_MAX),
      ...(html && { html }),
    })),
  };
}

const REASON_SIGNS = 60;
export const reasonOf = (error: unknown): string =>
  error instanceof Error ? error.message.slice(0, REASON_SIGNS) : "";

/** What the server has taken is written down slice by slice and leaves the list, so that the next press sends the rest. */
function noteTaken(sent: readonly Sent[], sending: Sending): void {
  letGoOf(sent.map(({ recipient }) => recipient));
  recordSent(sent, sending);
}

/**
 * Hands the mails to the server, which sends them at its own pace. Gives how many will leave; nothing when not all of
 * them were taken.
 */
export async function sendAtLeisure(letters: readonly Sent[], sending: Sending): Promise<number | undefined> {
  const { client } = server;
  const { me } = S;
  let [queued, done] = [0, 0];
  busy.on("대량발송 접수 중", "명단을 서버 장부에 적고 있어요");
  showProgress("접수 중…");
  render();
  try {
    const batch = batchOf(letters, sending.cc);
    await handOver("mail", {
      people: letters,
      batch,
      enqueue: async (slice: MailBatch, key) => client?.enqueueMailBatch?.(slice, key),
      taken(sent, answer) {
        noteTaken(sent, sending);
        queued += answer.queued ?? 0;
        done += sent.length;
      },
      step: (end, start) => busy.step(`접수 중… (${end}/${letters.length})`, start, letters.length),
    });
    return queued;
  } catch (error) {
    if (S.me !== me) return undefined;
    console.error("[대량발송 접수]", error);
    const part = done ? `${done}명은 접수했고 ${letters.length - done}명은 ` : "";
    toast(`${part}접수하지 못했어요 · ${reasonOf(error)}`);
    return undefined;
  } finally {
    busy.off();
    showProgress("");
    render();
  }
}

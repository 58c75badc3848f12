import { messageOf } from "../../../../base/errors";
import { wait } from "../../../../base/wait";
import { reasonOf } from "../../../../core/reason";
import { untilDone } from "../../../../core/records/save";
import { render } from "../../../../core/render";
import { server } from "../../../../core/server";
import { withNews } from "../../../../domain/leaving/gate";
import type { Recipient } from "../../../../domain/sending/recipients";
import { askOk, type Change } from "../../../../ui/layers/ask";
import { busy } from "../../../../ui/layers/busy";
import { toast } from "../../../../ui/layers/toast";
import { askToSend, deliverMail, mailAttachments } from "../../letter/deliver";
import type { MailWriting } from "../../letter/letter";
import { recordSent } from "../../letter/records";
import { inBrief } from "../../recipients";
import { takeOffList } from "../people";
import { beginAfresh, celebrate, notesOn, type Post } from "./post";
import { showProgress } from "./progress";

export const sureOfFew = (post: Post, changes: readonly Change[]): Promise<boolean> =>
  askToSend(post.people, post.files, notesOn(post), changes);

const whyNotOnline = (error: unknown): string => {
  const said = messageOf(error);
  const isRight = /permission-denied|권한/.test(said) || (error as { status?: number })?.status === 403;
  return isRight
    ? reasonOf(error, "자료를 올릴 권한이 없어요")
    : "서버에 올리지 못했어요 (연결을 확인해 주세요)";
};

/** Puts the documents behind their links. False when somebody would rather not send without them. */
async function publish(made: Post["ready"]): Promise<"published" | "without" | "stop"> {
  const papers = made.flatMap((one) => one.papers);
  if (!papers.length) return "published";
  busy.step("자료 올리는 중…");
  try {
    await server.client?.publishAssets?.(Object.fromEntries(papers.map(({ key, page }) => [key, page])));
    return "published";
  } catch (error) {
    console.warn("[자료 올리기 실패]", error);
    busy.off();
    const goesOn = await askOk("제안서를 올리지 못했습니다", {
      desc: `사유: ${whyNotOnline(error)}\n\n이대로 보내면 본문에 제안서 링크가 빠진 채로 나갑니다.`,
      ok: "링크 없이 보내기",
      danger: true,
      unasked: true,
    });
    if (goesOn) busy.on("메일 준비 중", "첨부 자료를 만들고 있어요");
    return goesOn ? "without" : "stop";
  }
}

const PAUSE_MS = 400;

interface Result {
  sent: Recipient[];
  failures: string[];
}

async function sendEach({
  ready: made,
  withoutDocuments,
  sending,
  files,
}: Post): Promise<Result | undefined> {
  busy.on("메일 준비 중", "첨부 자료를 만들고 있어요");
  const published = await publish(made);
  if (published === "stop") return undefined;
  const ready = published === "without" ? withoutDocuments : made;
  const attachments = await mailAttachments(files);

  const count = ready.length;
  const result: Result = { sent: [], failures: [] };
  busy.on("메일 보내는 중", `${count}곳에 보냅니다`);
  for (const [at, one] of ready.entries()) {
    if (at) await wait(PAUSE_MS);
    showProgress(`발송 중… ${at + 1}/${count}`);
    busy.step(`${one.recipient.brand} (${at + 1}/${count})`, at, count);
    const { to, subject, text, html } = one.letter;
    try {
      await deliverMail({ to, subject, text, cc: sending.cc, attachments, ...(html && { html }) });
    } catch (error) {
      console.warn("[메일 보내기]", error);
      result.failures.push(reasonOf(error));
      continue;
    }
    result.sent.push(one.recipient);
    takeOffList([one.recipient]);
    recordSent([one], one.sending);
  }
  busy.step("마무리 중…", count, count);
  return result;
}

function resultText({ sent, failures }: Result): string {
  const [first] = sent;
  if (!first) return `보내지 못했어요 · ${failures[0]}`;
  const who = inBrief(sent);
  return failures.length
    ? `${who} · ${sent.length}명 보냄 · ${failures.length}명 실패`
    : `${who} · ${sent.length}명에게 보냈어요`;
}

/** Sends one mail after the other. Who has theirs leaves the list. */
export async function sendFew(post: Post, writing: MailWriting, news: readonly string[]): Promise<void> {
  const result = await untilDone(sendEach(post))
    .catch((error): Result => {
      console.warn("[메일 보내기]", error);
      return { sent: [], failures: [reasonOf(error)] };
    })
    .finally(() => {
      busy.off();
      showProgress("");
      render();
    });
  if (!result) return;
  if (result.sent.length) celebrate();
  toast(withNews(resultText(result), news));
  beginAfresh(writing, post.files);
}

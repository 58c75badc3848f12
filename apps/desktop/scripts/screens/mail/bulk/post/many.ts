import { MAIL_BRAND_MAX, MAIL_NAME_MAX } from "../../../../../../../contracts/mail-policy";
import type { MailBatch } from "../../../../../backend/commands-sending";
import { $ } from "../../../../base/dom";
import { firstOf } from "../../../../base/korean";
import { reasonOf } from "../../../../core/reason";
import { render } from "../../../../core/render";
import { withNews } from "../../../../domain/leaving/gate";
import { mailOutbox } from "../../../../domain/sending/outbox";
import { askForBatches } from "../../../../pieces/batches";
import { askOk, type Change } from "../../../../ui/layers/ask";
import { busy } from "../../../../ui/layers/busy";
import { toast } from "../../../../ui/layers/toast";
import { fileNames } from "../../draft";
import type { MailWriting } from "../../letter/letter";
import { recordSent, type SentLetter } from "../../letter/records";
import { tickedMaterials } from "../materials";
import { takeOffList } from "../people";
import { beginAfresh, celebrate, notesOn, type Post } from "./post";
import { showProgress } from "./progress";

export function sureOfMany(post: Post, changes: readonly Change[]): Promise<boolean> {
  const { files } = post;
  const hasMaterials = tickedMaterials().length + files.length > 0;
  const lines = [
    "서버가 분당 5통씩 나눠 보냅니다 (하루 500통, 넘으면 내일 이어서)",
    "제목에 (광고)와 수신거부 안내가 자동으로 붙어요",
    hasMaterials && "※ 브랜드별 자료(제안서·라인업)는 대량발송에 실리지 않아요",
    files.length > 0 && `※ 직접 첨부한 파일도 함께 가지 않아요 (${fileNames(files)})`,
    hasMaterials && "   회사소개서·판매 플랜 같은 공용 링크는 그대로 나갑니다",
    ...notesOn(post),
    "접수 후에는 탭을 닫아도 계속 발송됩니다",
  ];
  const desc = lines.filter(Boolean).join("\n");
  return askOk(`${post.people.length}명 대량발송을 접수할까요?`, { desc, changes, ok: "접수하기" });
}

function batchOf(letters: readonly SentLetter[], cc: string): MailBatch {
  const names = letters.map(({ recipient, letter }) => recipient.brand || letter.to);
  return {
    name: firstOf(names, "곳", 1).slice(0, MAIL_NAME_MAX),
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

/** Gives how many mails will leave at the server's pace; nothing when not all of them were taken. */
async function handIn({ ready, sending }: Post): Promise<number | undefined> {
  let [queued, done] = [0, 0];
  busy.on("대량발송 접수 중", "명단을 서버 장부에 적고 있어요");
  showProgress("접수 중…");
  render();
  try {
    await mailOutbox.send({
      people: ready,
      batch: batchOf(ready, sending.cc),
      taken(sent, answer) {
        takeOffList(sent.map(({ recipient }) => recipient));
        recordSent(sent, sending);
        queued += answer.queued ?? 0;
        done += sent.length;
      },
      step: (end, start) => busy.step(`접수 중… (${end}/${ready.length})`, start, ready.length),
    });
    return queued;
  } catch (error) {
    console.error("[대량발송 접수]", error);
    const part = done ? `${done}명은 접수했고 ${ready.length - done}명은 ` : "";
    toast(`${part}접수하지 못했어요 · ${reasonOf(error)}`);
    return undefined;
  } finally {
    busy.off();
    showProgress("");
    askForBatches("mail");
    render();
  }
}

export async function sendMany(post: Post, writing: MailWriting, news: readonly string[]): Promise<void> {
  const queued = await handIn(post);
  if (queued === undefined) return;
  celebrate();
  toast(withNews(`${queued}명 접수 완료 — 서버가 알아서 보내요`, news));
  beginAfresh(writing, post.files);
  setTimeout(() => $("#m-queue-board")?.scrollIntoView({ behavior: "smooth", block: "center" }), 300);
}

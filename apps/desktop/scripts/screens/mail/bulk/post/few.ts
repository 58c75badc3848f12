import { wait } from "../../../../base/wait";
import { render } from "../../../../core/render";
import { untilDone } from "../../../../core/save";
import { server } from "../../../../core/server";
import { S } from "../../../../core/store";
import { mailAtt } from "../../../../domain/sending/draft";
import type { Recipient } from "../../../../domain/sending/recipients";
import { askOk } from "../../../../ui/layers/ask";
import { busy } from "../../../../ui/layers/busy";
import { attachmentsOf, deliver } from "../../letter/deliver";
import { type Letter, makeLetter, type Writing } from "../../letter/letter";
import type { Paper } from "../../letter/mail-program";
import { recordSent, type Sending } from "../../letter/records";
import { documentsFor, namesOf } from "../materials";
import { letGoOf } from "../people";
import { showProgress } from "./progress";

/** A mail that is ready, and what is to be written down once it has left. */
export interface Ready {
  recipient: Recipient;
  letter: Letter;
  sending: Sending;
}

interface Made extends Ready {
  papers: readonly Paper[];
}

/** Everything that leaves with one press. */
export interface Post {
  people: readonly Recipient[];
  /** On the list, and without an address that takes mail. */
  leftOut: number;
  sending: Sending;
  /** What it would lack, or tell strangers. */
  gaps: readonly (string | false)[];
  ready: readonly Made[];
  /** The same mails, should their documents not get online. */
  withoutDocuments: readonly Made[];
}

/** All at one moment: what somebody picks while the first ones leave is for the next mail. */
export function makeAll(
  people: readonly Recipient[],
  writing: Writing,
  sending: Sending,
  { design, hasDocuments = true }: { design?: string | undefined; hasDocuments?: boolean },
): Made[] {
  return people.map((recipient) => {
    const { papers, links } = hasDocuments ? documentsFor(recipient) : { papers: [], links: {} };
    return {
      recipient,
      papers,
      letter: makeLetter(recipient, writing, { design, links }),
      sending: { ...sending, files: [...namesOf(links), ...sending.files] },
    };
  });
}

const reasonOf = (error: unknown): string => {
  const said = error instanceof Error ? error.message : "";
  const isRight = /permission-denied|권한/.test(said) || (error as { status?: number })?.status === 403;
  return isRight ? said || "자료를 올릴 권한이 없어요" : "서버에 올리지 못했어요 (연결을 확인해 주세요)";
};

/** Puts the documents behind their links. False when somebody would rather not send without them. */
async function publish(made: readonly Made[]): Promise<"published" | "without" | "stop"> {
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
      desc: `사유: ${reasonOf(error)}\n\n이대로 보내면 본문에 제안서 링크가 빠진 채로 나갑니다.`,
      ok: "링크 없이 보내기",
      danger: true,
      unasked: true,
    });
    if (goesOn) busy.on("메일 준비 중", "첨부 자료를 만들고 있어요");
    return goesOn ? "without" : "stop";
  }
}

const PAUSE_MS = 400;

export interface Result {
  sent: Recipient[];
  failures: string[];
}

async function sendEach({ ready: made, withoutDocuments, sending }: Post): Promise<Result | undefined> {
  const { me } = S;
  busy.on("메일 준비 중", "첨부 자료를 만들고 있어요");
  const files = [...mailAtt().files];
  const published = await publish(made);
  if (published === "stop" || S.me !== me) return undefined;
  const ready = published === "without" ? withoutDocuments : made;
  const attachments = await attachmentsOf(files);

  const count = ready.length;
  const result: Result = { sent: [], failures: [] };
  busy.on("메일 보내는 중", `${count}곳에 보냅니다`);
  for (const [at, one] of ready.entries()) {
    if (at) await wait(PAUSE_MS);
    // The next person's session must not send in this one's name.
    if (S.me !== me) return undefined;
    showProgress(`발송 중… ${at + 1}/${count}`);
    busy.step(`${one.recipient.brand} (${at + 1}/${count})`, at, count);
    const { to, subject, text, html } = one.letter;
    try {
      await deliver({ to, subject, text, cc: sending.cc, attachments, ...(html && { html }) });
    } catch (error) {
      console.warn("[메일 보내기]", error);
      result.failures.push(error instanceof Error ? error.message : "");
      continue;
    }
    if (S.me !== me) return undefined;
    result.sent.push(one.recipient);
    letGoOf([one.recipient]);
    recordSent([one], one.sending);
  }
  busy.step("마무리 중…", count, count);
  return result;
}

/** Sends one mail after the other. Who has theirs leaves the list; nothing comes back when the person has stopped it. */
export async function sendDirectly(post: Post): Promise<Result | undefined> {
  try {
    return await untilDone(sendEach(post));
  } finally {
    busy.off();
    showProgress("");
    render();
  }
}

import { $ } from "../../../../base/dom";
import { render } from "../../../../core/render";
import { server } from "../../../../core/server";
import { find, S } from "../../../../core/store";
import { BRAND } from "../../../../domain/company";
import { UNNAMED } from "../../../../domain/proposals/proposal";
import { mailAtt } from "../../../../domain/sending/draft";
import { settleUnheard } from "../../../../domain/sending/hand-over";
import { linkedProposal } from "../../../../domain/sending/offer";
import { once } from "../../../../domain/sending/once";
import type { Recipient } from "../../../../domain/sending/recipients";
import { mailCcList } from "../../../../domain/sending/sender";
import { askOk } from "../../../../ui/layers/ask";
import { confetti } from "../../../../ui/layers/confetti";
import { toast } from "../../../../ui/layers/toast";
import { isWritten } from "../../draft";
import { askForAddress, canGetMail, inBrief } from "../../recipients";
import { gapsIn } from "../../sending/gaps";
import type { Writing } from "../../sending/letter";
import { handOver } from "../../sending/local";
import { recordSent, type Sending } from "../../sending/records";
import { chosenMaterials, documentsFor } from "../materials";
import { everybody, letGoOf } from "../people";
import { reasonOf, sendAtLeisure } from "./batch";
import { makeAll, type Result, sendDirectly } from "./direct";
import { beginAfresh, goesDirectly, MANY, writingNow } from "./post";
import { SENDING } from "./progress";

interface Post {
  people: readonly Recipient[];
  /** On the list, and without an address that takes mail. */
  leftOut: number;
  writing: Writing;
  sending: Sending;
  /** What it would lack, or tell strangers. */
  gaps: readonly (string | false)[];
}

/** An attached proposal reaches its own advertiser alone. */
function aboutProposal(people: readonly Recipient[]): string | false {
  const proposal = find("proposals", S.mailProposalId);
  const others = people.filter((one) => !linkedProposal(one)).length;
  return (
    !!proposal &&
    others > 0 &&
    `끌어온 제안서는 ${proposal.brand} 메일에만 들어가요 (다른 ${others}곳은 제외)`
  );
}

/** A new proposal has a placeholder where the product's name belongs. */
const aboutBlanks = (people: readonly Recipient[]): string | false =>
  people.some((one) =>
    linkedProposal(one)?.blocks.some(({ rows }) => rows.some(({ v }) => v.includes(UNNAMED))),
  ) && `제안서에 아직 ${UNNAMED}로 남은 칸이 있어요`;

const notes = ({ people, leftOut, gaps }: Post): (string | false)[] => [
  leftOut > 0 && `메일 주소가 없거나 올바르지 않은 ${leftOut}곳은 빼고 보내요`,
  aboutProposal(people),
  aboutBlanks(people),
  ...gaps,
];

const ask = (title: string, ok: string, lines: readonly (string | false)[]): Promise<boolean> =>
  askOk(title, { desc: lines.filter((line) => line !== false).join("\n"), ok });

const burst = (): void => confetti($("#m-send-all")?.getBoundingClientRect(), 22, 115);

async function sendMany(post: Post): Promise<void> {
  const { people, writing, sending } = post;
  const files = mailAtt().files.map(({ name }) => name);
  const hasMaterials = chosenMaterials().length + files.length > 0;
  const isSure = await ask(`${people.length}명 대량발송을 접수할까요?`, "접수하기", [
    "서버가 분당 5통씩 나눠 보냅니다 (하루 500통, 넘으면 내일 이어서)",
    "제목에 (광고)와 수신거부 안내가 자동으로 붙어요",
    hasMaterials && "※ 브랜드별 자료(제안서·라인업)는 대량발송에 실리지 않아요",
    files.length > 0 && `※ 직접 첨부한 파일도 함께 가지 않아요 (${files.join(", ")})`,
    hasMaterials && "   회사소개서·판매 플랜 같은 공용 링크는 그대로 나갑니다",
    ...notes(post),
    "접수 후에는 탭을 닫아도 계속 발송됩니다",
  ]);
  if (!isSure) return;
  const queued = await sendAtLeisure(people, writing, sending);
  if (queued === undefined) return;
  burst();
  toast(`${queued}명 접수 완료 — 서버가 알아서 보내요`);
  beginAfresh(writing);
  setTimeout(() => $("#m-queue-board")?.scrollIntoView({ behavior: "smooth", block: "center" }), 300);
}

function resultText({ sent, failures }: Result): string {
  const [first] = sent;
  if (!first) return `보내지 못했어요 · ${(failures[0] ?? "").slice(0, 40)}`;
  const who = inBrief(sent);
  return failures.length
    ? `${who} · ${sent.length}명 보냄 · ${failures.length}명 실패`
    : `${who} · ${sent.length}명에게 보냈어요`;
}

async function sendFew(post: Post): Promise<void> {
  const { people, writing, sending } = post;
  const isSure = await ask(`${people.length}명에게 메일을 보낼까요?`, "보내기", [
    `발신 ${BRAND.mailSender}`,
    "실제로 발송되며 되돌릴 수 없어요",
    ...notes(post),
  ]);
  if (!isSure) return;
  const files = mailAtt().files.map(({ name }) => name);
  const { me } = S;
  const result = await sendDirectly(people, writing, { ...sending, files }).catch((error): Result => {
    console.warn("[메일 보내기]", error);
    return { sent: [], failures: [reasonOf(error)] };
  });
  if (!result || S.me !== me) return;
  if (result.sent.length) burst();
  toast(resultText(result));
  beginAfresh(writing);
}

/** Without a server, the computer's own mail program gets one mail after the other. */
function sendFromHere({ people, writing, sending }: Post): void {
  // Nobody publishes them: they go as files, and no mail links to them.
  const ready = makeAll(people, writing, sending, { hasDocuments: false }).map((one) => {
    const { papers } = people.length < MANY ? documentsFor(one.recipient) : { papers: [] };
    return { ...one, papers, sending: { ...one.sending, files: papers.map(({ name }) => name) } };
  });
  letGoOf(people);
  for (const one of ready) recordSent([one], one.sending);
  handOver(ready, sending);
  beginAfresh(writing);
}

async function press(): Promise<void> {
  const { me } = S;
  const { client } = server;
  try {
    const known = await settleUnheard("mail");
    if (known) toast(`앞서 보낸 ${known}곳은 이미 접수돼 있어서 뺐어요`);
  } catch (error) {
    return toast(`접수하지 못했어요 · ${reasonOf(error)}`);
  }
  if (S.me !== me) return;
  const all = everybody();
  const people = all.filter(canGetMail);
  if (!all.length) return toast("수신 대상을 선택해 주세요");
  const writing = writingNow();
  if (!isWritten(writing)) return;
  if (!people.length) return askForAddress(all);
  const sending: Sending = {
    template: writing.template,
    cc: mailCcList(),
    files: [],
    hasProposal: true,
  };
  const gaps = await gapsIn(writing, people);
  if (S.me !== me) return;
  const post: Post = { people, leftOut: all.length - people.length, writing, sending, gaps };
  if (!client?.callSendMail) return sendFromHere(post);
  await (goesDirectly(people) ? sendFew(post) : sendMany(post));
}

/** Sends to everybody on the list. Pressed again meanwhile, it does nothing. */
export async function sendToAll(): Promise<void> {
  await once(SENDING, press);
  render();
}

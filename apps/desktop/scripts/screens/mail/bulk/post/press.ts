import { $ } from "../../../../base/dom";
import { once } from "../../../../core/once";
import { render } from "../../../../core/render";
import { server } from "../../../../core/server";
import { find, S } from "../../../../core/store";
import { BRAND } from "../../../../domain/company";
import { letOut, withNews } from "../../../../domain/leaving/gate";
import { type Piece, wordsOf } from "../../../../domain/leaving/news";
import { aboutBlanks } from "../../../../domain/proposals/proposal";
import { mailConcerns } from "../../../../domain/sending/concerns";
import { mailAtt } from "../../../../domain/sending/draft";
import { settleUnheard } from "../../../../domain/sending/hand-over";
import { linkedProposal } from "../../../../domain/sending/offer";
import type { Recipient } from "../../../../domain/sending/recipients";
import { mailCcList } from "../../../../domain/sending/sender";
import { askOk, type Change } from "../../../../ui/layers/ask";
import { confetti } from "../../../../ui/layers/confetti";
import { toast } from "../../../../ui/layers/toast";
import { isWritten } from "../../draft";
import { gapsIn } from "../../letter/gaps";
import { designOf, type Writing } from "../../letter/letter";
import { handOver } from "../../letter/mail-program";
import { recordSent, type Sending } from "../../letter/records";
import { askForAddress, canGetMail, inBrief } from "../../recipients";
import { chosenMaterials, documentsFor } from "../materials";
import { everybody, letGoOf } from "../people";
import { makeAll, type Post, type Result, sendDirectly } from "./few";
import { reasonOf, sendAtLeisure } from "./many";
import { beginAfresh, goesDirectly, MANY, writingNow } from "./post";
import { SENDING } from "./progress";

/** Without a server, the computer's own mail program sends. */
const hasServer = (): boolean => !!server.client?.callSendMail;

/** The mails as they stand at this moment. Where nobody can get one, the person is told. */
function makePost(writing: Writing, design: string | undefined): Post | undefined {
  const all = everybody();
  const people = all.filter(canGetMail);
  if (!people.length) {
    if (all.length) askForAddress(all);
    else toast("수신 대상을 선택해 주세요");
    return undefined;
  }
  const isDirect = hasServer() && goesDirectly(people);
  const files = isDirect ? mailAtt().files.map(({ name }) => name) : [];
  const sending: Sending = { template: writing.template, cc: mailCcList(), files, hasProposal: true };
  const make = (hasDocuments: boolean) => makeAll(people, writing, sending, { design, hasDocuments });
  return {
    people,
    leftOut: all.length - people.length,
    sending,
    gaps: gapsIn(writing, people, design),
    ready: make(isDirect),
    withoutDocuments: isDirect ? make(false) : [],
  };
}

/** Each mail with its documents, as its recipient reads it. */
function piecesOf({ ready }: Post): Piece[] {
  // A lineup is the same for everybody.
  const pages = new Set(ready.flatMap(({ papers }) => papers.map(({ page }) => page)));
  const words = new Map([...pages].map((page) => [page, wordsOf(page)]));
  return ready.map(({ recipient, letter: { to, subject, text }, papers }) => ({
    id: recipient.id ?? to,
    name: recipient.brand,
    to,
    text: [subject, text, ...papers.map(({ page }) => words.get(page))].join("\n"),
  }));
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

const notes = ({ people, leftOut, gaps }: Post): (string | false)[] => [
  leftOut > 0 && `메일 주소가 없거나 올바르지 않은 ${leftOut}곳은 빼고 보내요`,
  aboutProposal(people),
  people.map((one) => aboutBlanks(linkedProposal(one))).find(Boolean) ?? false,
  ...gaps,
];

const ask = (
  title: string,
  ok: string,
  lines: readonly (string | false)[],
  changes: readonly Change[],
): Promise<boolean> => askOk(title, { desc: lines.filter((line) => line !== false).join("\n"), changes, ok });

const burst = (): void => confetti($("#m-send-all")?.getBoundingClientRect(), 22, 115);

function sureOfMany(post: Post, changes: readonly Change[]): Promise<boolean> {
  const files = mailAtt().files.map(({ name }) => name);
  const hasMaterials = chosenMaterials().length + files.length > 0;
  const lines = [
    "서버가 분당 5통씩 나눠 보냅니다 (하루 500통, 넘으면 내일 이어서)",
    "제목에 (광고)와 수신거부 안내가 자동으로 붙어요",
    hasMaterials && "※ 브랜드별 자료(제안서·라인업)는 대량발송에 실리지 않아요",
    files.length > 0 && `※ 직접 첨부한 파일도 함께 가지 않아요 (${files.join(", ")})`,
    hasMaterials && "   회사소개서·판매 플랜 같은 공용 링크는 그대로 나갑니다",
    ...notes(post),
    "접수 후에는 탭을 닫아도 계속 발송됩니다",
  ];
  return ask(`${post.people.length}명 대량발송을 접수할까요?`, "접수하기", lines, changes);
}

async function sendMany({ ready, sending }: Post, writing: Writing, news: readonly string[]): Promise<void> {
  const queued = await sendAtLeisure(ready, sending);
  if (queued === undefined) return;
  burst();
  toast(withNews(`${queued}명 접수 완료 — 서버가 알아서 보내요`, news));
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

function sureOfFew(post: Post, changes: readonly Change[]): Promise<boolean> {
  const lines = [`발신 ${BRAND.mailSender}`, "실제로 발송되며 되돌릴 수 없어요", ...notes(post)];
  return ask(`${post.people.length}명에게 메일을 보낼까요?`, "보내기", lines, changes);
}

async function sendFew(post: Post, writing: Writing, news: readonly string[]): Promise<void> {
  const { me } = S;
  const result = await sendDirectly(post).catch((error): Result => {
    console.warn("[메일 보내기]", error);
    return { sent: [], failures: [reasonOf(error)] };
  });
  if (!result || S.me !== me) return;
  if (result.sent.length) burst();
  toast(withNews(resultText(result), news));
  beginAfresh(writing);
}

/** Each mail opens by itself. Nobody publishes the documents: they go as files, and no mail links to them. */
function sendFromHere({ people, ready, sending }: Post, writing: Writing, news: readonly string[]): void {
  const mails = ready.map((one) => {
    const { papers } = people.length < MANY ? documentsFor(one.recipient) : { papers: [] };
    return { ...one, papers, sending: { ...one.sending, files: papers.map(({ name }) => name) } };
  });
  letGoOf(people);
  for (const one of mails) recordSent([one], one.sending);
  handOver(mails, sending, news);
  beginAfresh(writing);
}

async function press(): Promise<void> {
  const { me } = S;
  try {
    const known = await settleUnheard("mail");
    if (known) toast(`앞서 보낸 ${known}곳은 이미 접수돼 있어서 뺐어요`);
  } catch (error) {
    return toast(`접수하지 못했어요 · ${reasonOf(error)}`);
  }
  if (S.me !== me) return;
  if (!everybody().length) return toast("수신 대상을 선택해 주세요");
  const writing = writingNow();
  if (!isWritten(writing)) return;
  const design = await designOf(writing);
  const isLocal = !hasServer();
  const passed = await letOut<Post>({
    concerns: () => mailConcerns(everybody(), writing.body + (design ?? "")),
    make: () => makePost(writing, design),
    pieces: piecesOf,
    isLocal,
    ...(!isLocal && {
      ask: (post, changes) => (goesDirectly(post.people) ? sureOfFew : sureOfMany)(post, changes),
    }),
  }).catch((error) => toast(`보내지 못했어요 · ${reasonOf(error)}`));
  if (!passed) return;
  const { made: post, news } = passed;
  if (isLocal) sendFromHere(post, writing, news);
  else await (goesDirectly(post.people) ? sendFew : sendMany)(post, writing, news);
}

/** Sends to everybody on the list. Pressed again meanwhile, it does nothing. */
export async function sendToAll(): Promise<void> {
  await once(SENDING, press);
  render();
}

import type { Brand } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { dotted, 조사 } from "../../base/korean";
import { mayPublish } from "../../core/access";
import { hooks, type MailGiven } from "../../core/hooks";
import { go, openOver } from "../../core/navigation";
import { findOrTell } from "../../core/records/missing";
import { find, S } from "../../core/store";
import { PROPOSAL_FILE } from "../../domain/proposals/proposal";
import { mailAtt } from "../../domain/sending/draft";
import { mailTab, showMailTab } from "../../domain/sending/mail-tabs";
import { linkedProposal } from "../../domain/sending/offer";
import type { Recipient } from "../../domain/sending/recipients";
import { askPick } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { showRow } from "../../ui/lists/long-list";
import { everybody } from "./bulk/people";
import { emptyMail, fileNames, isMailOwn, putProposalIn, takeFilesOff } from "./draft";
import { inBrief } from "./recipients";
import { syncRecommendedDraft } from "./recommended";

/** Each conversation has a message of its own, so nothing of another stands in the way. */
function openConversation(id: string): void {
  const take = (): void => {
    showMailTab("chat");
    S.mailTo = [id];
    S.mailQ = "";
  };
  void openOver("mail", () => showRow("mail-chat", id), { take });
}

const NAMED = 8;

type Way = "as it is" | "anew";

/**
 * Who comes gets the next mail, and nobody else. Where somebody has written for others, attached something or typed
 * their addresses in, they say what becomes of that. Nothing when they would rather stay.
 */
async function askWay(to: readonly Recipient[]): Promise<Way | null> {
  const now = everybody();
  const leaving = now.filter((one) => !to.includes(one));
  const isForOthers = leaving.length > 0 || !now.length;
  const isTyped = leaving.some(({ id }) => !id);
  if (!to.length || !isForOthers || !(isMailOwn() || isTyped)) return "as it is";
  const only = `${inBrief(to, NAMED)}에만 보내요`;
  const files = fileNames(mailAtt().files);
  return askPick<Way>(
    "쓰던 메일이 있어요",
    [
      {
        value: "as it is",
        label: "쓰던 메일 그대로",
        desc: dotted(only, files && `첨부한 파일도 그대로예요 (${files})`),
      },
      { value: "anew", label: "새로 쓰기", desc: `${only} · 쓰던 메일은 지워져요`, danger: isMailOwn() },
    ],
    { desc: leaving.length ? `${조사(inBrief(leaving, NAMED), "은")} 받는 곳에서 빠져요` : "" },
  );
}

/** Nothing of the last mail is left but its people. */
function beginAnew(): void {
  emptyMail();
  const extras = mailAtt();
  takeFilesOff(extras.files);
  extras.std = [];
  S.mailProds = [];
}

/** They are all who get the mail. A proposal that none of them may read is not for it. */
function writeTo(people: readonly Brand[]): void {
  S.mailTo = people.map(({ id }) => id);
  S.mailDirect = [];
  if (!people.some(linkedProposal)) S.mailProposalId = undefined;
}

/** In a small window, the list of advertisers stands above the letter that somebody has come for. */
function showLetter(): void {
  const top = $("#view .m-who");
  if (top && top.getBoundingClientRect().top > innerHeight * 0.75) top.scrollIntoView();
}

/** Comes with people to write to, a proposal for them, or both. One alone is written to where one is at work. */
export async function openMail({ to = [], proposal }: MailGiven): Promise<void> {
  const people = to.flatMap((id) => find("crm", id) ?? []);
  const [first] = to;
  if (first && !people.length) return void findOrTell("crm", first);
  if (proposal && !findOrTell("proposals", proposal)) return;
  if (first && to.length === 1 && !proposal && mailTab() === "chat") return openConversation(first);
  const way = await askWay(people);
  if (!way) return;
  let letter = "";
  const take = (): void => {
    showMailTab("bulk");
    if (way === "anew") beginAnew();
    // Nobody has written in it: it takes the text that suits them.
    else if (!isMailOwn()) S.mailTpl = S.mailDraft = S.mailPolished = undefined;
    if (people.length) writeTo(people);
    S.mailQ = "";
    if (proposal) {
      putProposalIn(proposal);
      // Copies of it that somebody has attached as files may be older.
      takeFilesOff(mailAtt().files.filter(({ name }) => name.startsWith(PROPOSAL_FILE)));
    }
    letter = syncRecommendedDraft();
  };
  // Sent as it was made, it is no empty document that somebody leaves behind.
  if (proposal) hooks.forgetDocJustMade?.();
  await go("mail", { take });
  showLetter();
  const design = mayPublish("proposal") ? " + 디자인 파일 첨부" : "";
  const news = dotted(proposal && `제안서를 메일에 담았어요 — 본문 글${design}`, letter);
  if (news && S.route === "mail") toast(news);
}

import { $ } from "../../base/dom";
import { dotted, 조사 } from "../../base/korean";
import { mayPublish } from "../../core/access";
import { hooks, type MailGiven } from "../../core/hooks";
import { findOrTell } from "../../core/missing";
import { go, openOver } from "../../core/navigation";
import { find, S } from "../../core/store";
import { PROPOSAL_FILE } from "../../domain/proposals/proposal";
import { mailAtt } from "../../domain/sending/draft";
import { showMailTab } from "../../domain/sending/mail-tabs";
import type { Recipient } from "../../domain/sending/recipients";
import { askPick } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { showRow } from "../../ui/lists/long-list";
import { everybody } from "./bulk/people";
import { emptyMail, isMailOwn, releaseFile } from "./draft";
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

function namesOf(people: readonly Recipient[]): string {
  const names = people.slice(0, NAMED).map(({ brand }) => brand);
  const more = people.length - names.length;
  return names.join(", ") + (more ? ` 외 ${more}곳` : "");
}

/** Programmes and standard papers alone are what the last sending has left. */
const isBegun = (): boolean =>
  isMailOwn() || !!S.mailInf?.length || !!find("proposals", S.mailProposalId) || everybody().length > 0;

type Way = "join" | "anew";

/** Whether what is given joins the mail that is being written for others. Nothing when the person would rather not. */
async function askWay(to: readonly Recipient[]): Promise<Way | null> {
  const now = everybody();
  const others = now.filter((one) => !to.includes(one));
  if (!isBegun() || (now.length && !others.length)) return "join";
  const all = namesOf([...others, ...to]);
  const joined = to.length ? "같은 메일을 받아요" : "제안서를 받아요";
  return askPick<Way>(others.length ? `${inBrief(others)}에 쓰던 메일이 있어요` : "쓰던 메일이 있어요", [
    {
      value: "join",
      label: "쓰던 메일에 더하기",
      desc: all ? `${조사(all, "이")} ${joined}` : "쓰던 글과 첨부가 그대로 남아요",
    },
    {
      value: "anew",
      label: "새로 쓰기",
      desc: `${to.length ? `${namesOf(to)}에만 보내요` : "받는 곳도 새로 골라요"} · 쓰던 메일은 지워져요`,
      danger: isMailOwn(),
    },
  ]);
}

/** Nothing of the last mail is left: neither its people, nor what they were to get. */
function beginAnew(): void {
  emptyMail();
  mailAtt().std = [];
  Object.assign(S, { mailProds: [], mailTo: [], mailDirect: [] });
}

function attach(proposal: string): void {
  S.mailProposalId = proposal;
  const extras = mailAtt();
  const isCopy = ({ name }: { name: string }): boolean => name.startsWith(PROPOSAL_FILE);
  extras.files.filter(isCopy).forEach(releaseFile);
  extras.files = extras.files.filter((file) => !isCopy(file));
  if (!extras.std.includes("proposal")) extras.std = [...extras.std, "proposal"];
}

/** In a small window, the list of advertisers stands above the letter that somebody has come for. */
function showLetter(): void {
  const top = $("#view .m-who");
  if (top && top.getBoundingClientRect().top > innerHeight * 0.75) top.scrollIntoView();
}

/** Comes with people to write to, a proposal for them, or both. */
export async function openMail({ to = [], proposal }: MailGiven): Promise<void> {
  const people = to.flatMap((id) => find("crm", id) ?? []);
  const [first] = to;
  if (first && !people.length) return void findOrTell("crm", first);
  if (proposal && !findOrTell("proposals", proposal)) return;
  if (first && to.length === 1 && !proposal) return openConversation(first);
  const way = await askWay(people);
  if (!way) return;
  let letter = "";
  const take = (): void => {
    showMailTab("bulk");
    if (way === "anew") beginAnew();
    else if (!isBegun()) emptyMail();
    S.mailTo = [...new Set([...(S.mailTo ?? []), ...people.map(({ id }) => id)])];
    S.mailQ = "";
    if (proposal) attach(proposal);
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

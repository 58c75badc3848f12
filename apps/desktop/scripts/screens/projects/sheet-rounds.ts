import type { Campaign, Project } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted, 조사 } from "../../base/korean";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { findOrTell } from "../../core/records/missing";
import { change, saveText } from "../../core/records/save";
import { isOpen } from "../../core/render";
import { find } from "../../core/store";
import { campOf } from "../../domain/campaigns/round";
import { roundsOf } from "../../domain/projects/work";
import { roundCard } from "../../pieces/rounds";
import { openCampaigns } from "../../tools/open-record";
import { option } from "../../ui/fields/options";
import { askOk } from "../../ui/layers/ask";
import { closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

/** Rounds of the advertiser that are still under way, and not in this project. */
const linkable = ({ id, crm }: Project): Campaign[] =>
  crm && may("update", "campaigns")
    ? campOf(crm).filter(({ proj, status }) => proj !== id && status !== "live" && status !== "hold")
    : [];

const nameOf = ({ round, product }: Campaign): string => dotted(round || "회차", product);

function linkLine(project: Project): Markup {
  const rounds = linkable(project);
  if (!rounds.length) return nothing;
  const choice = (round: Campaign): Markup => {
    const other = find("projects", round.proj);
    return option(round.id, nameOf(round) + (other ? ` — ${other.title} 에 걸림` : ""));
  };
  return html`<div class="row keep"><select class="field pick sm grow" id="pj-round" data-keep aria-label="진행표 걸기">${option("", "진행표 걸기")}${rounds.map(choice)}</select>
    <button type="button" class="btn sm" data-a="link-round">걸기</button></div>`;
}

export function roundsPart(project: Project): Markup {
  const rounds = roundsOf(project.id);
  const line = linkLine(project);
  if (!rounds.length && line === nothing) return nothing;
  return html`<section class="part beside"><header class="part-h"><h3 class="part-t">진행표${rounds.length > 0 && html` <span class="sec-n">${rounds.length}</span>`}</h3>
    ${rounds.length > 0 && !!boardOf(project.id) && isOpen("campaign") && html`<button type="button" class="link" data-a="rounds">자세히 보기</button>`}</header>
    <div class="grow col">${rounds.map(roundCard)}${line}</div></section>`;
}

/** Whose board shows the rounds: a project without an advertiser may have rounds of one. */
const boardOf = (id: string): string =>
  find("projects", id)?.crm || roundsOf(id).find(({ crm }) => crm)?.crm || "";

export function openRounds(id: string): void {
  closeModal();
  openCampaigns(boardOf(id));
}

export function openRoundOfProject(id: string): void {
  const round = findOrTell("campaigns", id);
  if (!round) return;
  closeModal();
  const crm = round.crm || find("projects", round.proj)?.crm;
  // A round without an advertiser stands on no board. Its settings open alone.
  if (crm) openCampaigns(crm, () => hooks.campEdit?.(id));
  else hooks.campEdit?.(id);
}

/** Hangs a round on the project. It belongs to one at most, so leaving another is asked about. */
export async function linkRound(id: string, roundId: string): Promise<void> {
  if (!roundId) {
    toast("걸 회차를 골라 주세요");
    return;
  }
  const round = findOrTell("campaigns", roundId);
  if (!round) return;
  const name = round.round || "회차";
  const other = find("projects", round.proj);
  if (other && other.id !== id) {
    const desc = `지금은 「${other.title}」에 걸려 있어요.\n여기로 걸면 그 프로젝트에서는 빠집니다.`;
    if (!(await askOk(`${조사(`「${name}」`, "를")} 옮길까요?`, { desc, ok: "옮기기", no: "취소" }))) return;
  }
  const outcome = await change("campaigns", roundId, (one) => {
    one.proj = id;
  });
  toast(saveText(outcome, `${조사(name, "를")} 걸었어요`, "서버가 받지 않아 걸지 못했어요"));
}

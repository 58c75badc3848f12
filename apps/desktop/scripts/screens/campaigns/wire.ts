import { $ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { isPM } from "../../core/access";
import { hooks } from "../../core/hooks";
import { go } from "../../core/navigation";
import { once } from "../../core/once";
import { findOrTell } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { campBoardPull } from "../../domain/campaigns/boards";
import { addNextRound, knowsRounds } from "../../domain/campaigns/next-round";
import { campScriptOf } from "../../domain/campaigns/sharing";
import { castContractOf } from "../../domain/contracts/performer";
import { openBrand, openDoc } from "../../tools/open-record";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { untilPause } from "../../ui/hand/letters";
import { modalOpen } from "../../ui/layers/sheet";
import { copyAndTell, toast } from "../../ui/layers/toast";
import { wireListKeys } from "../../ui/lists/list-keys";
import { showRow, wireLongLists } from "../../ui/lists/long-list";
import { boardCapRefresh } from "./board-line";
import { brandShown } from "./brands";
import { campCastPick } from "./cast/dialog";
import { openFix, takeReceipt, wireDays } from "./days";
import { payoutLink } from "./payout-link";
import { contractWork } from "./performer";
import { campEdit } from "./settings/sheet";
import { campShare } from "./share/window";
import { campSweep } from "./sweep";
import { BRAND_LIST } from "./view";

const SETTLE_MS = 80;
const SWEEP_AFTER_MS = 700;

async function addRound(button: HTMLButtonElement): Promise<void> {
  const brand = brandShown();
  if (!brand || !(await withButton(button, () => knowsRounds(brand.id)))) return;
  const { round, saved } = addNextRound(brand.id);
  // Whoever has gone on meanwhile finds it on the board.
  const isStillThere = () => S.route === "campaign" && brandShown()?.id === brand.id && !modalOpen();
  setTimeout(async () => {
    await untilPause();
    if (isStillThere()) campEdit(round.id);
  }, SETTLE_MS);
  toast(saveText(await saved, ""));
}

async function copy(id: string, what: "phone" | "address"): Promise<void> {
  const text = find("influencers", find("campaigns", id)?.cast)?.[what];
  if (text) await copyAndTell(text, "복사했어요 — 화면에는 안 떴지만 원본이 들어갔어요", "복사하지 못했어요");
}

/** On an old page, colleagues may have drafted it since, or agreed on another fee with the performer. */
async function draftContract(id: string): Promise<void> {
  const cast = find("campaigns", id)?.cast;
  const influencers = cast ? [cast] : [];
  await lookAgain({ campaigns: [id], influencers, contracts: "all", ctTemplates: "all" });
  // Whoever has gone on meanwhile stays there.
  if (S.route !== "campaign") return;
  const round = find("campaigns", id);
  const performer = find("influencers", round?.cast);
  if (round && performer && castContractOf(round, performer))
    return toast("그 사이 만들어진 출연 계약서가 있어요");
  await hooks.ctCastNew?.(id);
}

async function makeContract(id: string): Promise<void> {
  if (!isPM()) return toast("출연 계약서는 PM 만 만들 수 있어요");
  const work = once(contractWork(id), () => draftContract(id));
  render();
  try {
    await work;
  } catch (error) {
    console.error("[진행표]", messageOf(error));
    toast("계약서를 만들지 못했어요 — 담당자에게 알려 주세요");
  } finally {
    render();
  }
}

function openPaper(id: string, kind: "prop" | "script"): void {
  const round = findOrTell("campaigns", id);
  if (!round) return;
  const paper = kind === "prop" ? round.prop : campScriptOf(round)?.id;
  if (paper) openDoc(kind === "prop" ? "proposal" : "script", paper);
}

/** Another advertiser begins with the first round, however far the last one was read. */
function showBrand(id: string): void {
  S.camp = id;
  render();
  const rounds = $("#cp-rounds");
  if (rounds && rounds.getBoundingClientRect().top < 0) rounds.scrollIntoView({ block: "start" });
}

const actions: Actions = {
  crm: () => void go("crm"),
  add: (_, button) => void addRound(button as HTMLButtonElement),
  brand: showBrand,
  card: () => openBrand(brandShown()?.id ?? ""),
  share: () => campShare(brandShown()?.id ?? ""),
  got: takeReceipt,
  fix: openFix,
  settings: (id) => campEdit(id),
  prop: (id) => openPaper(id, "prop"),
  script: (id) => openPaper(id, "script"),
  cast: (id) => campCastPick(id),
  "copy-phone": (id) => void copy(id, "phone"),
  "copy-address": (id) => void copy(id, "address"),
  "cast-contract": (id) => void makeContract(id),
  "payout-link": (id) => void payoutLink(id),
};

/** Whoever left the settings for a document comes back to them. */
function goOnWithSettings(): void {
  const { backTo } = S;
  if (backTo?.kind !== "campEdit") return;
  S.backTo = undefined;
  // On another advertiser's board they would lie over the wrong rounds.
  const round = find("campaigns", backTo.id);
  if (round && round.crm === brandShown()?.id) setTimeout(() => campEdit(round.id));
}

async function pull(crmId: string): Promise<void> {
  if (await campBoardPull(crmId)) render();
  else boardCapRefresh(crmId);
}

export function wireCampaign(view: HTMLElement, signal: AbortSignal): void {
  wireLongLists(view);
  wireListKeys($("#cp-brands", view), BRAND_LIST, signal);
  wireActions(view, actions, signal);
  wireDays(view, signal);
  // Whoever comes from a brand card sees where in the list they are.
  if (S.camp && $(".enter", view)) showRow(BRAND_LIST, S.camp);
  // Whoever reads about the first one stays there, even when colleagues' rounds put another before it.
  S.camp ||= brandShown()?.id;
  goOnWithSettings();
  void pull(brandShown()?.id ?? "");
  if (S.campSwept) return;
  S.campSwept = true;
  setTimeout(() => {
    // Somebody who has gone on, or is in a dialog by now, is asked at the next visit.
    if (S.route === "campaign" && !modalOpen()) void campSweep();
    else S.campSwept = false;
  }, SWEEP_AFTER_MS);
}

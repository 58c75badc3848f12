import { type Brand, type Campaign, roundTitle } from "../../../../../../contracts";
import type { CampaignBoard } from "../../../../backend/commands-public";
import { html, type Markup, nothing } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { mayPublish } from "../../../core/access";
import { unread } from "../../../core/records/save";
import { find } from "../../../core/store";
import { type BoardState, boardOf } from "../../../domain/campaigns/boards";
import {
  campScriptOf,
  campShareScriptText,
  campShowsAddress,
  roundNote,
} from "../../../domain/campaigns/sharing";
import { feeKnown } from "../../../domain/influencers/influencer";
import { aboutBlanks, offerOf } from "../../../domain/proposals/proposal";
import { notedByPeople } from "../../../domain/scripts/script";
import { closeButton } from "../../../ui/layers/sheet";

/** What the share window knows. It asks the server itself: what the cache says may be old. */
export interface Share {
  state: BoardState;
  board: CampaignBoard | undefined;
  /** The server has answered, or could not. */
  asked: boolean;
  sending: boolean;
  chosen: Set<string>;
}

const NOTE_SIGNS = 40;
/** What somebody noted may have been meant for colleagues: whoever shares it reads how it begins. */
const quoted = (label: string, text: string): string | false =>
  !!text && `${label} “${text.length > NOTE_SIGNS ? `${text.slice(0, NOTE_SIGNS)}…` : text}”`;

/** What the advertiser reads of something that belongs to a round, and what its sender is told of that. */
interface Beside {
  shown?: string;
  said?: string;
}

function aboutProposal(round: Campaign): Beside {
  const { shareProp, prop } = round;
  if (!shareProp || !prop) return {};
  const proposal = offerOf(round);
  if (!proposal && find("proposals", prop))
    return { said: "걸린 제안서가 이제 다른 광고주 것이라 올리지 않습니다" };
  // Proposals come last: one that is on its way goes along, and one that was deleted does not.
  if (!proposal && !unread().includes("proposals")) return {};
  return mayPublish("proposal")
    ? { shown: "제안서", said: aboutBlanks(proposal) }
    : { said: "제안서는 올릴 권한이 있는 분이 공유해야 보입니다" };
}

function aboutScript(round: Campaign): Beside {
  if (!round.shareScript) return {};
  const script = campShareScriptText(round) ? campScriptOf(round) : undefined;
  return script
    ? { shown: dotted("대본", quoted("대본 메모", notedByPeople(script))) }
    : { said: "대본은 씬이 비어 있어 안 보입니다" };
}

function aboutPerformer(round: Campaign): Beside {
  const performer = find("influencers", round.cast);
  if (!performer) return {};
  if (!campShowsAddress(round, performer)) return { shown: "출연자" };
  return feeKnown(performer)
    ? { shown: "출연자와 주소" }
    : { shown: "출연자", said: "제품 보내실 주소는 PM이 공유해야 보입니다" };
}

/** Everything that the advertiser reads beside the days, as the board shows it. */
function goesAlong(round: Campaign): string {
  const [proposal, script, performer] = [aboutProposal(round), aboutScript(round), aboutPerformer(round)];
  const note = quoted("비고", roundNote(round));
  const shown = dotted(proposal.shown, script.shown, performer.shown, note);
  return dotted(shown ? `${shown} 함께 보임` : "일정만 보임", script.said, proposal.said, performer.said);
}

const choice = (round: Campaign, chosen: ReadonlySet<string>): Markup =>
  html`<label class="it ck"><input type="checkbox" class="ck-i" name="round" value="${round.id}" id="cp-share-${round.id}"${chosen.has(round.id) && html` checked`}>
    <span class="grow"><span class="it-t">${roundTitle(round)}</span><span class="it-s">${goesAlong(round)}</span></span></label>`;

const copyButton = html`<button type="button" class="btn" data-a="copy" id="cp-copy">주소 복사</button>`;

const addressField = (label: string, url: string, about: string): Markup =>
  html`<span class="lbl">${label}</span><div class="row keep"><span class="field cp-url grow">${url}</span>${copyButton}</div><p class="hint">${about}</p>`;

function address({ state, board, asked }: Share, brand: Brand): Markup {
  if (state === "off") return nothing;
  if (state === "on" && board) {
    const issued = board.issuedAt ? `${board.issuedAt} 발급 · ` : "";
    return addressField("지금 열려 있는 주소", board.url, `${issued}링크가 있는 분은 누구나 볼 수 있어요`);
  }
  const last = boardOf(brand.id)?.url;
  if (last)
    return addressField(
      "지난번 확인한 주소",
      last,
      asked
        ? "지금 서버에 닿지 않아 아직 열려 있는지는 확인 못 했어요 · 복사는 됩니다"
        : "열려 있는지 확인 중이에요 · 복사는 됩니다",
    );
  const why = asked
    ? "상태를 확인하지 못했어요 — 서버에 닿지 않습니다. 확인되기 전에는 만들거나 끊지 않습니다(이미 보낸 주소가 갈라질 수 있어요)."
    : "확인 중…";
  return html`<span class="lbl">지금 열려 있는 주소</span><p class="nil" role="status">${why}</p>`;
}

/** Before the server has told how things stand, an address might be made beside one that is open. */
export const maySend = ({ state, chosen, sending }: Share): boolean =>
  state !== "unknown" && chosen.size > 0 && !sending;

export function shareView(brand: Brand, rounds: readonly Campaign[], share: Share): Markup {
  const { state, asked, sending, chosen } = share;
  const list = rounds.length ? rounds.map((round) => choice(round, chosen)) : html`<p class="nil">없음</p>`;
  const send = sending ? "만드는 중…" : state === "on" ? "내용 갱신" : "주소 만들기";
  return html`<h2 class="mdl-t">${brand.brand} 진행표 공유</h2><p class="mdl-s">광고주가 우리와 같은 화면을 봅니다 · ${rounds.length}편</p>
    ${!rounds.length && html`<div class="tip warn">아직 진행표가 없어요 — 캠페인을 먼저 추가해 주세요</div>`}
    <span class="lbl">보낼 내용</span><div class="vscroll" style="--max:300px">${list}</div>
    <p class="hint">체크를 끄면 그 회차는 광고주에게 안 보입니다 · 제안서·대본 공개 여부는 각 캠페인 설정에서 켭니다</p>
    ${address(share, brand)}
    <div class="mdl-f">${state === "on" && html`<button type="button" class="btn quiet danger left" data-a="revoke" id="cp-revoke"${sending && html` disabled`}>공유 끊기</button>`}
      ${closeButton()}${state === "unknown" && asked && html`<button type="button" class="btn" data-a="again" id="cp-again">다시 확인</button>`}
      <button type="button" class="btn pri" data-a="send" id="cp-send"${!maySend(share) && html` disabled`}${sending && html` aria-busy="true"`}>${send}</button></div>`;
}

/** Whoever has just opened a board sends its address on. */
export const linkView = (brand: Brand, url: string): Markup =>
  html`<h2 class="mdl-t">${brand.brand}에 보낼 주소</h2><p class="mdl-s">이 주소를 열면 바로 진행표가 보입니다</p>
    <span class="lbl">주소</span><div class="field cp-url">${url}</div>
    <div class="tip warn below">링크가 있는 분은 누구나 볼 수 있습니다. 필요 없어지면 "브랜드에 공유"를 다시 눌러 "공유 끊기"로 닫아주세요.</div>
    <div class="mdl-f">${closeButton()}<button type="button" class="btn pri" data-a="copy" data-focus>주소 복사</button></div>`;

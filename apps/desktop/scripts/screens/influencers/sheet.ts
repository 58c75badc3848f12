import { CONTRACT_URL_RE, type Influencer } from "../../../../../contracts";
import { fmtPhone } from "../../base/contact";
import { $ } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { findOrTell } from "../../core/records/missing";
import { change, saveText } from "../../core/records/save";
import { wireTyping } from "../../core/records/typing";
import { DB, find } from "../../core/store";
import { INF_FOLLOWERS, infFollowerText } from "../../domain/influencers/followers";
import { feeKnown, managerOf, 제안거절 } from "../../domain/influencers/influencer";
import { INF_PROGRESS } from "../../domain/influencers/progress";
import { introduceNoMore } from "../../domain/sending/draft";
import { infBadge } from "../../pieces/influencers";
import { recordSheet } from "../../pieces/record-sheet";
import { type Choice, cell, choiceCell } from "../../ui/fields/cells";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { closeButton } from "../../ui/layers/sheet";
import { copyAndTell, toast } from "../../ui/layers/toast";
import { influencerName, markPayoutDone, sentText } from "./payouts";
import { COPIES, copyFact, type PayoutCopy, payoutFact, payoutFacts, payoutNote } from "./sheet-payout";
import { suggestions } from "./table";
import { feeNote, fillFee, readField, writeField } from "./write";

/** Everybody on the roster, and the present one also when they have left. */
function managers(person: Influencer): Choice[] {
  const now = managerOf(person);
  const staff = DB.staff.map(({ id, name }): Choice => [id, name]);
  const left: Choice[] = now && !find("staff", now) ? [[now, now]] : [];
  return [["", "미지정"], ...staff, ...left];
}

const field = (name: string, of: string, value: string | undefined, hint: string, list?: string): Markup =>
  html`<span class="kv-k">${name}</span><span>${cell({ field: of, name, value, hint, ...(list && { list }) })}</span>`;

function facts(person: Influencer): Markup {
  const { followers, price, instagram, phone, address, progress, note } = person;
  // Where these are kept back, an empty field would have people write over what they cannot see.
  const known = feeKnown(person);
  return html`<div class="kv even inf-kv below">
    <span class="kv-k">담당</span><span>${choiceCell({ field: "manager", value: managerOf(person), name: "담당" }, managers(person))}</span>
    ${field("팔로워", "followers", followers, "예: 12.3만 · 123000", "inf-sheet-followers")}
    ${known && html`${field("단가", "price", price, "원 단위 숫자")}<span></span><span class="note">${feeNote(person)}</span>`}
    ${field("인스타", "instagram", instagram, "@ / URL")}
    ${copyFact("연락처", fmtPhone(phone), "phone")}${copyFact("주소", address, "address")}
    ${known && html`${field("진행", "progress", progress, "미컨택", "inf-sheet-progress")}${field("비고", "note", note, "-")}`}</div>
    ${suggestions("inf-sheet-followers", INF_FOLLOWERS)}${suggestions("inf-sheet-progress", INF_PROGRESS)}`;
}

function consent({ proposalOk }: Influencer): Markup {
  if (typeof proposalOk !== "boolean") return nothing;
  return payoutFact(
    "제안",
    proposalOk
      ? "광고·협찬 제안 받기에 동의했어요"
      : "광고·협찬 제안을 받지 않겠다고 했어요 — 브랜드 소개 메일·광고 문자에서 자동으로 빠져요",
  );
}

function view(person: Influencer): Markup {
  const size = infFollowerText(person.followers);
  return html`<h2 class="mdl-t">${person.name || "이름 없음"}</h2>
    <div class="row">${infBadge(person.followers)}${size && html`<span class="note">${size}</span>`}</div>
    ${facts(person)}<hr class="sep"><div class="kv even inf-kv">${payoutFacts(person)}${consent(person)}</div>${payoutNote(person)}
    <div class="mdl-f">${!제안거절(person) && html`<button type="button" class="btn quiet danger left" data-a="stop" id="inf-stop">광고·협찬 제안 그만 보내기</button>`}
      ${closeButton()}</div>`;
}

async function copy(id: string, what: PayoutCopy): Promise<void> {
  const person = findOrTell("influencers", id);
  if (!person) return;
  const text = COPIES[what](person);
  if (!text) return toast("복사할 값이 없어요");
  await copyAndTell(text, "복사했어요", "복사하지 못했어요");
}

/** For somebody who has told us to stop. Only they themselves can allow it again. */
async function stopProposals(id: string): Promise<void> {
  const person = findOrTell("influencers", id);
  if (!person) return;
  const name = influencerName(person);
  const sure = await askOk(`${name}에게 광고·협찬 제안을 그만 보낼까요?`, {
    desc: "브랜드 소개 메일 라인업과 광고 문자에서 빠지고, 다시 받으려면 본인이 정산 링크에서 체크해야 해요.",
    ok: "그만 보내기",
    danger: true,
  });
  if (!sure) return;
  introduceNoMore(id);
  const outcome = await change("influencers", id, (one) => {
    one.proposalOk = false;
    one.mailing = false;
  });
  const waiting =
    "아직 서버에 저장되지 않았어요 — 연결되면 자동으로 다시 보내요. 위쪽 동기화 표시를 확인해 주세요";
  toast(sentText(outcome, `${name}에게는 이제 광고·협찬 제안을 보내지 않아요`, waiting));
}

const ONLY_DRIVE =
  "구글 드라이브·문서 링크만 넣을 수 있어요 (https://docs.google.com/… 또는 https://drive.google.com/…)";

const contractInput = () => $<HTMLInputElement>("#modal-in [data-field=contractUrl]");

/**
 * The link of the contract goes into the record while it is typed, and an address that is no contract's never
 * does. Only when the field is left is it clear whether more was typed behind the link, or the link was taken
 * out.
 */
function contractField(id: string) {
  let before = "";
  return {
    enter(): void {
      before = find("influencers", id)?.contractUrl ?? "";
    },
    write(person: Influencer, text: string): void {
      const link = text.trim();
      if (link && CONTRACT_URL_RE.test(link)) person.contractUrl = link;
    },
    leave(person: Influencer): void {
      const input = contractInput();
      const link = input?.value.trim() ?? "";
      const fits = CONTRACT_URL_RE.test(link);
      person.contractUrl = fits ? link : before;
      if (input) input.value = person.contractUrl;
      if (!fits) toast(ONLY_DRIVE);
    },
  };
}

type ContractField = ReturnType<typeof contractField>;

function wire(root: HTMLElement, id: string, contract: ContractField, signal: AbortSignal): void {
  const actions: Actions = {
    copy: (_, { dataset }) => void copy(id, dataset.k as PayoutCopy),
    done: () => void markPayoutDone(id, true),
    undone: () => void markPayoutDone(id, false),
    stop: () => void stopProposals(id),
  };
  wireActions(root, actions, signal);
  const entered = ({ target }: Event): void => {
    if (target === contractInput()) contract.enter();
  };
  root.addEventListener("focusin", entered, { signal });
  wireTyping(
    root,
    {
      ...({ collection: "influencers", id, read: readField } as const),
      write: (person, name, text) =>
        name === "contractUrl" ? contract.write(person, text) : writeField(person, name, text),
      leave: (person, name) => name === "contractUrl" && contract.leave(person),
      follows: fillFee,
      redraws: () => true,
      saved: (outcome) => toast(saveText(outcome, "", "서버가 받지 않아 저장하지 못했어요")),
    },
    signal,
  );
}

/** One person in detail: what the table shows of them, how they are paid, and whether they want to hear from us. */
export function infSheet(id: string): boolean {
  // Made once a sheet: it remembers, through its draws, what stood in the field when somebody entered it.
  const contract = contractField(id);
  return recordSheet("influencers", id, {
    view,
    wire: (root, _, signal) => wire(root, id, contract, signal),
    wide: false,
  });
}

import type { Brand, Contract, Proposal, Script } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { $$ } from "../../../base/dom";
import { html, type Markup, nothing } from "../../../base/html";
import { nf } from "../../../base/numbers";
import { canMoney, canSee, MASK } from "../../../core/access";
import { DESKS } from "../../../core/desks";
import { type DocKind, hooks } from "../../../core/hooks";
import { onceProposalsRead } from "../../../core/records/once-read";
import { isOpen } from "../../../core/render";
import { find } from "../../../core/store";
import { docSlkCard } from "../../../domain/cards";
import { ctName, ctOf, ctStatus } from "../../../domain/contracts/contract";
import { changedOn } from "../../../domain/papers";
import { totalText } from "../../../domain/proposals/pricing";
import { ppOf } from "../../../domain/proposals/proposal";
import { filledWord, scFilledOf } from "../../../domain/scripts/scenes";
import { scOf, scTitle } from "../../../domain/scripts/script";
import { PROP_STATUS, type Word } from "../../../domain/words";
import { tag } from "../../../pieces/tags";
import { icon } from "../../../ui/drawing/icons";
import { waitNote } from "../../../ui/lists/empty";
import { factLine } from "../../../ui/lists/fact-line";
import { mayMake } from "./make";
import { caption, counted, linkButton, nil, part } from "./parts";

/** What a proposal comes to, for those who may see amounts. */
export const totalOf = (proposal: Proposal): string => (canMoney() ? totalText(proposal) : MASK);

/** The chat's name of each kind, and the attribute by which its row is known there. */
const ROWS = {
  script: { card: "script", attribute: "data-scgo", open: "열기" },
  proposal: { card: "prop", attribute: "data-ppgo", open: "제안서 열기" },
  contract: { card: "contract", attribute: "data-ctgo", open: "열기" },
} as const;

interface Line {
  id: string;
  state: Word;
  title: string;
  about: readonly (string | false | null)[];
}

function row(kind: DocKind, { id, state, title, about }: Line): Markup {
  const content = html`<span class="state">${tag(state)}</span>
    <span class="grow"><span class="it-t one">${title}</span>${factLine(...about)}</span>`;
  if (!isOpen(DESKS[kind].route)) return html`<li class="it slim" data-id="${id}">${content}</li>`;
  const { attribute, open } = ROWS[kind];
  return html`<li data-id="${id}"><button type="button" class="it tap slim" data-a="open-${kind}" ${attribute}="${id}" title="${open}">${content}${icon("chevron-right", "s")}</button></li>`;
}

const scriptLine = (script: Script): Line => {
  const filled = scFilledOf(script);
  const state = filledWord(filled);
  return {
    id: script.id,
    state: [state, state === "완성" ? "ok" : state === "작성 중" ? "a" : ""],
    title: scTitle(script),
    about: [
      script.product || "제품 미기재",
      script.blocks[0]?.title || "콘텐츠",
      `씬 ${filled.fil}/${filled.tot}`,
      dayOf(changedOn(script)),
    ],
  };
};

const proposalLine = (proposal: Proposal): Line => {
  return {
    id: proposal.id,
    state: PROP_STATUS[proposal.status] ?? ["", ""],
    title: `${proposal.brand || "업체 미지정"} 콘텐츠 캠페인 제안서`,
    about: [totalOf(proposal), `콘텐츠 ${proposal.blocks.length}편`, dayOf(changedOn(proposal))],
  };
};

const contractLine = (contract: Contract, { brand }: Brand): Line => ({
  id: contract.id,
  state: ctStatus(contract),
  title: ctName(contract, contract.company || brand),
  about: [
    !!contract.amount && `${nf(contract.amount)}원`,
    dayOf(changedOn(contract)),
    !!contract.pdfAt && `PDF ${dayOf(contract.pdfAt)}`,
  ],
});

interface List {
  title: string;
  note?: string;
  make: string;
  empty: readonly [text: string, note: string];
}

function list(kind: DocKind, { title, note, make, empty }: List, lines: readonly Line[]): Markup {
  if (!lines.length && !mayMake(kind)) return nothing;
  const content = lines.length ? html`<ul>${lines.map((line) => row(kind, line))}</ul>` : nil(...empty);
  const beside = html`${!!note && caption(note)}${mayMake(kind) && linkButton(`add-${kind}`, make)}`;
  return part(counted(title, lines.length), content, beside);
}

/** Everything that was written for the advertiser. Contracts are for those who may open their screen. */
export const papersPart = (brand: Brand): Markup =>
  html`${list(
    "script",
    {
      title: "대본",
      make: "＋ 대본 만들기",
      empty: ["아직 대본이 없습니다", "폼 문의를 등록하면 대본 문서가 함께 만들어집니다"],
    },
    scOf(brand.id).map(scriptLine),
  )}${onceProposalsRead(
    () =>
      list(
        "proposal",
        {
          title: "제안서",
          make: "＋ 제안서 만들기",
          empty: ["아직 제안서가 없습니다", "보낼 프로그램과 금액이 정해지면 여기서 만드세요"],
        },
        ppOf(brand.id).map(proposalLine),
      ),
    part("제안서", waitNote()),
  )}${
    canSee("contract") &&
    list(
      "contract",
      {
        title: "계약서",
        note: "🔒 PM 전용",
        make: "＋ 계약서 만들기",
        empty: [
          "아직 계약서가 없습니다",
          "사업자등록증·제안서 내용이 자동으로 채워집니다 — 확인 후 PDF 로 뽑으세요",
        ],
      },
      ctOf(brand.id).map((contract) => contractLine(contract, brand)),
    )
  }`;

/** Their rows can be handed to colleagues: dragged into the chat, they arrive as cards. */
export function wireDocDrag(root: HTMLElement, crm: string): void {
  for (const { card, attribute } of Object.values(ROWS))
    for (const button of $$(`[${attribute}]`, root)) {
      const id = button.getAttribute(attribute) ?? "";
      const line = button.closest("li");
      if (line) hooks.slkDraggable?.(line, () => docSlkCard(card, id, find("crm", crm)));
    }
}

import type { Contract, Proposal, Script } from "../../../../../../contracts";
import { dayOf, newerFirst } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { nf } from "../../../base/numbers";
import { canSee } from "../../../core/access";
import { inCharge, personName } from "../../../core/people";
import { DB, type RecordOf, S } from "../../../core/store";
import { ctIsCast, ctName, ctStatus } from "../../../domain/contracts/contract";
import { isPriced, ppSum, totalText } from "../../../domain/proposals/pricing";
import { ppTitle } from "../../../domain/proposals/proposal";
import { filledWord, scFilledOf } from "../../../domain/scripts/scenes";
import { scBrand, scTitles } from "../../../domain/scripts/script";
import { PROP_STATUS, type Word } from "../../../domain/words";
import type { DocTab } from "../state";

type Papers = { prop: "proposals"; script: "scripts"; ct: "contracts" };
export type Paper = Proposal | Script | Contract;

/** How a paper of one kind is listed. */
interface Look {
  /** Whom it is for, as its mark begins. */
  brand: string;
  name: string;
  about: string;
  value?: Markup | string | false;
}

interface Kind<C extends Papers[DocTab]> {
  /** Label. */
  n: string;
  /** Colour of its mark. */
  hue: number;
  collection: C;
  /** What the trash files its copies under. */
  trash: string;
  /** Shown only to those who may open that screen. */
  screen?: "contract";
  /** Where a paper stands, by the keys of its filter. */
  key(paper: RecordOf<C>): string;
  sts: readonly (readonly [key: string, word: Word])[];
  /** Looks at many papers: what they need in common is gathered once. */
  looks(): (paper: RecordOf<C>) => Look;
  /** As a delete names it. */
  called(paper: RecordOf<C>): string;
}

const SCRIPT_STATES = [
  ["done", ["완성", "ok"]],
  ["doing", ["작성 중", "a"]],
  ["empty", ["비어 있음", ""]],
] as const satisfies readonly (readonly [string, Word])[];
const CONTRACT_STATES = ["signed", "confirmed", "draft"] as const;

const amount = (won: number, about: string): Markup =>
  html`<b class="strong">${nf(won)}</b><span class="it-s">${about}</span>`;

/** The kinds of papers that are made for advertisers, in the order of their tabs. */
const DOC_TABS: { [K in DocTab]: Kind<Papers[K]> } = {
  prop: {
    n: "제안서",
    hue: 211,
    collection: "proposals",
    trash: "proposal",
    key: ({ status }) => (Object.hasOwn(PROP_STATUS, status) ? status : "draft"),
    sts: Object.entries(PROP_STATUS),
    looks: () => (proposal) => {
      const { brand, blocks, commerce } = proposal;
      const totals = ppSum(proposal);
      const parts = [
        `콘텐츠 ${blocks.length}편`,
        commerce.length && "커머스 옵션",
        personName(inCharge(proposal)),
      ];
      return {
        brand,
        name: ppTitle(proposal),
        about: dotted(...parts),
        value: isPriced(totals) ? amount(totals.tot, "VAT 포함") : totalText(proposal),
      };
    },
    called: ({ brand }) => `${brand || "업체 미지정"} 제안서`,
  },
  script: {
    n: "대본",
    hue: 174,
    collection: "scripts",
    trash: "scripts",
    key: (script) =>
      SCRIPT_STATES.find(([, [word]]) => word === filledWord(scFilledOf(script)))?.[0] ?? "empty",
    sts: SCRIPT_STATES,
    looks() {
      const titleOf = scTitles();
      return (script) => {
        const { fil, tot } = scFilledOf(script);
        const about = `${script.product || "제품 미기재"} · 씬 ${fil}/${tot}`;
        return { brand: scBrand(script), name: titleOf(script), about };
      };
    },
    called: (script) => `${scBrand(script) || "브랜드 미정"} 촬영 대본`,
  },
  ct: {
    n: "계약서",
    hue: 272,
    collection: "contracts",
    trash: "contract",
    screen: "contract",
    key: ({ status }) => CONTRACT_STATES.find((key) => key === status) ?? "draft",
    sts: CONTRACT_STATES.map((status) => [status, ctStatus({ status })]),
    looks: () => (contract) => {
      const { company, program, amount: won } = contract;
      return {
        brand: company,
        name: ctName(contract, company || "상호 미정"),
        about: program || "프로그램 미정",
        value: !!won && amount(won, ctIsCast(contract) ? "출연료" : "부가세 별도"),
      };
    },
    called: ({ company }) => `${company || "상호 미정"} 계약서`,
  },
};

/** Any of them, for what treats all alike. */
type AnyKind = Kind<Papers[DocTab]>;
export const docTabOf = (key: DocTab): AnyKind => DOC_TABS[key] as unknown as AnyKind;

export const kindsShown = (): DocTab[] =>
  (Object.keys(DOC_TABS) as DocTab[]).filter((key) => {
    const { screen } = DOC_TABS[key];
    return !screen || canSee(screen);
  });

export const shownKind = (): DocTab => kindsShown().find((key) => key === S.docTab) ?? "prop";

/** All papers of a kind, the newest first. */
export function listedPapers(key: DocTab): Paper[] {
  const papers = DB[DOC_TABS[key].collection] as Paper[];
  return papers
    .map((paper) => ({ paper, at: `${dayOf(paper.at ?? "")} ${paper.id}` }))
    .sort(newerFirst)
    .map(({ paper }) => paper);
}

const ownerOf = (paper: Paper): string | null | undefined =>
  ("owner" in paper && paper.owner) || ("by" in paper ? paper.by : undefined);
export const isOwnPaper = (paper: Paper): boolean =>
  inCharge({ owner: ownerOf(paper), crm: paper.crm }) === S.me;

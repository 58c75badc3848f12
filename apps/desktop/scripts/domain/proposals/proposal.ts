import {
  newId,
  type ProgramKey,
  type Project,
  type Proposal,
  type ProposalBlock,
  programOf,
  programRows,
} from "../../../../../contracts";
import { calledName } from "../../../../../contracts/called";
import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { DB, find, S } from "../../core/store";
import { BRAND } from "../company";
import { ppAutoDis, ppBlocksSum } from "./pricing";
import { priceOf } from "./rates";

const PICTURE_SLOTS = 4;

/** A piece of content as it is offered. `fields` say what is different. */
export const newBlock = (fields: Partial<ProposalBlock>): ProposalBlock => ({
  id: newId(),
  preset: null,
  title: "콘텐츠",
  optional: false,
  price: 0,
  priceNote: "",
  shots: Array<null>(PICTURE_SLOTS).fill(null),
  rows: [],
  links: [],
  note: "",
  ...fields,
});

/** The piece with everything that the product master says of its programme, at today's price. */
export function ppBlock(preset: ProgramKey): ProposalBlock {
  const program = programOf(preset);
  if (!program) return newBlock({});
  const { n, optional, priceNote, shots, links, note } = program;
  return newBlock({
    preset,
    title: n,
    optional: !!optional,
    price: priceOf(preset),
    priceNote: priceNote ?? "",
    shots: Array<null>(shots || PICTURE_SLOTS).fill(null),
    rows: programRows(preset),
    links: [...links],
    note: note ?? "",
  });
}

/** A proposal that was saved as a file has a name that begins so. */
export const PROPOSAL_FILE = "제안서_";

/** Stands where nobody has named the advertiser or the product yet. */
export const UNNAMED = "OOO";

/** The advertiser's name on a proposal, as far as somebody has given one. */
export const nameOn = ({ brand }: Pick<Proposal, "brand">): string =>
  brand === UNNAMED ? "" : calledName(brand);

/** Facts of a piece that have something to say: whoever gets the paper reads no placeholder. */
export const factsOf = ({ rows }: Pick<ProposalBlock, "rows">): ProposalBlock["rows"] =>
  rows.filter(({ v }) => v.trim() !== UNNAMED);

/** For whoever lets a proposal out: what it does not say yet. */
export const aboutBlanks = (proposal: Pick<Proposal, "blocks"> | undefined): string =>
  proposal?.blocks.some(({ rows }) => rows.some(({ v }) => v.includes(UNNAMED)))
    ? `제안서에 아직 ${UNNAMED}로 남은 칸이 있어요`
    : "";

/**
 * A proposal of the present person, with one piece to begin with. Give `crm` for an advertiser: their name follows.
 * The discount is the one for the pieces it begins with.
 */
export function newProposal(fields: Partial<Proposal> = {}): Proposal {
  const blocks = fields.blocks ?? [ppBlock("pklook")];
  return newRecord("proposals", {
    owner: S.me,
    at: today(),
    updated: today(),
    brand: calledName(find("crm", fields.crm)?.brand) || UNNAMED,
    lead: "본 캠페인은 단일 핵심 제품 중심의 메인 콘텐츠 1편을 기반으로, 확장 가능한 2편을 함께 제안드리는 구조입니다.",
    bullets: ["1편 테스트 후 확장 가능", "또는 3편 패키지로 효율 극대화 가능"],
    blocks,
    pkgOn: true,
    pkgDis: ppAutoDis(blocks.length, ppBlocksSum(blocks)),
    foot: `벤타(VANTU) · 광고 문의 ${BRAND.mailSender}`,
    ...fields,
  });
}

export const ppTitle = ({ brand }: Pick<Proposal, "brand">): string =>
  `벤타(VANTU) × ${brand || UNNAMED} 브랜드 콘텐츠 캠페인 제안서`;

export const ppOf = (crmId: string, proposals: readonly Proposal[] = DB.proposals): Proposal[] =>
  proposals.filter(({ crm }) => crm === crmId);

/** What a round or contract names as its offer, unless that was made over to another advertiser since. */
export function offerOf({ crm, prop }: { crm: string | null; prop?: string | null }): Proposal | undefined {
  const offer = find("proposals", prop);
  return offer?.crm && offer.crm !== crm ? undefined : offer;
}

const CIRC = ["①", "②", "③", "④", "⑤", "⑥", "⑦", "⑧"];
/** The number of a piece on paper, counted from 0. */
export const pieceNumber = (index: number): string => CIRC[index] ?? String(index + 1);

type Maker = Pick<Project, "bm" | "channel">;

/** Who makes the pieces of a won proposal, and for which of our channels. */
const PP_MAP: Partial<Record<ProgramKey, Maker>> = {
  pklook: { bm: "vantu", channel: "yt-shorts" },
  beforeafter: { bm: "vantu", channel: "yt-shorts" },
  morent: { bm: "morent", channel: "mo-yt" },
  magazine: { bm: "magazine", channel: "mag-web" },
};
export const makerOf = ({ preset }: Pick<ProposalBlock, "preset">): Maker =>
  PP_MAP[preset as ProgramKey] ?? { bm: "vantu", channel: "yt-main" };

/** The usual steps of one piece, in order. */
export const PP_STEPS = ["기획안 확정", "촬영", "편집 1차", "검수·수정", "업로드"] as const;

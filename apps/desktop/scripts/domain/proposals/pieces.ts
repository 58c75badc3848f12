import {
  PP_KINDS,
  PP_PRESETS,
  PROGRAM_KEYS,
  type Program,
  type ProgramKey,
  type Proposal,
  type ProposalBlock,
  programOf,
} from "../../../../../contracts";
import { ppAutoDis, ppBlocksSum } from "./pricing";
import { ppBlock } from "./proposal";

/** The pieces that a proposal offers: what there is to choose from, and what follows from a choice. */

export const autoDiscount = ({ blocks }: Pick<Proposal, "blocks">): number =>
  ppAutoDis(blocks.length, ppBlocksSum(blocks));

const optionIn = ({ preset }: ProposalBlock): string | undefined => programOf(preset)?.commerceKey;

/** Whether a commerce option is on the paper as a piece. Chosen as both, it would be paid twice. */
export const isPiece = ({ blocks }: Pick<Proposal, "blocks">, option: string): boolean =>
  blocks.some((block) => optionIn(block) === option);

/** Chosen options keep their order. For `conclude`: a colleague may have added the same as a piece. */
export function chooseOption(proposal: Proposal, option: string, isOn: boolean): void {
  const others = proposal.commerce.filter((one) => one !== option);
  proposal.commerce = isOn && !isPiece(proposal, option) ? [...others, option] : others;
}

/**
 * Like `removePiece` for `conclude`: the discount is that of all pieces, a colleague's included. The piece takes the place
 * of the same option, as somebody may write in it.
 */
export function addPiece(proposal: Proposal, piece: ProposalBlock): void {
  proposal.blocks.push(piece);
  proposal.commerce = proposal.commerce.filter((option) => option !== optionIn(piece));
  proposal.pkgDis = autoDiscount(proposal);
}

export function removePiece(proposal: Proposal, id: string): void {
  proposal.blocks = proposal.blocks.filter((block) => block.id !== id);
  proposal.pkgDis = autoDiscount(proposal);
}

const wordsOf = ({ title, price, note, rows, links }: ProposalBlock): string =>
  JSON.stringify([title, price, note, rows.map(({ k, v }) => [k, v]), links]);

/** Nobody has written in it or given it pictures: choosing its programme again brings back all there is. */
export const isUntouched = (block: ProposalBlock): boolean =>
  !!programOf(block.preset) &&
  !block.shots.some(Boolean) &&
  wordsOf(block) === wordsOf(ppBlock(block.preset as ProgramKey));

const KIND_LABEL: Readonly<Partial<Record<string, string>>> = {
  program: "본 상품",
  addon: "붙는 것",
  option: "진행 방식",
};

export interface ProgramGroup {
  label: string;
  hint: string;
  /** Shown quieter: it belongs to a product or changes it. */
  sub: boolean;
  items: [key: ProgramKey, program: Program][];
}

/** All programmes, each under its kind: products first, then what is added to them and what changes them. */
export function ppPresetGroups(): ProgramGroup[] {
  const programs = PROGRAM_KEYS.map((key): [ProgramKey, Program] => [key, PP_PRESETS[key]]);
  const kinds = new Set([...Object.keys(KIND_LABEL), ...programs.map(([, { kind }]) => kind)]);
  return [...kinds].flatMap((kind) => {
    const items = programs.filter(([, program]) => program.kind === kind);
    const about = PP_KINDS[kind as keyof typeof PP_KINDS] ?? "";
    const hint = about.slice(about.lastIndexOf("—") + 1).trim();
    return items.length ? [{ label: KIND_LABEL[kind] ?? kind, hint, sub: kind !== "program", items }] : [];
  });
}

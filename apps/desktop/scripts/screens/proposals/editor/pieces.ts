import { type ProgramKey, type Proposal, type ProposalBlock, programOf } from "../../../../../../contracts";
import { dotted, 조사 } from "../../../base/korean";
import { conclude } from "../../../core/records/save";
import { find } from "../../../core/store";
import { addPiece, autoDiscount, isUntouched, removePiece } from "../../../domain/proposals/pieces";
import { amountText } from "../../../domain/proposals/pricing";
import { ppBlock } from "../../../domain/proposals/proposal";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { changeProposal } from "./changes";

/** Asks where somebody has written in the piece or given it pictures: nothing keeps a copy of that. */
const mayGo = async (block: ProposalBlock): Promise<boolean> =>
  isUntouched(block) ||
  askOk(`${조사(`「${block.title || "이 콘텐츠"}」`, "을")} 뺄까요?`, {
    desc: "직접 적은 내용과 넣은 이미지도 함께 사라지고, 되살릴 수 없어요.",
    ok: "빼기",
    danger: true,
  });

/**
 * Another piece means another discount, and takes the place of the same option. Whoever had chosen otherwise is told, as
 * the total changes with it.
 */
function changePieces(id: string, edit: (proposal: Proposal) => void, done = ""): void {
  const before = find("proposals", id);
  const agreed = before?.pkgOn && before.pkgDis !== autoDiscount(before) ? before.pkgDis : undefined;
  const options = before?.commerce.length ?? 0;
  void changeProposal(id, edit, conclude);
  const after = find("proposals", id);
  const discount = after?.pkgDis ?? 0;
  const isLost = agreed !== undefined && agreed !== discount;
  const text = dotted(
    done,
    !!after && after.commerce.length < options && "두 번 계산되지 않게 같은 커머스 옵션은 껐어요",
    isLost &&
      `할인은 ${amountText(agreed, "만 원")}에서 ${amountText(discount, "만 원")}으로 다시 계산했어요`,
  );
  if (text) toast(text);
}

/** Takes a piece off the paper, unless the person would rather keep it. */
export async function dropPiece(id: string, piece: string, done?: string): Promise<void> {
  const block = find("proposals", id)?.blocks.find((one) => one.id === piece);
  if (block && (await mayGo(block))) changePieces(id, (proposal) => removePiece(proposal, piece), done);
}

/** Puts a programme on the paper, or takes its first piece off again. */
export async function toggleProgram(id: string, preset: string): Promise<void> {
  const name = 조사(programOf(preset)?.n ?? "", "을");
  const taken = find("proposals", id)?.blocks.find((block) => block.preset === preset);
  if (taken) return dropPiece(id, taken.id, `${name} 뺐어요`);
  const piece = ppBlock(preset as ProgramKey);
  changePieces(id, (proposal) => addPiece(proposal, piece), `${name} 담았어요`);
}

import { type ProgramKey, type ProposalBlock, programOf } from "../../../../../../contracts";
import { withParticle, 조사 } from "../../../base/korean";
import { conclude } from "../../../core/save";
import { find } from "../../../core/store";
import { addPiece, isUntouched, removePiece } from "../../../domain/proposals/pieces";
import { ppBlock } from "../../../domain/proposals/proposal";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { changeProposal } from "./changes";

/** Asks where somebody has written in the piece or given it pictures: nothing keeps a copy of that. */
const mayGo = async (block: ProposalBlock): Promise<boolean> =>
  isUntouched(block) ||
  askOk(`${withParticle(`「${block.title || "이 콘텐츠"}」`, "을")} 뺄까요?`, {
    desc: "직접 적은 내용과 넣은 이미지도 함께 사라지고, 되살릴 수 없어요.",
    ok: "빼기",
    danger: true,
  });

/** Takes a piece off the paper. False when the person would rather keep it. */
export async function dropPiece(id: string, piece: string): Promise<boolean> {
  const block = find("proposals", id)?.blocks.find((one) => one.id === piece);
  if (!block || !(await mayGo(block))) return false;
  void changeProposal(id, (proposal) => removePiece(proposal, piece), conclude);
  return true;
}

/** Puts a programme on the paper, or takes its first piece off again. */
export async function toggleProgram(id: string, preset: string): Promise<void> {
  const name = programOf(preset)?.n ?? "";
  const taken = find("proposals", id)?.blocks.find((block) => block.preset === preset);
  if (!taken) {
    const piece = ppBlock(preset as ProgramKey);
    void changeProposal(id, (proposal) => addPiece(proposal, piece), conclude);
  } else if (!(await dropPiece(id, taken.id))) return;
  toast(`${조사(name, "을")} ${taken ? "뺐어요" : "담았어요"}`);
}

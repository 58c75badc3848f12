import { findOrTell } from "../../../core/records/missing";
import { remove, saveText, sGet } from "../../../core/records/save";
import { find } from "../../../core/store";
import {
  BOARD_STAYS,
  boardWarning,
  brandsLeftWithoutRounds,
  closeBoards,
} from "../../../domain/campaigns/closing";
import { openAgain } from "../../../pieces/record-form";
import { closeSheetOf } from "../../../pieces/record-sheet";
import { askOk, FOR_GOOD } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

/** Closes the advertiser's board with their last round. False when it stays open. */
async function closeBoardOf(id: string): Promise<boolean> {
  const round = find("campaigns", id);
  if (!round || !brandsLeftWithoutRounds([round]).length) return true;
  // A colleague may have added the next round since.
  const isRead = !!(await sGet("campaigns"));
  const now = find("campaigns", id);
  return isRead && (!now || !(await closeBoards(brandsLeftWithoutRounds([now]))).length);
}

/** `open` leads back to where the person was, should the server refuse. */
export async function deleteRound(id: string, open: () => void): Promise<void> {
  const round = findOrTell("campaigns", id);
  if (!round) return;
  const sure = await askOk(`${round.round} 진행표를 지울까요?`, {
    desc: [FOR_GOOD, boardWarning(brandsLeftWithoutRounds([round]))].filter(Boolean).join("\n"),
    ok: "지우기",
    danger: true,
  });
  if (!sure) return;
  if (!(await closeBoardOf(id))) return toast(BOARD_STAYS);
  // A sheet whose record goes would tell of it as if a colleague had deleted it.
  closeSheetOf("campaigns", id);
  const outcome = await remove("campaigns", id);
  if (outcome === "refused") void openAgain(open);
  toast(saveText(outcome, "지웠어요", "서버가 받지 않아 지우지 못했어요"));
}

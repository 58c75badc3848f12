import { may } from "../core/access";
import { findOrTell } from "../core/records/missing";
import { saveText } from "../core/records/save";
import { S } from "../core/store";
import { lightCopy } from "../core/trash/light";
import { trashNote } from "../core/trash/list";
import { leaveOut } from "../domain/sending/draft";
import { throwAway } from "../domain/trash/throw-away";
import { askOk } from "../ui/layers/ask";
import { toast } from "../ui/layers/toast";
import { forgetDocJustMade } from "./doc-guard";

/** Asks, keeps a copy, deletes and tells. The list takes the place of the paper, which comes back when it was refused. */
export async function removeProposal(id: string): Promise<void> {
  const proposal = findOrTell("proposals", id);
  if (!proposal) return;
  if (!may("delete", "proposals", proposal)) return toast("내가 작성한 제안서만 삭제할 수 있어요");
  const copy = { proposal: lightCopy(proposal) };
  const isSure = await askOk(`${proposal.brand || "이"} 제안서를 삭제할까요?`, {
    desc: trashNote(copy),
    ok: "삭제",
    danger: true,
  });
  const now = isSure && findOrTell("proposals", id);
  if (!now) return;
  const putBack = leaveOut("mailProposalId", [id]);
  const label = now.brand || "(브랜드 없음)";
  const outcome = await throwAway({ kind: "proposal", label, contents: { proposal: lightCopy(now) } });
  if (outcome === "refused") putBack();
  else {
    forgetDocJustMade();
    // Brought back from the trash, it must not open by itself.
    if (S.prop === id) S.prop = undefined;
  }
  toast(saveText(outcome, "제안서를 삭제했어요", "서버가 받지 않아 지우지 못했어요"));
}

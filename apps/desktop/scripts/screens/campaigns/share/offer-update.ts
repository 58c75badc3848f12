import type { Campaign } from "../../../../../../contracts";
import { campBoardPull, isOnBoard } from "../../../domain/campaigns/boards";
import { askOk } from "../../../ui/layers/ask";
import { campShare } from "./window";

/**
 * An open board shows what was sent last. Whoever has changed what must not stand there any longer is led to where it is
 * brought up to date.
 */
export async function offerUpdate(round: Campaign, title: string, desc: string): Promise<void> {
  const { crm } = round;
  if (!crm) return;
  await campBoardPull(crm);
  if (!isOnBoard(round)) return;
  const goesOn = await askOk(title, { desc, ok: "내용 갱신", no: "나중에", unasked: true });
  if (goesOn) campShare(crm);
}

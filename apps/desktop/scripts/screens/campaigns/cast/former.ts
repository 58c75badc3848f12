import { find } from "../../../core/store";
import { campBoardPull, isOnBoard } from "../../../domain/campaigns/boards";
import { campShowsAddress } from "../../../domain/campaigns/sharing";
import { askOk } from "../../../ui/layers/ask";
import { campShare } from "../share/window";

/**
 * An open board shows the performer's address as it was sent last, and the advertiser sends the product there. Whoever
 * has put somebody else in their place, or nobody, is led to where the board is brought up to date.
 */
export async function tellOfFormer(roundId: string, formerId: string | null | undefined): Promise<void> {
  const round = find("campaigns", roundId);
  const former = find("influencers", formerId);
  if (!round?.crm || !former || round.cast === former.id) return;
  const { crm } = round;
  if (!campShowsAddress(round, former)) return;
  await campBoardPull(crm);
  if (!isOnBoard(round)) return;
  const goesOn = await askOk(`광고주 화면에 아직 ${former.name}님 주소가 보일 수 있어요`, {
    desc: "갱신하기 전에는 제품이 그 주소로 갈 수 있어요.",
    ok: "내용 갱신",
    no: "나중에",
    unasked: true,
  });
  if (goesOn) campShare(crm);
}

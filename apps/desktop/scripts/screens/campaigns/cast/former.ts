import { find } from "../../../core/store";
import { campShowsAddress } from "../../../domain/campaigns/sharing";
import { offerUpdate } from "../share/offer-update";

/** The advertiser sends the product to whom their board names: somebody else may perform by now, or nobody. */
export async function tellOfFormer(roundId: string, formerId: string | null | undefined): Promise<void> {
  const round = find("campaigns", roundId);
  const former = find("influencers", formerId);
  if (!round || !former || round.cast === former.id || !campShowsAddress(round, former)) return;
  await offerUpdate(
    round,
    `광고주 화면에 아직 ${former.name}님 주소가 보일 수 있어요`,
    "갱신하기 전에는 제품이 그 주소로 갈 수 있어요.",
  );
}

import { firstOf, 조사 } from "../base/korean";
import { lookAgain } from "../core/records/read-again";
import { DB } from "../core/store";
import { crmBrandKey } from "../domain/brands/names";
import { askOk } from "../ui/layers/ask";

/**
 * The same advertiser twice would part what was written to them, so a second one is asked about. Whoever calls the
 * company speaks with several of us, so that a colleague may have entered them since the page was read.
 */
export async function mayAddBrand(...names: readonly string[]): Promise<boolean> {
  await lookAgain({ crm: "all" });
  const keys = new Set(names.map(crmBrandKey).filter(Boolean));
  const known = DB.crm.flatMap(({ brand }) => (keys.delete(crmBrandKey(brand)) ? brand : []));
  if (!known.length) return true;
  const title = `이미 고객관리에 ${조사(firstOf(known, "곳"), "이")} 있어요`;
  return askOk(title, { desc: "하나 더 만들면 메일과 기록이 두 곳으로 나뉩니다.", ok: "그래도 만들기" });
}

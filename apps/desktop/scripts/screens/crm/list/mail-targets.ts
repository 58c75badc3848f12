import { hooks } from "../../../core/hooks";
import { STAGES } from "../../../domain/words";
import { brandsToPick } from "../../../pieces/pickers";
import { tag } from "../../../pieces/tags";
import { searchPickMany } from "../../../ui/fields/search-pick";

/** Chooses to whom the next mail goes, whatever the list shows. */
export async function pickMailTargets(): Promise<void> {
  const entries = brandsToPick().map((brand) => ({
    value: brand.id,
    label: brand.brand || "무제",
    note: brand.email,
    words: brand.contact,
    lead: tag(STAGES[brand.stage]),
  }));
  const ids = await searchPickMany("메일 대상 선택", entries, {
    desc: "체크한 브랜드에게만 발송됩니다",
    ok: "메일로 이동",
    none: "대상을 선택해 주세요",
  });
  if (ids) await hooks.openMail?.({ to: ids });
}

import { MENU_MAP } from "../../../../contracts";
import { 조사 } from "../base/korean";
import { toast } from "../ui/layers/toast";
import { MENU_LABEL, may } from "./access";
import { RECORD_NAME } from "./record-names";
import { type Collection, find, type RecordOf } from "./store";

export type Named = keyof typeof RECORD_NAME;

export const NO_RIGHT = "접근 권한이 없습니다";

/** Why a record that was on show is not there any more: deleted by a colleague, or closed to the person. */
export const missingText = (collection: Named): string =>
  may("read", collection) ? `그 ${조사(RECORD_NAME[collection], "을")} 찾을 수 없어요` : NO_RIGHT;

/**
 * For screens that live on records which their person may not get: what they say instead of being empty. `aim` is what
 * the right is for, as in "발행하려면".
 */
export function rightNeeded(collection: Collection, aim: string): string {
  if (may("read", collection)) return "";
  const menus = (MENU_MAP[collection] ?? []).flatMap(
    (menu) => MENU_LABEL[menu as keyof typeof MENU_LABEL] ?? [],
  );
  return `${aim} ${menus.join(" 또는 ")} 메뉴 권한이 필요해요 — PM에게 요청해 주세요`;
}

/** The record as it is now. When it is gone, the person hears so and the caller gets nothing. */
export function findOrTell<C extends Named>(
  collection: C,
  id: string | null | undefined,
): RecordOf<C> | undefined {
  const record = find(collection, id);
  if (!record) toast(missingText(collection));
  return record;
}

import { MENU_MAP } from "../../../../../contracts";
import { changedFields } from "../../../backend/merge";
import { 조사 } from "../../base/korean";
import { toast } from "../../ui/layers/toast";
import { MENU_LABEL, may } from "../access";
import { type Collection, find, type RecordOf } from "../store";
import { keepWriting } from "../trash/list";
import { RECORD_NAME } from "./record-names";

export type Named = keyof typeof RECORD_NAME;

export const NO_RIGHT = "접근 권한이 없습니다";
/** Said where colleagues have already done what somebody was about to do. */
export const OTHERWISE = "그 사이 상태가 바뀌었어요 — 목록을 다시 확인해 주세요";

/** Why a record that was on show is not there any more: deleted by a colleague, or closed to the person. */
export const missingText = (collection: Named): string =>
  may("read", collection) ? `그 ${조사(RECORD_NAME[collection], "을")} 찾을 수 없어요` : NO_RIGHT;

/**
 * Whether a colleague has deleted what a dialog shows. What its person was about to write then goes to the trash, and they
 * are told.
 */
export function keptFromGone<C extends Collection>(
  collection: C,
  before: RecordOf<C>,
  edit: (record: RecordOf<C>) => void,
): boolean {
  if (find(collection, before.id)) return false;
  const after = structuredClone(before);
  edit(after);
  const fields = changedFields(before as never, after as never);
  if (fields.length) keepWriting({ why: "deleted", name: collection, record: after as never, fields });
  toast(
    fields.length
      ? "그 사이 삭제된 항목이에요 — 쓰신 내용은 휴지통에 넣어 두었습니다"
      : "그 사이 삭제된 항목이라 저장하지 못했어요",
  );
  return true;
}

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

import { 조사 } from "../base/korean";
import { toast } from "../ui/layers/toast";
import { RECORD_NAME } from "./record-names";
import { find, type RecordOf } from "./store";

type Named = keyof typeof RECORD_NAME;

export const missingText = (collection: Named): string =>
  `그 ${조사(RECORD_NAME[collection], "을")} 찾을 수 없어요`;

/** The record as it is now. When a colleague has deleted it, the person hears so and the caller gets nothing. */
export function findOrTell<C extends Named>(
  collection: C,
  id: string | null | undefined,
): RecordOf<C> | undefined {
  const record = find(collection, id);
  if (!record) toast(missingText(collection));
  return record;
}

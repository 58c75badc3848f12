import { toast } from "../../ui/layers/toast";
import type { Collection, RecordOf } from "../store";
import { trashPush } from "./list";

/**
 * For an answer in words that nobody waits for any more: a colleague was faster, or the record is gone. They lie in the
 * trash and can be read there. `why` tells the person what has happened.
 */
export function keepLateWords<C extends Collection>(
  collection: C,
  record: RecordOf<C>,
  field: keyof RecordOf<C> & string,
  words: string,
  why: string,
): void {
  if (!words.trim()) {
    toast(why);
    return;
  }
  const copy = { ...structuredClone(record), [field]: words };
  trashPush("refused", `「${words.trim()}」 · 늦은 답`, { [collection]: copy }, { fields: [field] });
  toast(`${why} · 적으신 글은 휴지통에 있어요`);
}

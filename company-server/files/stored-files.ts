import { canRead, isPM, type Principal, type WireRecord } from "../../contracts";
import { recordsIn } from "../../contracts/values";
import type { Company } from "../company";
import { forbidden } from "../errors";
import { isDeleted } from "../records/kinds";
import type { StoredFile } from "../store/spaces";

/** The kinds of records that name stored files, and how each names them. */
const NAMES: Readonly<Record<string, (record: WireRecord) => unknown[]>> = {
  files: ({ path, objectId }) => [path, objectId],
  inquiries: ({ attachments }) =>
    recordsIn<WireRecord>(attachments).flatMap(({ legacyPath, objectId }) => [legacyPath, objectId]),
};

/** Keeps a file whose content comes with a write, as that of a form does. */
export function keepFile(
  company: Company,
  file: Omit<StoredFile, "visibility"> & Partial<StoredFile>,
  content: Uint8Array,
): void {
  company.spaces.files.put(file.id, { visibility: "internal", ...file });
  company.store.putFile(file.id, content);
}

/**
 * Whether a person may open a stored file: who uploaded it may, and who can read a record that names it. What one
 * entry of the file box keeps for PMs no other entry opens, not even once the confidential one is deleted.
 */
export function canOpen(company: Company, me: Principal, file: StoredFile): boolean {
  if (file.visibility === "public") return true;
  let opens = file.by === me.staffId;
  for (const [entity, namesOf] of Object.entries(NAMES))
    for (const { record } of company.collections.of(entity).all()) {
      if (!namesOf(record).includes(file.id)) continue;
      if (record.pmOnly === true && !isPM(me)) return false;
      opens ||= !isDeleted(record) && canRead(me, entity, record);
    }
  return opens;
}

/**
 * Naming a stored file opens it to everybody who reads the record: only who may open it can do that. A confidential entry
 * closes it to everybody but PMs: others file only what they have uploaded themselves that way, such as a contract's PDF.
 */
export function checkNamed(
  company: Company,
  me: Principal,
  entity: string,
  record: WireRecord,
  before: WireRecord = {},
): void {
  const namesOf = NAMES[entity];
  if (!namesOf) return;
  const known = namesOf(before);
  const closes = record.pmOnly === true && !isPM(me);
  for (const name of namesOf(record)) {
    const file = known.includes(name) ? undefined : company.spaces.files.get(String(name));
    if (file && !canOpen(company, me, file)) throw forbidden("볼 수 없는 파일은 연결할 수 없습니다.");
    if (file && closes && file.by !== me.staffId)
      throw forbidden("다른 분이 올린 파일은 PM만 잠글 수 있습니다.");
  }
}

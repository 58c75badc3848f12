import type { FileRecord } from "../../../../contracts";
import { canFolder, isPM } from "../core/access";

/**
 * Tells which files and folders the present person finds in the file box. For going through many of them: each
 * folder's right is looked up once.
 */
export function fileSight(): (file: FileRecord) => boolean {
  const all = isPM();
  const open = new Map<string | null, boolean>();
  return ({ id, type, parent, pmOnly }) => {
    if (pmOnly && !all) return false;
    const folder = type === "folder" ? id : parent;
    const known = open.get(folder) ?? canFolder(folder);
    open.set(folder, known);
    return known;
  };
}

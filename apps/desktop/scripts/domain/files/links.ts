import type { FileRecord } from "../../../../../contracts";
import { isPM } from "../../core/access";
import { DB, find } from "../../core/store";

interface FileLinks {
  proj?: string | null;
  task?: string | null;
}

/**
 * Links a file to a project or a task; a link that is not named stays, as long as both belong together. Edits the
 * record it is given: call it inside `change("files", id, (file) => …)`.
 */
export function linkFile(file: FileRecord, links: FileLinks): void {
  if ("task" in links) file.task = links.task || null;
  if ("proj" in links) file.proj = links.proj || null;
  const home = find("tasks", file.task)?.proj;
  // A file that is linked to a project alone leaves a task of another project. A task that was picked decides
  // about the project.
  if ("proj" in links && !("task" in links) && home && home !== file.proj) file.task = null;
  else file.proj = home || file.proj;
  // The advertiser follows the project. A paper out of their card stays there, whatever work it is linked to.
  if (!file.doc || !file.crm) file.crm = find("projects", file.proj)?.crm || null;
}

/** The files (no folders) that the present person may see, for a project, a task or an advertiser. */
export function filesOf({ proj, task, crm }: FileLinks & { crm?: string | null } = {}): FileRecord[] {
  const all = isPM();
  return DB.files.filter(
    (file) =>
      (!crm || file.crm === crm) &&
      file.type !== "folder" &&
      (all || !file.pmOnly) &&
      (!proj || file.proj === proj) &&
      (!task || file.task === task),
  );
}

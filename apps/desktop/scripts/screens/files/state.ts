import { canFolder } from "../../core/access";
import { find, S } from "../../core/store";
import type { FileKind } from "../../domain/words";
import type { ListView } from "../../ui/lists/filter-bar";

declare module "../../core/store" {
  interface UiState {
    filesView?: ListView;
    fKind?: FileKind | "all";
    /** Id of a project. */
    fProj?: string;
  }
}

/** The folder in which the person is; null at the top, where everybody lands who may not be in it. */
export function openFolder(): string | null {
  const folder = find("files", S.dir);
  return folder?.type === "folder" && canFolder(folder.id) ? folder.id : null;
}

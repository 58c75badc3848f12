import { openOver } from "../../core/navigation";
import { findOrTell } from "../../core/records/missing";
import { S } from "../../core/store";
import { showRow } from "../../ui/lists/long-list";

/** Opens a folder, or the one in which a file lies, whatever the box was filtered by. */
export function openInFileBox(id: string): void {
  const file = findOrTell("files", id);
  if (!file) return;
  const isFolder = file.type === "folder";
  const take = (): void => {
    S.dir = (isFolder ? id : file.parent) ?? undefined;
    S.fKind = S.fProj = "all";
  };
  const show = (): void => showRow(S.filesView === "list" ? "file-lines" : "cards-파일", id);
  void openOver("files", isFolder ? () => {} : show, { take });
}

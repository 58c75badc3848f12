import type { FileRecord } from "../../../../contracts";
import { html, type Markup } from "../base/html";
import { dotted } from "../base/korean";
import { canSee } from "../core/access";
import { hooks } from "../core/hooks";
import { personName } from "../core/people";
import { FILE_KINDS, type FileKind } from "../domain/words";
import type { Actions } from "../ui/hand/actions";
import { closeModal } from "../ui/layers/sheet";

/** Files are shown beside other records only to those who may link them, and once the file box is there. */
export const filesUsable = (): boolean => canSee("files") && !!hooks.fileSheet;

export const kindName = (kind: string | null): string => FILE_KINDS[kind as FileKind]?.n ?? FILE_KINDS.etc.n;

/** Opens a file from a dialog that shows rows of them. */
export const openFile: Actions = {
  file(id) {
    closeModal();
    hooks.fileSheet?.(id);
  },
};

/** A linked file, which `openFile` opens. `action` stands at its end. */
export const fileRow = (file: FileRecord, action?: Markup): Markup => html`
  <li class="line" data-id="${file.id}">
    <button type="button" class="it tap" data-a="file"><span class="it-i">${file.glyph || "📄"}</span><span class="grow">
      <span class="it-t">${file.name}</span><span class="it-s">${dotted(
        kindName(file.kind),
        personName(file.by),
        file.at,
      )}</span></span></button>${action}
  </li>`;

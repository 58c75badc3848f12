import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import type { FileKind } from "../../domain/words";
import { wireDrop } from "../../pieces/file-drop";
import { pickRecord } from "../../pieces/pickers";
import { wireSeg } from "../../ui/fields/segment";
import { type Actions, wireActions } from "../../ui/hand/actions";
import type { ListView } from "../../ui/lists/filter-bar";
import { wireLongLists } from "../../ui/lists/long-list";
import { newFolderModal } from "./folder-dialog";
import { fileSheet } from "./sheet";
import { uploadTray } from "./tray";

const DROP = ".drive-drop > .drop";

function goTo(folder: string): void {
  S.dir = folder || undefined;
  render();
  // Whoever came by keyboard goes on from the name of the folder to what is in it.
  if (document.activeElement === document.body) $(".crumbs [aria-current]")?.focus();
}

const actions: Actions = {
  open: (id) => (find("files", id)?.type === "folder" ? goTo(id) : fileSheet(id)),
  go: goTo,
  kind(_, { dataset }) {
    S.fKind = dataset.k as FileKind;
    render();
  },
  async project() {
    const id = await pickRecord("projects", find("projects", S.fProj)?.id, { none: "프로젝트 전체" });
    if (id === null) return;
    S.fProj = id || "all";
    render();
  },
  "new-folder": newFolderModal,
  "choose-files": () => $(DROP)?.click(),
};

export function wireFiles(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireLongLists(view);
  wireSeg("files-view", signal, (key) => {
    S.filesView = key as ListView;
    render();
  });
  wireDrop($(DROP, view), (files) => uploadTray(files, { proj: find("projects", S.fProj)?.id }), { signal });
}

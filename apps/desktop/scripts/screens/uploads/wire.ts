import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { wireDrop } from "../../pieces/file-drop";
import { wireManyChips, wireOneChip } from "../../ui/fields/chips";
import { searchPick } from "../../ui/fields/search-pick";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { askForDraft, takeBody, takeTitle } from "./draft";
import { finishReview, requestPublishing } from "./publish";
import { clearPublished, dropUpload } from "./queue";
import { chooseProject, openProjects, type UploadForm, uploadForm } from "./state";
import { projectLabel, WHICH_PROJECT } from "./view";

async function pickProject(): Promise<void> {
  const entries = [undefined, ...openProjects()].map((project) => ({
    value: project?.id ?? "",
    label: projectLabel(project),
  }));
  const id = await searchPick(WHICH_PROJECT, entries);
  if (id === null) return;
  chooseProject(id || null);
  render();
}

const actions: Actions = {
  project: pickProject,
  draft: askForDraft,
  "take-title": (_, { dataset }) => takeTitle(Number(dataset.at)),
  "take-body": takeBody,
  all() {
    S.upAll = !S.upAll;
    render();
  },
  publish: (_, button) => requestPublishing(button),
  reviewed: (_, button) => finishReview(button as HTMLButtonElement),
  drop: dropUpload,
  clear: clearPublished,
};

export function wireUploads(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireOneChip(view, "up-brand", (bm) => {
    Object.assign(uploadForm(), { bm, chans: [], proj: null });
    render();
  });
  wireManyChips(view, "up-chans", (chans) => {
    uploadForm().chans = chans;
  });
  wireDrop(
    $("#u-drop > .drop", view),
    ([video]) => {
      if (!video) return;
      uploadForm().video = video;
      render();
    },
    { accept: "video/*", one: true, signal },
  );
  const typed = (id: string, field: "title" | "body" | "when" | "time"): void =>
    $(id, view)?.addEventListener(
      "input",
      ({ target }) => {
        (uploadForm() as UploadForm)[field] = (target as HTMLInputElement).value;
      },
      { signal },
    );
  typed("#u-title", "title");
  typed("#u-body", "body");
  typed("#u-when", "when");
  typed("#u-time", "time");
}

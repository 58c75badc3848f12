import { holdsDrafts } from "../../core/drafts";
import { go } from "../../core/navigation";
import { findOrTell } from "../../core/records/missing";
import { DB, find, S } from "../../core/store";
import { currentFirst } from "../../domain/current";
import { brandOfChannel } from "../../domain/words";

/** What the assistant proposes for a video. */
export interface UploadDraft {
  titles: string[];
  caption: string;
  hashtags: string[];
  thumbnail: string;
}

/** A request that is being written. It stands here and nowhere else until it is sent. */
export interface UploadForm {
  /** Content brand, and those of its channels that are chosen. */
  bm: string;
  chans: string[];
  proj: string | null;
  /** Without one typed, the project's own. */
  title?: string;
  body: string;
  /** The day and the time of day to publish it, as they were typed. */
  when: string;
  time: string;
  /** Only looked at: nothing stores it. */
  video?: File;
  draft?: UploadDraft | "asked" | "failed";
  /** What was last taken over from a draft into the text. */
  taken?: string;
}

declare module "../../core/store" {
  interface UiState {
    /** Requests that are being written, one a project. The first is on show. */
    uploadForms?: UploadForm[];
    upAll?: boolean;
  }
}

const MAIN_BRAND = "vantu";

const newForm = (bm = MAIN_BRAND): UploadForm => ({
  bm,
  chans: [],
  proj: null,
  body: "",
  when: "",
  time: "",
});

export function uploadForm(): UploadForm {
  const form = S.uploadForms?.[0] ?? newForm();
  S.uploadForms ??= [form];
  return form;
}

const isWritten = ({ title, body, when, time }: UploadForm): boolean => !!(title || body || when || time);
const isBegun = (form: UploadForm): boolean => isWritten(form) || !!form.video;
const others = (form: UploadForm): UploadForm[] =>
  (S.uploadForms ?? []).filter((one) => one !== form && isBegun(one));

/** Puts a request on show. What was begun in the others waits until somebody comes back to their project. */
export function showForm(form: UploadForm): void {
  S.uploadForms = [form, ...others(form)];
}

/** The request was sent: an empty one follows, or the one that was begun without a project. */
export function putAwayForm(form: UploadForm): void {
  const left = others(form);
  S.uploadForms = left;
  showForm(left.find(({ proj }) => !proj) ?? newForm(form.bm));
}

/** The server refused it: it is there again, beside what was begun meanwhile. */
export function bringBackForm(form: UploadForm): void {
  const now = uploadForm();
  showForm(form);
  if (isBegun(now)) showForm(now);
}

/** A project that names a channel brings it along. Everything else stays as it was written. */
function linkProject(form: UploadForm, id: string | null): void {
  form.proj = id;
  if (!form.title) delete form.title;
  const { channel = null } = find("projects", id) ?? {};
  const bm = brandOfChannel(channel);
  if (!channel || !bm) return;
  const others = form.bm === bm ? form.chans.filter((other) => other !== channel) : [];
  Object.assign(form, { bm, chans: [...others, channel] });
}

/** Chooses the project of the request on show, or goes on with the one that was begun for it. */
export function chooseProject(id: string | null): void {
  const form = uploadForm();
  const begun = others(form).find(({ proj }) => proj === id);
  if (begun) showForm(begun);
  else linkProject(form, id);
}

/** Comes with a project: what is written for others stays theirs. */
export function openUploadFor(id: string): void {
  if (!findOrTell("projects", id)) return;
  const take = (): void => {
    if (uploadForm().proj === id) return;
    showForm(newForm());
    chooseProject(id);
  };
  void go("upload", { take });
}

holdsDrafts("업로드 센터", () => !!S.uploadForms?.some(isWritten));

export const uploadTitle = ({ title, proj }: UploadForm): string =>
  title ?? find("projects", proj)?.title ?? "";

export const openProjects = () => currentFirst(DB.projects).filter(({ status }) => status !== "done");

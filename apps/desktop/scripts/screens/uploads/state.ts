import { holdsDrafts } from "../../core/drafts";
import { DB, find, S } from "../../core/store";
import { brandOfChannel } from "../../domain/words";

/** What the assistant proposes for a video. */
export interface Draft {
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
  /** "2026-09-10T18:30". */
  when: string;
  /** Only looked at: nothing stores it. */
  video?: File;
  draft?: Draft | "asked" | "failed";
}

declare module "../../core/store" {
  interface UiState {
    uploadForm?: UploadForm;
    upAll?: boolean;
  }
}

const MAIN_BRAND = "vantu";

/** A project that names a channel brings it along. Everything else stays as it was written. */
export function linkProject(form: UploadForm, id: string | null): void {
  form.proj = id;
  if (!form.title) delete form.title;
  const { channel = null } = find("projects", id) ?? {};
  const bm = brandOfChannel(channel);
  if (!channel || !bm) return;
  const others = form.bm === bm ? form.chans.filter((other) => other !== channel) : [];
  Object.assign(form, { bm, chans: [...others, channel] });
}

export const newForm = (bm = MAIN_BRAND): UploadForm => ({ bm, chans: [], proj: null, body: "", when: "" });

export function uploadForm(): UploadForm {
  S.uploadForm ??= newForm();
  // What another screen sends the person here with.
  if (S.upProj) linkProject(S.uploadForm, S.upProj);
  for (const key of ["upProj", "upBM", "upChan"] as const) delete S[key];
  return S.uploadForm;
}

holdsDrafts(() => !!(S.uploadForm?.title || S.uploadForm?.body));

export const titleOf = ({ title, proj }: UploadForm): string => title ?? find("projects", proj)?.title ?? "";

export const openProjects = () => DB.projects.filter(({ status }) => status !== "done");

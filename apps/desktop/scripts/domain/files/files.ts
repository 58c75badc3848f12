import type { FileRecord } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { BACKEND_ERROR, BackendError } from "../../../backend/errors";
import { today } from "../../base/dates";
import { wait } from "../../base/wait";
import { overBreaks } from "../../core/records/over-breaks";
import { untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { S } from "../../core/store";

/** What becomes of a picked file, in the words of a file record. */
export interface StoredFile {
  /** Id of the object on the company server; it is opened through the client's `fileURL`. */
  path: string;
  /** Only in the local test mode, where files live in the window: an address and an id made up for it. */
  link: string;
  webContentLink: string;
  fileId: string;
  name: string;
  mime: string;
  size: string;
  /** Nothing was stored beyond this window. */
  driveStub: boolean;
}

export interface UploadAbout {
  /** The file box, or the documents of an advertiser. */
  scope: "file" | "doc";
  crm?: string | null;
  proj?: string | null;
  kind?: string | null;
}

const MB = 1_048_576;

export const humanSize = (bytes: number): string =>
  bytes < MB ? `${(bytes / 1024).toFixed(0)}KB` : `${(bytes / MB).toFixed(1)}MB`;

async function keepInWindow(file: File): Promise<Pick<StoredFile, "link" | "fileId">> {
  await wait(400 + Math.random() * 500);
  const letters = crypto.getRandomValues(new Uint8Array(10));
  const fileId = `drv_${Array.from(letters, (byte) => (byte % 36).toString(36)).join("")}`;
  try {
    return { fileId, link: URL.createObjectURL(file) };
  } catch {
    return { fileId, link: "" };
  }
}

type OnProgress = (share: number) => void;

async function store(file: File, about: UploadAbout, progress?: OnProgress): Promise<StoredFile> {
  const { name, type: mime } = file;
  const { client } = server;
  const stored = { path: "", link: "", fileId: "" };
  if (!client) Object.assign(stored, await keepInWindow(file));
  else if (client.internalUpload)
    stored.path = await client.internalUpload(about.scope, name, file, mime, progress);
  else throw new BackendError(BACKEND_ERROR.READ_ONLY, { operation: "objects.upload:internal" });
  progress?.(1);
  return {
    ...stored,
    webContentLink: stored.link,
    name,
    mime,
    size: humanSize(file.size),
    driveStub: !client,
  };
}

/**
 * Stores a file and settles only once it is stored; fails with the server's error when it is not. After a broken
 * connection it begins again by itself, and closing the window meanwhile asks. `progress` is told the share sent so far,
 * from 0 to 1; until then the file waits for others.
 */
export const storeFile = (
  file: File,
  about: UploadAbout,
  progress?: OnProgress,
  breaks?: Parameters<typeof overBreaks>[1],
): Promise<StoredFile> => untilDone(overBreaks(() => store(file, about, progress), breaks));

/** These pass, the second once its person has signed in again. */
const PASSING: readonly string[] = [BACKEND_ERROR.INTERNAL, BACKEND_ERROR.AUTH_REQUIRED];

/** Why a file will never be taken, in words for its person. Nothing where another try may help. */
export const refusalOf = (error: unknown): string =>
  error instanceof BackendError && !error.retryable && !PASSING.includes(error.code) ? error.message : "";

/** The entry of the file box for what was stored. */
export const newFile = (
  { name, size, path, link, fileId, driveStub }: StoredFile,
  fields: Partial<FileRecord>,
): FileRecord =>
  newRecord("files", {
    type: "file",
    name,
    size,
    at: today(),
    by: S.me,
    path: path || null,
    ...(link && { url: link, driveLink: link, driveId: fileId, driveStub }),
    ...fields,
  });

/** Storing under the names known outside. */
export const DRIVE = {
  folderName: "코바리 파일함",
  /** Whether files outlive the window. */
  get connected(): boolean {
    return !!server.client?.connected;
  },
  humanSize,
  upload: storeFile,
};

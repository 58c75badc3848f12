import { z } from "zod";
import { InquiryFileStateSchema } from "../enums";
import { newId } from "../ids";
import { fieldsIn, listIn, orDefault, recordsIn, textOrNull } from "../values";
import { IsoDateTime } from "../wire";

/** What came with an inquiry. */
export const InquiryAttachmentSchema = z.strictObject({
  id: z.string(),
  name: z.string(),
  kind: z.string(),
  state: InquiryFileStateSchema,
  objectId: z.string().nullable(),
  failureCode: z.string().nullable(),
  failureReason: z.string().nullable(),
  createdAt: IsoDateTime,
  legacyPath: z.string().nullable(),
});

export interface InquiryFile {
  name: string;
  path: string;
  kind: string;
}

export interface InquiryUploadFail {
  name: string;
  kind: string;
  code: string;
  reason: string;
}

interface Attached {
  at: string;
  files: InquiryFile[];
  uploadFails: InquiryUploadFail[];
}

type Attachment = z.infer<typeof InquiryAttachmentSchema>;

const attachmentsIn = (list: readonly unknown[], state: Attachment["state"]): Partial<Attachment>[] =>
  recordsIn<Partial<Attachment>>(list).filter((entry) => entry.state === state);

export const filesIn = (list: readonly unknown[]): InquiryFile[] =>
  attachmentsIn(list, "uploaded").map(({ name, legacyPath, kind }) => ({
    name: orDefault(name, ""),
    path: orDefault(legacyPath, ""),
    kind: orDefault(kind, ""),
  }));

export const uploadFailsIn = (list: readonly unknown[]): InquiryUploadFail[] =>
  attachmentsIn(list, "failed").map(({ name, kind, failureCode, failureReason }) => ({
    name: orDefault(name, ""),
    kind: orDefault(kind, ""),
    code: orDefault(failureCode, ""),
    reason: orDefault(failureReason, ""),
  }));

/** The page keeps no identities of attachments: each conversion makes new ones. */
function legacyFileToAttachment(entry: unknown, createdAt: string, state: Attachment["state"]): Attachment {
  const { name, kind, code, reason, path } = fieldsIn<string>(entry);
  const failed = state === "failed";
  return {
    id: newId(),
    name: orDefault(name, ""),
    kind: orDefault(kind, ""),
    state,
    objectId: null,
    failureCode: failed ? textOrNull(code) : null,
    failureReason: failed ? textOrNull(reason) : null,
    createdAt,
    legacyPath: failed ? null : textOrNull(path),
  };
}

/** The attachments of an inquiry, from what the page holds. */
export function attachmentsOf({ files, uploadFails, at }: Attached): Attachment[] {
  const submitted = textOrNull(at) ?? new Date().toISOString();
  return [
    ...listIn(files).map((entry) => legacyFileToAttachment(entry, submitted, "uploaded")),
    ...listIn(uploadFails).map((entry) => legacyFileToAttachment(entry, submitted, "failed")),
  ];
}

import { newId } from "../../../../../../contracts";
import { $, write } from "../../../base/dom";
import { holdsDrafts } from "../../../core/drafts";
import { changeAll, type Outcome, saveText } from "../../../core/records/save";
import { find } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { DOC_KINDS } from "../../../domain/brands/brands";
import { newFile, refusalOf, type StoredFile, storeFile } from "../../../domain/files/files";
import { isSheetOpen, redrawSheet } from "../../../pieces/record-sheet";
import { askPick } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

interface Upload {
  id: string;
  crm: string;
  name: string;
}
type PaperKind = keyof typeof DOC_KINDS;

/** Files on their way to the server. They go on when the card is closed, and show again when it is opened. */
let uploads: readonly Upload[] = [];
export const underWay = (crm: string): readonly Upload[] => uploads.filter((upload) => upload.crm === crm);

// Stored, they wait for their kind, and no record tells of them yet.
holdsDrafts("고객관리", () => uploads.length > 0);

function setUploads(now: readonly Upload[]): void {
  uploads = now;
  redrawSheet();
}

const kinds = (Object.keys(DOC_KINDS) as PaperKind[]).filter((kind) => !("made" in DOC_KINDS[kind]));

/** Asked over the card. Whoever has closed it is working on something else, and must not be disturbed. */
function pickDocKind(crm: string, name: string): Promise<PaperKind | null> {
  if (!isSheetOpen("crm", crm)) return Promise.resolve("etc");
  return askPick(
    "서류 종류",
    kinds.map((value) => ({ value, label: DOC_KINDS[value].n })),
    { desc: `${name} · ${find("crm", crm)?.brand ?? ""}에 연결됩니다` },
  );
}

function fileIt(crm: string, doc: PaperKind, stored: StoredFile): Promise<Outcome> {
  const { n } = DOC_KINDS[doc];
  const { name, driveStub } = stored;
  return changeAll((step) => {
    step.add("files", newFile(stored, { kind: "deal", doc, crm, tags: [n] }));
    step.add(
      "acts",
      newAct("upload", { crm, title: `${n} 등록`, desc: name + (driveStub ? "" : " · 드라이브") }),
    );
  });
}

const say = (id: string, text: string): void => write($(`[data-upload="${id}"]`), text);

/** One after the other: stored first, then sorted. Gives what became of it; nothing when it is not to be kept. */
async function takeOne({ id, crm }: Upload, file: File): Promise<Outcome | undefined> {
  const percent = (share: number): void => say(id, `드라이브로 올리는 중… ${Math.round(share * 100)}%`);
  const stored = await storeFile(file, { scope: "doc", crm }, percent, {
    broken: (why) => say(id, why),
  });
  const kind = await pickDocKind(crm, file.name);
  return kind ? fileIt(crm, kind, stored) : undefined;
}

async function takeBatch(batch: readonly (readonly [Upload, File])[]): Promise<void> {
  const outcomes: Outcome[] = [];
  const failed: string[] = [];
  for (const [upload, file] of batch) {
    try {
      const outcome = await takeOne(upload, file);
      if (outcome) outcomes.push(outcome);
    } catch (error) {
      failed.push(`${file.name} — ${refusalOf(error) || "올리지 못했어요"}`);
    }
    setUploads(uploads.filter((one) => one !== upload));
  }
  const worst = outcomes.find((outcome) => outcome !== "taken") ?? outcomes[0];
  toast(failed.join(" · ") || (worst ? saveText(worst, "서류를 등록했어요") : ""));
}

let last = Promise.resolve();

/** Takes the papers of an advertiser in. A second batch waits for the first, so that no two questions meet. */
export function takePapers(crm: string, files: readonly File[]): Promise<void> {
  const batch = files.map((file) => [{ id: newId(), crm, name: file.name }, file] as const);
  setUploads([...uploads, ...batch.map(([upload]) => upload)]);
  last = last.then(() => takeBatch(batch));
  return last;
}

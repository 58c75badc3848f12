import type { Activity, Brand, FileRecord } from "../../../../../../../contracts";
import { canMoney, isPM, may } from "../../../../core/access";
import { findOrTell } from "../../../../core/records/missing";
import { type Outcome, remove, saveText, stands } from "../../../../core/records/save";
import { DB } from "../../../../core/store";
import { newAct } from "../../../../domain/acts";
import { untilProposalsRead } from "../../../../domain/contracts/draft";
import { fileDocument } from "../../../../pieces/documents/print";
import { closeSheetOf } from "../../../../pieces/record-sheet";
import { withButton } from "../../../../ui/fields/with-button";
import { toast } from "../../../../ui/layers/toast";
import { showFile } from "../../../../ui/layers/viewer";
import { briefHTML } from "./page";

const nameOf = ({ brand }: Brand): string => `${brand} 회사 브리프.html`;
const asFile = (page: string): Blob => new Blob([page], { type: "text/html; charset=utf-8" });

/**
 * Files one edition. The server keeps the day on which an entry was made: a new one takes the place of the last, except
 * where that is a colleague's, which only they and PMs may take away.
 */
async function fileEdition(brand: Brand, pmOnly: boolean, act?: Activity): Promise<Outcome | undefined> {
  const { id: crm } = brand;
  const isEdition = (file: FileRecord): boolean =>
    file.doc === "brief" && file.crm === crm && file.pmOnly === pmOnly;
  let stored = "";
  const outcome = await fileDocument(
    {
      folder: "briefs",
      storedAs: `${brand.brand}_회사브리프${pmOnly ? "_PM" : ""}`,
      content: asFile(briefHTML(brand, pmOnly)),
      entry: {
        name: nameOf(brand),
        glyph: "🗂",
        doc: "brief",
        crm,
        tags: ["회사 브리프", "내부 공유"],
        pmOnly,
      },
      isLast: (file) => isEdition(file) && !may("delete", "files", file),
    },
    (step, path) => {
      stored = path;
      if (act) step.add("acts", act);
    },
  );
  // The last edition stays until the server has the new one.
  const earlier = DB.files.filter(
    (file) => isEdition(file) && may("delete", "files", file) && file.path !== stored,
  );
  if (outcome === "taken" && earlier.length)
    await remove(
      "files",
      earlier.map((file) => file.id),
    );
  return outcome;
}

/** Colleagues read a brief without amounts. A PM's is filed with them as well, for PMs alone. */
async function fileBrief(brand: Brand): Promise<Outcome | undefined> {
  if (isPM()) {
    const outcome = await fileEdition(brand, true);
    if (!outcome || !stands(outcome)) return outcome;
  }
  const desc = `${brand.brand} 회사 브리프 · 내부 공유용`;
  return fileEdition(brand, false, newAct("upload", { crm: brand.id, title: "회사 브리프 생성", desc }));
}

async function make(id: string): Promise<void> {
  if (!(await untilProposalsRead())) return;
  const brand = findOrTell("crm", id);
  if (!brand) return;
  const outcome = await fileBrief(brand);
  if (outcome) {
    closeSheetOf("crm", id);
    toast(saveText(outcome, "회사 브리프를 서류함에 넣었어요"));
    return;
  }
  const address = URL.createObjectURL(asFile(briefHTML(brand, canMoney())));
  await showFile(address, nameOf(brand)).finally(() => URL.revokeObjectURL(address));
}

/** Gathers what is known of an advertiser on one page, for colleagues. Where nothing can be filed, it is shown. */
export async function makeBrief(id: string, button: HTMLElement): Promise<void> {
  try {
    await withButton(button as HTMLButtonElement, () => make(id), "만드는 중…");
  } catch (error) {
    console.warn("[브리프]", error);
    toast("브리프를 만들지 못했어요 · 잠시 뒤 다시 시도해 주세요");
  }
}

import type { FileRecord } from "../../../../../../../contracts";
import { canMoney, isPM, may } from "../../../../core/access";
import { findOrTell } from "../../../../core/missing";
import { remove, saveText } from "../../../../core/save";
import { DB } from "../../../../core/store";
import { newAct } from "../../../../domain/acts";
import { untilProposalsRead } from "../../../../domain/contracts/draft";
import { fileDocument } from "../../../../pieces/documents/print";
import { closeSheetOf } from "../../../../pieces/record-sheet";
import { withButton } from "../../../../ui/fields/with-button";
import { toast } from "../../../../ui/layers/toast";
import { showFile } from "../../../../ui/layers/viewer";
import { briefHTML } from "./page";

async function make(id: string): Promise<void> {
  if (!(await untilProposalsRead())) return;
  const brand = findOrTell("crm", id);
  if (!brand) return;
  const name = `${brand.brand} 회사 브리프.html`;
  // Colleagues read what is filed: amounts go into a paper that only PMs get.
  const pmOnly = isPM();
  // The server keeps the day on which an entry was made: a new edition takes the place of the last one, except where
  // that is a colleague's, which only they and PMs may take away.
  const isEdition = (file: FileRecord): boolean =>
    file.doc === "brief" && file.crm === id && file.pmOnly === pmOnly;
  const asFile = (page: string) => new Blob([page], { type: "text/html; charset=utf-8" });
  let stored = "";
  const outcome = await fileDocument(
    {
      folder: "briefs",
      storedAs: `${brand.brand}_회사브리프`,
      content: asFile(briefHTML(brand, pmOnly)),
      entry: { name, glyph: "🗂", doc: "brief", crm: id, tags: ["회사 브리프", "내부 공유"], pmOnly },
      isLast: (file) => isEdition(file) && !may("delete", "files", file),
    },
    (step, path) => {
      stored = path;
      const desc = `${brand.brand} 회사 브리프 · 내부 공유용`;
      step.add("acts", newAct("upload", { crm: id, title: "회사 브리프 생성", desc }));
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
  if (outcome) {
    closeSheetOf("crm", id);
    toast(saveText(outcome, "회사 브리프를 서류함에 넣었어요"));
    return;
  }
  const address = URL.createObjectURL(asFile(briefHTML(brand, canMoney())));
  await showFile(address, name).finally(() => URL.revokeObjectURL(address));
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

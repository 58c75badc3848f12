import type { Brand, FileRecord, Script } from "../../../../../contracts";
import { calledName } from "../../../../../contracts/called";
import { dayInName, dayOf } from "../../base/dates";
import { html } from "../../base/html";
import { dotted } from "../../base/korean";
import { personName, staffOf } from "../../core/people";
import { saveText } from "../../core/records/save";
import { waitsForButton } from "../../core/records/writing";
import { DB, find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { withNews } from "../../domain/leaving/gate";
import { changedOn } from "../../domain/papers";
import { scBrand, scDocNote, scriptNow } from "../../domain/scripts/script";
import { toast } from "../../ui/layers/toast";
import { type Filing, fileDocument, pdfFailed, standalone, toPDF } from "./print";
import { lines } from "./proposal-paper";
import { scriptPaper } from "./script-paper";

/**
 * A script outside the application: the paper itself, to be printed or kept, and a plain copy of its text that lies
 * among the advertiser's papers and follows what is written.
 */
const NOBODY = "미지정";
const FOLDER = "scripts";
const MARGINS = "16mm 14mm";

interface ReadingCopy {
  brand?: string | undefined;
  product?: string | undefined;
  script?: string | undefined;
  note?: string | undefined;
  when?: string | undefined;
  by?: string | undefined;
}

/** The plain copy, which is also what an advertiser opens from the board of a campaign. */
export function scriptDocHTML({ brand, product, script, note, when, by }: ReadingCopy): string {
  const title = `${calledName(brand)} 대본`.trim();
  const about = dotted(product, dayOf(when ?? ""), by);
  return standalone(
    title,
    html`<article class="doc reading"><h1 class="doc-t">${title}</h1><p class="doc-n">${about}</p>
<aside class="doc-note warn">촬영 전 검토가 필요한 문서입니다.</aside>
<p class="doc-p">${lines(script)}</p>${note && html`<h2 class="doc-s doc-more">메모</h2><p class="doc-p">${lines(note)}</p>`}</article>`,
    MARGINS,
  );
}

const isPDF = ({ name }: FileRecord): boolean => /\.pdf$/i.test(name);
const isOf =
  ({ id }: Pick<Script, "id">, pdf: boolean) =>
  (file: FileRecord): boolean =>
    file.doc === "script" && file.script === id && isPDF(file) === pdf && (pdf || !!file.path);

const copyOf = (script: Script, by: string, note: string | undefined): Blob => {
  const text = {
    brand: scBrand(script),
    product: script.product,
    script: scriptNow(script),
    note,
    when: changedOn(script),
    by,
  };
  return new Blob([scriptDocHTML(text)], { type: "text/html" });
};

/** Files the copy of a script that an inquiry has brought. Fails when it could not be stored. */
export async function saveScriptDoc(script: Script, { id: crm }: Pick<Brand, "id">): Promise<void> {
  const brand = scBrand(script) || NOBODY;
  const filing: Filing = {
    folder: FOLDER,
    storedAs: `${brand}_대본초안_${dayInName()}`,
    content: copyOf(script, `${staffOf(S.me).name} 등록`, script.note),
    entry: {
      name: `${brand} 대본 초안.html`,
      glyph: "📝",
      doc: "script",
      crm,
      script: script.id,
      tags: ["대본", "AI 초안"],
    },
    isLast: isOf(script, false),
  };
  const act = { crm, title: "대본 초안 등록", desc: `${brand} 대본 초안 · AI 초안` };
  await fileDocument(filing, (step) => step.add("acts", newAct("upload", act)));
}

/** Scripts whose copy is to be made once the one at work is filed. */
const due = new Set<string>();
const wordsOf = (script: Script): string => scriptNow(script) + scDocNote(script);

async function refresh(id: string): Promise<void> {
  const script = find("scripts", id);
  const copy = script && DB.files.find(isOf(script, false));
  if (!copy) return;
  const words = wordsOf(script);
  await fileDocument({
    folder: FOLDER,
    storedAs: copy.path?.replace(/^.*\//, "").replace(/\.html$/, ""),
    content: copyOf(script, `${personName(script.owner)} 작성`, scDocNote(script)),
    entry: copy,
    isLast: (file) => file.id === copy.id,
  });
  // A colleague's words have come in meanwhile, and their own copy may lie behind this one by now.
  const now = find("scripts", id);
  if (now && !due.has(id) && wordsOf(now) !== words) await refresh(id);
}

let last: Promise<void> = Promise.resolve();

/** Lets the copy follow what was written, if there is one. One after the other: the newest text has to stay. */
export function syncScriptDoc({ id }: Pick<Script, "id">): Promise<void> {
  // One that still waits for its turn takes the newest text along.
  if (due.has(id)) return last;
  due.add(id);
  last = last
    .catch(() => {})
    .then(() => {
      due.delete(id);
      return refresh(id);
    });
  return last;
}

/** The paper as a page of its own. */
export const scriptPrintHTML = (script: Script): string =>
  standalone(`${calledName(scBrand(script))} 촬영 대본`.trim(), scriptPaper(script), MARGINS);

/** Makes a PDF and hands it to the person. That of an advertiser's script lies among their papers, too. */
export async function scriptPDF(script: Script, news: readonly string[]): Promise<void> {
  const { id, crm } = script;
  const name = `${scBrand(script) || NOBODY}_촬영대본_${dayInName()}.pdf`;
  try {
    const content = await toPDF(scriptPrintHTML(script), name, news);
    if (!content) return;
    // The server knows nothing yet of a new script that nobody has saved.
    const outcome =
      crm && !waitsForButton("scripts", id)
        ? await fileDocument(
            {
              folder: FOLDER,
              storedAs: name.replace(/\.pdf$/, ""),
              content,
              entry: { name, glyph: "🎬", doc: "script", crm, script: id, tags: ["대본", "PDF"] },
              isLast: isOf(script, true),
            },
            (step) => step.add("acts", newAct("upload", { crm, title: "촬영 대본 PDF", desc: name })),
          )
        : undefined;
    const done = outcome ? saveText(outcome, "PDF 를 만들고 파일함에 넣었어요") : "PDF 를 내려받았어요";
    toast(withNews(done, news));
  } catch (error) {
    pdfFailed(error);
  }
}

import { clean } from "../../apps/desktop/scripts/base/clean";
import { html } from "../../apps/desktop/scripts/base/html";
import { DB } from "../../apps/desktop/scripts/core/store";
import { newProposal, ppBlock } from "../../apps/desktop/scripts/domain/proposals/proposal";
import { blockOf, newScript } from "../../apps/desktop/scripts/domain/scripts/script";
import { withPictures } from "../../apps/desktop/scripts/pieces/documents/pictures";
import { fileDocument, paperOf, standalone, toPDF } from "../../apps/desktop/scripts/pieces/documents/print";
import { proposalHTML } from "../../apps/desktop/scripts/pieces/documents/proposal-page";
import { scriptPrintHTML } from "../../apps/desktop/scripts/pieces/documents/script";

/** A picture as the page has it in hand, with an address that means nothing elsewhere. */
function photo(hue: number): Promise<string> {
  const canvas = Object.assign(document.createElement("canvas"), { width: 1600, height: 1200 });
  const brush = canvas.getContext("2d");
  if (!brush) throw new Error("no canvas");
  brush.fillStyle = `hsl(${hue} 60% 60%)`;
  brush.fillRect(0, 0, 1600, 1200);
  return new Promise((done) => canvas.toBlob((file) => done(URL.createObjectURL(file as Blob))));
}

/** A proposal of some pages, as its screen has drawn it, made into a document that leaves. */
export async function proposal(parts: number): Promise<string> {
  const photos = await Promise.all(Array.from({ length: parts }, (_, at) => photo(at * 60)));
  const drawn = document.createElement("div");
  drawn.innerHTML = html`<article class="doc">
    <header class="doc-h"><span class="doc-b"><span class="doc-m">V</span> <b>VANTU</b></span> <span class="num">제안일 2026-08-05<br>담당 강하린</span></header>
    <h1 class="doc-t doc-e" contenteditable="plaintext-only" data-ph="제목">보람상점 브랜드<br>콘텐츠 캠페인 제안서</h1>
    ${photos.map(
      (address, at) => html`<section>
        <h2 class="doc-s">${at + 1}. 포켓룩 메인 콘텐츠 <button class="ib doc-x">×</button></h2>
        <p class="doc-p">${"출연자의 가방 속 애장품을 하나씩 꺼내 보다가 제품을 만나는 포켓룩 인터뷰입니다. ".repeat(6)}</p>
        <div class="doc-shots"><span class="doc-shot" style="background-image:url(&quot;${address}&quot;)"></span><span class="doc-shot"></span><span class="doc-shot"></span></div>
        <img src="${address}" alt="${at + 1}번째 사진" width="400">
        <table class="doc-tbl"><tbody>${["제품", "컨셉 (예시)", "함께 제안 가능한 아이템군", "비용"].map((key) => html`<tr><th class="doc-td doc-k">${key}</th><td class="doc-td">소지품을 소개하는 흐름이라 제품이 자연스럽게 드러납니다</td></tr>`)}</tbody></table>
      </section>`,
    )}
    <div class="doc-sum"><div>총 제안 금액</div><div class="doc-sum-v">12,100,000<small>원 · VAT 포함</small></div></div>
  </article>`.text;
  const paper = drawn.firstElementChild as HTMLElement;
  return withPictures(standalone("제안서 보람상점", paperOf(paper)));
}

/** An offer of one piece, as its advertiser opens it. */
export const smallOffer = (): string =>
  proposalHTML(newProposal({ crm: DB.crm[0]?.id, blocks: [ppBlock("pklook")] }), true);

/** A script whose three scenes fill more than a sheet, as its advertiser gets it. */
export function longScript(): string {
  const script = newScript({ blocks: [blockOf("pklook")] });
  for (const at of [0, 1, 2])
    script.scenes[`${script.blocks[0]?.id}:${at}`] = {
      act: "가방에서 하나씩 꺼낸다",
      line: "이거 없으면 못 나가요. ".repeat(70),
    };
  return scriptPrintHTML(script);
}

export const print = async (page: string, name: string): Promise<void> => void (await toPDF(page, name));

/** As a contract's text is cleaned. */
export const cleaned = (markup: string): string =>
  clean(markup, { tags: ["h1", "p", "b"], classes: /^ct-[a-z0-9]+$/ }).text;

/** Files the PDF of a contract, and tells what the file box has of it. */
export async function fileContract(id: string, text: string) {
  const isLast = ({ doc, contract }: (typeof DB.files)[number]) => doc === "contract" && contract === id;
  const outcome = await fileDocument({
    folder: "contracts",
    content: new Blob([text], { type: "application/pdf" }),
    entry: { name: "보람상점_계약서.pdf", glyph: "📄", doc: "contract", contract: id, pmOnly: true },
    isLast,
  });
  return { outcome, filed: DB.files.filter(isLast) };
}

import type { BatchStatus } from "../../backend/commands-sending";
import { nowISO } from "../base/dates";
import { $, fill } from "../base/dom";
import { html } from "../base/html";
import { batchBoard } from "../pieces/batches";
import { paperOf, pdfFailed, savePage, standalone, toPDF } from "../pieces/documents/print";
import { dropZone, storeOn, wireDrop } from "../pieces/file-drop";
import type { Sample } from "./layers";

const sending: BatchStatus = {
  batches: [
    {
      id: "a",
      name: "보람상점 외 119곳",
      status: "active",
      total: 120,
      sent: 20,
      failed: 2,
      skipped: 3,
      doneAt: null,
    },
    {
      id: "b",
      name: "늘봄식탁 외 11곳",
      status: "done",
      total: 12,
      sent: 12,
      failed: 0,
      skipped: 0,
      doneAt: nowISO(),
    },
    { id: "c", name: "", status: "cancelled", total: 40, sent: 15, failed: 0, skipped: 0, doneAt: null },
  ],
  today: { sent: 47, limit: 500, perMinute: 5 },
};

/** What goes in and out: files, documents, mail to many. */
export const outgoingSamples: Sample[] = [
  {
    names: "dropZone · wireDrop · storeOn   (pieces/file-drop)",
    look: html`<div id="sample-drop">${dropZone("파일을 여기에 놓으세요", "또는 눌러서 고르기")}</div><ul id="sample-files"></ul>`,
  },
  {
    names: "batchBoard · wireBatches   (pieces/batches)",
    look: batchBoard("mail", sending),
  },
  {
    names:
      "standalone · paperOf · savePage · toPDF · fileDocument   (pieces/documents/print)   on a page of its own: sent   desk   to be read through: doc reading · doc-b · doc-k (strong) · doc-tag · doc-a · doc-note (warn) · doc-more · doc-shots · doc-shot · doc-x · doc-ask · doc-ph   doc-e slot · unsure   contracts: ct-h1 · ct-a · ct-p · ct-b · ct-s · ct-ol · ct-ul · ct-us · ct-hole · ct-t (k) · ct-date · ct-sign-d · ct-sig · ct-sign",
    broad: true,
    look: html`<div class="row" style="margin-bottom:12px"><button class="btn" id="sample-save">HTML 저장</button><button class="btn" id="sample-pdf">PDF 만들기</button></div>
      <div class="desk"><article class="doc" id="sample-paper"><header class="doc-h"><span class="doc-b"><span class="doc-m">V</span> <b>VANTU</b></span><span class="num">제안일 2026-08-05<br>담당 강하린</span></header>
      <h2 class="doc-t">보람상점 콘텐츠 캠페인 제안서</h2><h3 class="doc-s">① 화장 전후 콘텐츠 <span class="doc-tag">선택 제안</span></h3>
      <div class="doc-shots"><span class="doc-shot"></span><span class="doc-shot"></span><span class="doc-shot"></span></div>
      <table class="doc-tbl"><tbody><tr><th class="doc-td doc-k"><b class="strong">INTRO</b>제품이 나오는 장면</th><td class="doc-td">여름 파우치</td></tr><tr><th class="doc-td doc-k">비용</th><td class="doc-td"><b>500만 원</b> (VAT 별도)</td></tr></tbody></table>
      <p class="doc-p">콘텐츠 길이는 <span class="doc-e slot" contenteditable="plaintext-only">30초 내외</span>, 대표자는 <span class="doc-e slot unsure" contenteditable="plaintext-only">정보람</span>입니다.</p><p class="doc-n"><a class="doc-a" href="https://brand.example">https://brand.example</a></p><p class="doc-note">금액은 이번 달까지 유효합니다</p><p class="doc-note warn">촬영 전 검토가 필요한 문서입니다.</p><h3 class="doc-s doc-more">메모</h3></article></div>`,
  },
];

export function wireOutgoing(): void {
  wireDrop($("#sample-drop > .drop"), (files) => {
    for (const file of files) {
      const line = document.createElement("li");
      line.className = "line";
      fill(line, html`<span class="grow one">${file.name}</span><span></span>`);
      $("#sample-files")?.append(line);
      void storeOn(line.lastElementChild as HTMLElement, file, { scope: "file" });
    }
  });
  const page = () => standalone("제안서 보람상점", paperOf($("#sample-paper") as HTMLElement));
  $("#sample-save")?.addEventListener("click", () => savePage(page(), "제안서.html"));
  $("#sample-pdf")?.addEventListener("click", () => toPDF(page(), "제안서.pdf").catch(pdfFailed));
}

import { html } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { pieceNumber } from "../../../domain/proposals/proposal";
import { onSubmit } from "../../../ui/fields/form";
import { option } from "../../../ui/fields/options";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { changePiece } from "./changes";

const EXAMPLE = "https://www.instagram.com/p/…";

/** Asks for the address of an example, and for the piece that it belongs to. */
export function addLink(id: string): void {
  const proposal = findOrTell("proposals", id);
  if (!proposal) return;
  if (!proposal.blocks.length) {
    toast("콘텐츠를 먼저 담아주세요");
    return;
  }
  const sheet = openModal(html`<form novalidate>
    <h2 class="mdl-t">예시 링크 추가</h2>
    <p class="mdl-s">어느 콘텐츠에 붙일지 고르고 주소를 넣어주세요</p>
    <label><span class="lbl">콘텐츠</span><select class="field pick" name="piece">${proposal.blocks.map((block, at) => option(block.id, `${pieceNumber(at)} ${block.title}`))}</select></label>
    <label><span class="lbl">주소</span><input class="field" type="url" name="address" autocomplete="off" placeholder="${EXAMPLE}" data-focus></label>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">추가</button></div></form>`);
  onSubmit(sheet, (field) => {
    const address = field("address");
    if (!/^https?:\/\//.test(address)) return toast("http로 시작하는 주소를 넣어주세요");
    closeModal();
    void changePiece(id, field("piece"), ({ links }) => void links.push(address));
    toast("링크를 추가했어요");
  });
}

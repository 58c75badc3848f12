import { addressesIn } from "../../base/addresses";
import { $, write } from "../../base/dom";
import { html } from "../../base/html";
import { firstOf } from "../../base/korean";
import { onSubmit } from "../../ui/fields/form";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { addDirectRecipients, addPasted, unreadIn } from "./recipients";

/** Writes to addresses that need not belong to an advertiser. */
export function newMailModal(): void {
  const sheet = openModal(html`<form><h2 class="mdl-t">새 메일</h2>
    <p class="mdl-s">주소를 적으면 목록에 올라와요. 여러 개는 줄바꿈이나 쉼표로 구분하세요.</p>
    <label class="lbl" for="nm-to">받는 사람</label>
    <textarea class="field area" id="nm-to" name="to" rows="4" data-focus spellcheck="false" placeholder="hello@brand.example&#10;marketing@shop.example" aria-describedby="nm-bad"></textarea>
    <p class="hint bad" id="nm-bad" role="alert"></p>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">추가</button></div></form>`);
  onSubmit(sheet, (field) => {
    const typed = field("to");
    if (!typed) return toast("주소를 적어주세요");
    const unread = unreadIn(typed);
    addDirectRecipients(typed);
    if (!unread.length) return closeModal(sheet);
    // One wrong letter among thirty addresses: it stays to be corrected.
    const to = $<HTMLTextAreaElement>("#nm-to", sheet);
    if (to) to.value = unread.join("\n");
    to?.focus();
    write($("#nm-bad", sheet), "형식이 맞지 않는 주소예요. 고쳐서 다시 추가해 주세요.");
  });
}

/** Takes a whole list in, as it was copied from a table. */
export function pasteModal(): void {
  const sheet = openModal(html`<form><h2 class="mdl-t">명단 붙여넣기</h2>
    <p class="mdl-s">엑셀·스프레드시트에서 복사한 그대로 붙여넣으세요.<br>한 줄에 하나씩 — <b>이메일만</b> 있어도 되고, <b>브랜드명과 함께</b>여도 돼요.</p>
    <textarea class="field area" name="list" rows="10" data-focus spellcheck="false" aria-label="명단" placeholder="다솜하우스&#9;hello@dasom.example&#10;보람상점 marketing@boram.example&#10;contact@brand.example"></textarea>
    <p class="hint" data-count role="status"></p>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">명단에 담기</button></div></form>`);
  const list = $<HTMLTextAreaElement>("textarea", sheet);
  list?.addEventListener("input", () => {
    const names = addressesIn(list.value).map(({ email, label }) => label || email);
    const found = `이메일 ${names.length}개를 찾았어요 · ${firstOf(names, "곳")}`;
    write($("[data-count]", sheet), names.length ? found : "");
  });
  onSubmit(sheet, (field) => {
    if (addPasted(field("list"))) closeModal();
    else toast("이메일을 찾지 못했어요");
  });
}

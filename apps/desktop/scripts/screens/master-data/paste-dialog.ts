import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { isLost } from "../../base/table";
import { saveText } from "../../core/records/save";
import { ratesFromText } from "../../domain/proposals/pasted-rates";
import { onSubmit } from "../../ui/fields/form";
import { askOk } from "../../ui/layers/ask";
import { sayAt } from "../../ui/layers/say-at";
import { closeButton, closeModal, isShown, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { replaceRates, replaceWarning } from "./replace";

const EXAMPLE = ["벤타 뷰티", "포켓룩 메인 콘텐츠", "3채널 업로드 포함", "4000000"].join("\t");

function unreadText([first, ...more]: readonly string[]): string {
  const [what, how] = isLost(first) ? ["", ""] : ["금액 ", "500만, 1,500,000처럼 "];
  return `${what}「${first}」${more.length ? ` 외 ${more.length}개` : ""} — 읽지 못해 아무것도 바꾸지 않았어요. ${how}고친 뒤 다시 눌러 주세요`;
}

const missingText = (columns: readonly string[]): string =>
  `머리글에서 ${columns.join(" · ")} 칸을 못 찾았어요 — 첫 줄이 머리글인지 확인해 주세요`;

const WITH_VAT =
  "VAT가 포함된 금액이라 아무것도 바꾸지 않았어요. VAT를 뺀 금액으로 고치고 「VAT 포함」도 지운 뒤 다시 눌러 주세요";

/** Takes the whole price list over from a spreadsheet, and goes on to `open` with it. */
export function pasteRates(open: () => void): void {
  const sheet = openModal(
    html`<form><h2 class="mdl-t">엑셀에서 붙여넣기</h2><p class="mdl-s">엑셀에서 <b>그룹 · 상품 · 사양 · 금액</b> 네 열을 복사해 그대로 붙여넣으세요</p>
    <textarea class="field area md-paste" name="lines" rows="10" aria-label="엑셀에서 붙여넣기" placeholder="${EXAMPLE}" spellcheck="false" data-focus></textarea>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">불러오기</button></div></form>`,
    true,
  );
  const lines = $<HTMLTextAreaElement>("[name=lines]", sheet);
  const read = async (): Promise<void> => {
    // As it was pasted: a first line without a group begins with a tab.
    const text = lines?.value ?? "";
    if (!lines || !text.trim()) return toast("붙여넣은 내용이 없어요");
    const { rates, unread, missing, hasVat } = ratesFromText(text);
    if (!rates.length) return toast("읽을 수 있는 행이 없어요");
    if (missing.length) return sayAt(lines, missingText(missing));
    if (unread.length) return sayAt(lines, unreadText(unread));
    if (hasVat) return sayAt(lines, WITH_VAT);
    const warning = replaceWarning();
    if (warning && !(await askOk("엑셀에서 붙여넣기", { desc: warning, ok: "불러오기", danger: true })))
      return;
    const outcome = await replaceRates(rates, "엑셀에서 붙여넣기");
    if (outcome !== "refused") {
      const goesOn = isShown(sheet);
      closeModal(sheet);
      if (goesOn) open();
    }
    toast(saveText(outcome, `${rates.length}개 상품을 불러왔어요`, "서버가 받지 않아 불러오지 못했어요"));
  };
  onSubmit(sheet, read);
}

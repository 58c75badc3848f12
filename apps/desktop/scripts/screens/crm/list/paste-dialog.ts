import type { Brand } from "../../../../../../contracts";
import { $, write } from "../../../base/dom";
import { html } from "../../../base/html";
import { dotted, firstOf } from "../../../base/korean";
import { add, saveText } from "../../../core/records/save";
import { DB } from "../../../core/store";
import { BRAND_HEADINGS, type BroughtField, hasLostPhone } from "../../../domain/brands/columns";
import { type BrandLine, brandLines, brandsFrom } from "../../../domain/brands/lines";
import { cameFirst, readPresent } from "../../../tools/import";
import { lostText, MOST_SKIPPED, unreadPhones, unreadText } from "../../../tools/import/unread";
import { withButton } from "../../../ui/fields/with-button";
import { confetti } from "../../../ui/layers/confetti";
import { closeButton, closeModal, isShown, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";

const EXAMPLE = [
  ["보람상점", "정보람", "hello@boram.example", "010-0000-0000", "@boram.shop"],
  ["다솜하우스", "이다솜", "contact@dasomhouse.example"],
];

/** What the cells of a line without headings are, as the dialog tells it. */
const CELLS: Record<BroughtField, string> = {
  brand: "브랜드",
  contact: "담당자",
  email: "이메일",
  phone: "전화",
  instagram: "인스타그램",
  memo: "메모",
};
const PHONE = Object.keys(BRAND_HEADINGS).indexOf("phone");
const order = (Object.keys(BRAND_HEADINGS) as BroughtField[]).map((field) => CELLS[field]).join(" · ");

const view = () => html`<h2 class="mdl-t">엑셀에서 붙여넣기</h2>
  <p class="mdl-s">엑셀·시트에서 여러 줄을 복사해 아래에 붙여넣으세요</p>
  <label class="lbl" for="crm-lines">순서: ${order} <span class="note">(뒤쪽은 비어도 돼요)</span></label>
  <textarea class="field area mono" id="crm-lines" rows="9" data-focus spellcheck="false" placeholder="${EXAMPLE.map((cells) => cells.join("\t")).join("\n")}"></textarea>
  <p class="hint" id="crm-read" aria-live="polite"></p>
  <div class="mdl-f">${closeButton("취소")}
    <button type="button" class="btn pri" id="crm-take" disabled>들여오기</button></div>`;

function reading({ lines, skipped, lost, unread }: ReturnType<typeof brandLines>): string {
  if (!lines.length) return "읽을 줄이 없어요";
  const names = lines.map(([brand = ""]) => brand);
  const phones = unreadPhones(
    lines.map((line) => line[PHONE]),
    (text) => !hasLostPhone(text),
  );
  const nameless = skipped.length > 0 && `브랜드가 없어 건너뜀: ${firstOf(skipped, "줄", MOST_SKIPPED)}`;
  return dotted(
    `${lines.length}곳을 읽었어요`,
    firstOf(names, "곳"),
    phones,
    nameless,
    lostText(lost),
    unreadText(unread),
  );
}

async function takeIn(
  lines: readonly BrandLine[],
  brands: readonly Brand[],
  button: HTMLElement,
): Promise<void> {
  const outcome = brands.length ? await add("crm", brands) : "taken";
  // Refused, the lines are still there to be mended.
  if (outcome === "refused") return;
  if (isShown(button) && outcome === "taken" && brands.length) confetti(button.getBoundingClientRect(), 16);
  closeModal(button);
  const known = lines.length - brands.length;
  const done = known ? `${brands.length}곳 추가 · ${known}곳은 이미 있어요` : `${brands.length}곳 추가했어요`;
  toast(saveText(outcome, done));
}

export function crmPasteModal(): void {
  const sheet = openModal(view(), true);
  const text = $<HTMLTextAreaElement>("#crm-lines", sheet);
  const take = $<HTMLButtonElement>("#crm-take", sheet);
  if (!text || !take) return;
  let lines: BrandLine[] = [];
  let brands: Brand[] = [];
  text.addEventListener("input", () => {
    const read = brandLines(text.value);
    lines = read.lines;
    brands = brandsFrom(lines, DB.crm);
    take.disabled = !lines.length;
    write($("#crm-read", sheet), reading(read));
  });
  const press = async (): Promise<void> => {
    if (!(await readPresent("crm"))) return;
    const seen = brands.length;
    brands = brandsFrom(lines, DB.crm);
    const come = seen - brands.length;
    if (come > 0) write($("#crm-read", sheet), cameFirst(come, "곳"));
    else await takeIn(lines, brands, take);
  };
  take.addEventListener("click", () => void withButton(take, press));
}

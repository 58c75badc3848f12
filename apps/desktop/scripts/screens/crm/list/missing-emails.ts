import type { Brand } from "../../../../../../contracts";
import { addressesIn, NO_ADDRESS } from "../../../base/addresses";
import { webAddress } from "../../../base/contact";
import { $$ } from "../../../base/dom";
import { html, type Markup, safeHref } from "../../../base/html";
import { changeMany, manyText, someStand } from "../../../core/records/save-many";
import { DB } from "../../../core/store";
import { profileOf } from "../../../domain/accounts";
import { brandTile } from "../../../pieces/brands";
import { onSubmit } from "../../../ui/fields/form";
import { sayAt } from "../../../ui/layers/say-at";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { emptyNote } from "../../../ui/lists/empty";
import { lacksEmail } from "./results";

const link = (address: string, label: string): Markup | false => {
  const href = safeHref(address);
  return (
    !!href && html`<a class="btn sm" href="${href}" target="_blank" rel="noopener noreferrer">${label}</a>`
  );
};
function line({ id, brand, hue, tags, site, instagram }: Brand): Markup {
  const about = tags?.industry?.join(" · ") || "—";
  return html`<div class="line">${brandTile({ brand, hue })}
    <div class="grow"><div class="line-t one">${brand || "무제"}</div><div class="note one">${about}</div></div>
    ${site && link(webAddress(site), "홈페이지")}
    ${instagram && link(profileOf(instagram), "인스타")}
    <input class="field mail-f" inputmode="email" data-brand="${id}" aria-label="${brand} 담당자 이메일" placeholder="담당자 이메일" autocomplete="off" spellcheck="false"></div>`;
}

/** The advertisers whose address is missing, with the places where it may be found. */
export function fillEmails(): void {
  const brands = DB.crm.filter(lacksEmail);
  const sheet = openModal(
    html`<form><h2 class="mdl-t">이메일 입력이 필요한 곳</h2>
    <p class="mdl-s">${brands.length}곳이에요. 홈페이지에서 담당자 메일을 확인해 채워 넣으면 바로 발송할 수 있어요.</p>
    <div>${brands.length ? brands.map(line) : emptyNote("모두 입력돼 있어요")}</div>
    <div class="mdl-f">${closeButton()}<button class="btn pri">저장</button></div></form>`,
    true,
  );
  onSubmit(sheet, async () => {
    const fields = $$<HTMLInputElement>("[data-brand]", sheet);
    // A text without an address in it would be lost with the dialog, unnoticed.
    const wrong = fields.find(({ value }) => value.trim() && !addressesIn(value).length);
    if (wrong) {
      wrong.focus();
      return sayAt(wrong, NO_ADDRESS);
    }
    const typed = fields.flatMap(({ value, dataset }) => {
      const [address] = addressesIn(value);
      return address ? [{ id: dataset.brand ?? "", email: address.email }] : [];
    });
    if (!typed.length) return toast("올바른 이메일을 하나 이상 입력해 주세요");
    const each = await changeMany((step) => {
      for (const { id, email } of typed)
        step.change("crm", id, (brand) => void Object.assign(brand, { email }));
    });
    if (someStand(each)) closeModal(sheet);
    const words = { unit: "곳", refused: "서버가 받지 않아 저장하지 못했어요" };
    toast(manyText(each, words, (count) => `${count}의 이메일을 채웠어요`));
  });
}

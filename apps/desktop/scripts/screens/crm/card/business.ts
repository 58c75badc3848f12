import type { Brand } from "../../../../../../contracts";
import { html, type Markup, nothing } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { change } from "../../../core/records/save";
import { LICENCE } from "../../../domain/inquiries";
import { onSubmit } from "../../../ui/fields/form";
import { closeButton, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { backToCard } from "./back";
import { brandText } from "./changes";
import { linkButton, nil, part } from "./parts";

/** Read by a machine, and nobody has held it against the licence yet. */
export const isBusinessUnsure = ({ bizFrom, bizOk }: Brand): boolean => bizFrom === "ocr" && !bizOk;
export const hasBusiness = (brand: Brand): boolean => LICENCE.some(({ to }) => !!brand[to]);

const lines = ({ bizName, bizCeo, bizNum, bizAddr }: Brand): Markup => html`<div class="kv even">
  <span class="kv-k">상호</span><span>${bizName || "—"}</span><span class="kv-k">대표자</span><span>${bizCeo || "—"}</span>
  <span class="kv-k">사업자번호</span><span class="mono">${bizNum || "—"}</span><span class="kv-k">주소</span><span>${bizAddr || "—"}</span></div>`;

/** What goes into contracts and invoices. It shows by itself only while it waits for somebody. */
export function businessPart(brand: Brand, unfolded: boolean): Markup {
  if (isBusinessUnsure(brand))
    return part(
      html`사업자 정보 <span class="tag warn">확인 필요</span>`,
      html`<div class="tip warn"><div class="grow">${lines(brand)}
        <div class="row"><span class="grow">AI 가 사업자등록증에서 읽은 값입니다 — 원본과 대조해 주세요</span><button type="button" class="btn sm" data-a="confirm-business">대조했습니다</button></div></div></div>`,
      linkButton("business", "수정"),
    );
  if (!unfolded) return nothing;
  if (hasBusiness(brand)) return part("사업자 정보", lines(brand), linkButton("business", "수정"));
  const empty = nil("사업자등록증을 받으면 자동으로 채워집니다", "계약서·세금계산서에 그대로 쓰입니다");
  return part("사업자 정보", empty, linkButton("business", "＋ 적기"));
}

const input = (label: string, name: string, value: string, hint: string, look = ""): Markup =>
  html`<label><span class="lbl">${label}</span><input class="field ${look}" name="${name}" value="${value}" placeholder="${hint}" autocomplete="off" spellcheck="false"${name === "bizName" && html` data-focus`}></label>`;

/** Takes the business details from a person: they need no comparison with the licence. */
export function crmBizSheet(id: string): void {
  const brand = findOrTell("crm", id);
  if (!brand) return;
  const { bizName, bizCeo, bizNum, bizAddr } = brand;
  const sheet = openModal(
    html`<form><h2 class="mdl-t">사업자 정보</h2><p class="mdl-s">계약서·세금계산서에 그대로 들어갑니다</p>
      <div class="two">${input("상호", "bizName", bizName, "주식회사 OOO")}${input("대표자", "bizCeo", bizCeo, "홍길동")}</div>
      ${input("사업자등록번호", "bizNum", bizNum, "000-00-00000", "mono")}${input("주소", "bizAddr", bizAddr, "사업자등록증상 주소")}
      <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div></form>`,
    true,
  );
  onSubmit(sheet, async (field) => {
    const typed = Object.fromEntries(LICENCE.map(({ to }) => [to, field(to)]));
    const edit = (one: Brand) => void Object.assign(one, typed, { bizFrom: "hand", bizOk: true });
    const outcome = await change("crm", id, edit);
    if (outcome !== "refused") backToCard(sheet, id);
    toast(brandText(outcome, "저장했어요", "서버가 받지 않아 저장하지 못했어요"));
  });
}

import type { Contract } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { $, $$ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { CT_FMT, CT_LEN } from "../../../domain/contracts/choices";
import { renewContract } from "../../../domain/contracts/contract";
import { saveForm } from "../../../pieces/record-form";
import { onSubmit } from "../../../ui/fields/form";
import { option } from "../../../ui/fields/options";
import { closeButton, openModal } from "../../../ui/layers/sheet";

/** The values that most contracts differ in, in one place. */

const BY_HAND = "직접 입력";

function choice(label: string, name: string, choices: readonly string[], now: string): Markup {
  const chosen = choices.includes(now) ? now : BY_HAND;
  return html`<label><span class="lbl">${label}</span><select class="field pick" name="${name}">${[...choices, BY_HAND].map((text) => option(text, text, chosen))}</select></label>`;
}

const number = (label: string, name: string, [least, most]: [number, number], now: number): Markup =>
  html`<label><span class="lbl">${label}</span><input type="number" class="field num" name="${name}" min="${least}" max="${most}" value="${now}"></label>`;

const MONTHS: [number, number] = [1, 60];
const USUAL = 6;

export function ctSetSheet(id: string, focus?: string): void {
  const contract = findOrTell("contracts", id);
  if (!contract) return;
  const seen = structuredClone(contract);
  const { len, fmt, revisions, keepMonths, termMonths } = contract;
  const signDate = contract.signDate || today();
  const sheet = openModal(
    // Numbers beyond the usual range are typed on the paper, and stay as they are.
    html`<form novalidate><h2 class="mdl-t">계약 문구 설정</h2>
    <p class="mdl-s">문서에서 직접 고쳐도 됩니다 — 여기는 자주 쓰는 값을 빠르게 고르는 곳입니다.</p>
    <div class="two">${choice("콘텐츠 길이", "len", CT_LEN, len)}${choice("콘텐츠 형식", "fmt", CT_FMT, fmt)}</div>
    <div class="two">${number("수정 횟수", "revisions", [0, 9], revisions ?? 2)}${number("콘텐츠 유지기간 (개월)", "keepMonths", MONTHS, keepMonths || USUAL)}</div>
    <div class="two">${number("계약 유효기간 (개월)", "termMonths", MONTHS, termMonths || USUAL)}
      <label><span class="lbl">계약 체결일</span><input type="date" class="field" name="signDate" max="9999-12-31" value="${signDate}"></label></div>
    <div class="mdl-f">${closeButton("취소", { asks: true })}<button class="btn pri">저장</button></div></form>`,
  );
  if (focus) $(`[name="${focus}"]`, sheet)?.toggleAttribute("data-focus", true);
  onSubmit(sheet, async (field) => {
    const wrong = $$<HTMLInputElement>("input", sheet).find(
      ({ validity, valueAsNumber }) =>
        validity.stepMismatch || Math.abs(valueAsNumber) > Number.MAX_SAFE_INTEGER,
    );
    if (wrong) {
      wrong.reportValidity();
      return;
    }
    const chosen = (name: "len" | "fmt"): Partial<Contract> =>
      field(name) === BY_HAND ? {} : { [name]: field(name) };
    const values: Partial<Contract> = {
      ...chosen("len"),
      ...chosen("fmt"),
      revisions: Number(field("revisions")),
      keepMonths: Number(field("keepMonths")) || USUAL,
      termMonths: Number(field("termMonths")) || USUAL,
      // As long as nobody chooses another day, the paper is of that on which it is printed.
      ...(field("signDate") !== signDate && { signDate: field("signDate") || today() }),
    };
    const edit = (one: Contract): void => {
      Object.assign(one, values);
      renewContract(one);
    };
    await saveForm(sheet, "contracts", { seen, isNew: false }, edit, ["저장했어요", ""]);
  });
}

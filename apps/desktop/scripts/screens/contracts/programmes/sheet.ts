import type { Contract } from "../../../../../../contracts";
import { $, $$, fill } from "../../../base/dom";
import { messageOf } from "../../../base/errors";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { feeNum, nf } from "../../../base/numbers";
import { canAssign } from "../../../core/access";
import { findOrTell, rightNeeded } from "../../../core/records/missing";
import { stands, untilDone } from "../../../core/records/save";
import { render } from "../../../core/render";
import { markScrollables } from "../../../core/scrolling";
import { find } from "../../../core/store";
import { ctIsCast, renewContract } from "../../../domain/contracts/contract";
import { offerSince } from "../../../domain/contracts/deals";
import { ctPut } from "../../../domain/contracts/fields";
import {
  amountWith,
  bundleOf,
  type ContractProgramme,
  ctPrograms,
  dropProgramme,
  joinProgrammes,
  keepProgrammes,
  programmeNames,
  programmesIn,
} from "../../../domain/contracts/programmes";
import { saveForm } from "../../../pieces/record-form";
import { amountOf, wireAmounts } from "../../../ui/fields/amounts";
import { fieldText, onSubmit } from "../../../ui/fields/form";
import { wireActions } from "../../../ui/hand/actions";
import { askOk } from "../../../ui/layers/ask";
import { closeButton, closeModal, isShown, onSheetEnd, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { aboutProgramme } from "../document/view";

/** What a contract sells, and its price: both are set together. */

function row(one: ContractProgramme, isOn: boolean): Markup {
  const { k, n, saved } = one;
  // The server takes company settings from leads and PMs alone.
  const drop = saved && canAssign();
  return html`<li class="row" data-id="${k}"><label class="it slim tap grow"><input type="checkbox" class="ck-i" name="programme" value="${k}"${isOn && html` checked`}>
    <span class="grow"><span class="it-t one">${n}</span><span class="it-s one">${aboutProgramme(one)}</span></span></label>${
      drop &&
      html`<button type="button" class="btn sm quiet danger" data-a="drop" aria-label="${n} 지우기">지우기</button>`
    }</li>`;
}

/** How the amount comes about. Where somebody has typed one, that alone is the amount. */
function reckoning(chosen: readonly ContractProgramme[], amount: number | undefined): Markup {
  const { n, blocks, dis, sup, percent } = bundleOf(chosen);
  const line = (name: string, won: number, sign = ""): Markup =>
    html`<span>${name}</span><span class="num">${sign}${nf(won)}원</span>`;
  const agreed =
    amount !== undefined &&
    amount !== sup &&
    line("이미 정한 금액과의 차이", Math.abs(amount - sup), amount < sup ? "-" : "+");
  // One price needs no sum, and yet a word where the contract has another.
  if (n < 2 || !dis) return agreed ? html`<div class="tip ct-sum">${agreed}</div>` : nothing;
  return html`<div class="tip ct-sum">${line(`상품 ${n}개 합계`, blocks)}${line(`묶음 할인 ${percent}%`, dis, "-")}
    ${agreed}${amount !== undefined && html`<b class="ct-total">${line("계약 금액", amount)}</b>`}</div>`;
}

/** What the sheet says, before its contract does. */
interface Shown extends Pick<Contract, "program" | "amount"> {
  /** Whether the amount follows what is chosen. */
  isAuto: boolean;
}

async function drop(
  sheet: HTMLElement,
  id: string,
  { n }: ContractProgramme,
  shown: () => Shown,
): Promise<void> {
  const isSure = await askOk(`${조사(`「${n}」`, "을")} 목록에서 지울까요?`, {
    desc: "이미 만들어 둔 계약서는 그대로입니다.\n앞으로 목록에만 안 나옵니다.",
    ok: "지우기",
  });
  if (!isSure) return;
  await settled(dropProgramme(n));
  render();
  if (!isShown(sheet)) return;
  const now = shown();
  closeModal(sheet);
  ctProgSheet(id, now);
}

/** Whether the company's list was changed. */
async function settled(work: Promise<void>): Promise<boolean> {
  try {
    await untilDone(work);
    return true;
  } catch (error) {
    console.warn("[계약 프로그램]", messageOf(error));
    toast("저장하지 못했어요");
    return false;
  }
}

async function offerToKeep(names: readonly string[]): Promise<void> {
  const isWanted = await askOk("다음에도 쓸 수 있게 저장할까요?", {
    desc: [
      "새로 적은 프로그램",
      ...names.map((name) => `· ${name}`),
      "",
      "저장하면 다음 계약서에서도 목록에 나옵니다.",
      "「이번 것만」 을 고르면 이 계약서에만 남습니다.",
    ].join("\n"),
    ok: "목록에 저장",
    no: "이번 것만",
  });
  if (!isWanted || !(await settled(keepProgrammes(names)))) return;
  render();
  toast("목록에 저장했어요 — 단가는 목록에서 채워 주세요");
}

/** What a performer gets never follows from what advertisers pay: with `isCast`, the amount is only typed. */
function sheetView(
  { amount, isAuto }: Shown,
  all: readonly ContractProgramme[],
  names: readonly string[],
  other: readonly string[],
  isCast: boolean,
): Markup {
  const needed = rightNeeded("rates", "단가를 보려면");
  return html`<form><h2 class="mdl-t">프로그램 고르기</h2>
    ${!isCast && html`<p class="mdl-s">${needed || "고른 것의 단가를 더해 계약 금액을 채웁니다 · 금액은 뒤에서 고칠 수 있어요"}</p>`}
    <h3 class="lbl">추천 프로그램</h3><div class="scrollwrap"><ul class="vscroll ct-list">${all.map((one) => row(one, names.includes(one.n)))}</ul></div>
    <label><span class="lbl">직접 적기</span><input class="field" name="other" value="${joinProgrammes(other)}" placeholder="목록에 없는 프로그램 · 여러 개면 · 로 구분" autocomplete="off"></label>
    <p class="hint">여기 적은 것은 금액에 안 더해집니다 — 금액은 아래에서 정해 주세요</p>
    <label for="ct-amount" class="lbl">계약 금액 (부가세 제외)</label>${!isCast && html`<div id="ct-sum"></div>`}
    <input class="field num" id="ct-amount" name="amount" inputmode="numeric" value="${nf(amount)}" autocomplete="off">
    ${!needed && !isCast && html`<label class="ck below"><input type="checkbox" class="ck-i" name="auto"${isAuto && html` checked`}>고른 프로그램 단가를 더해 자동으로 채우기</label>`}
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">계약서에 넣기</button></div></form>`;
}

const AMOUNT = "#ct-amount";

/** The amount follows what is chosen, until somebody types one. Gives what brings it up to date. */
function wireAmount(
  sheet: HTMLElement,
  chosen: () => readonly ContractProgramme[],
  reckoned: () => number,
): () => void {
  const auto = $<HTMLInputElement>("[name=auto]", sheet);
  const amount = $<HTMLInputElement>(AMOUNT, sheet);
  const refresh = (): void => {
    const won = auto?.checked ? reckoned() : undefined;
    fill($("#ct-sum", sheet), reckoning(chosen(), won));
    if (amount && won !== undefined) amount.value = nf(won);
  };
  refresh();
  sheet.addEventListener("input", ({ target }) => {
    if (auto && target === amount) auto.checked = false;
    refresh();
  });
  return refresh;
}

export function ctProgSheet(id: string, shown?: Shown): void {
  const stored = findOrTell("contracts", id);
  if (!stored || stored.status === "signed") return;
  const seen = structuredClone(stored);
  const offer = offerSince(stored);
  const all = ctPrograms();
  const known = all.map(({ n }) => n);
  const isNew = (name: string): boolean => !known.includes(name);
  const names = programmesIn((shown ?? seen).program, known);
  const other = names.filter(isNew);
  /** As often as the contract names it: a proposal may have sold two of a kind. */
  const asOften = (one: ContractProgramme): ContractProgramme[] =>
    Array(Math.max(1, names.filter((name) => name === one.n).length)).fill(one);
  // An amount that was agreed for something outside the list must outlast the sheet.
  const start = shown ?? { ...seen, isAuto: !seen.amount || other.length < names.length };
  const sheet = openModal(sheetView(start, all, names, other, ctIsCast(stored)), true);
  const chosen = (): ContractProgramme[] => {
    const keys = $$<HTMLInputElement>("[name=programme]:checked", sheet).map(({ value }) => value);
    return all.filter(({ k }) => keys.includes(k)).flatMap(asOften);
  };
  const own = (): string[] => {
    const typed = fieldText(sheet, "other");
    return typed === joinProgrammes(other) ? other : programmeNames(typed, known, "·");
  };
  const now = (): Shown => {
    const ticked = chosen().map(({ n }) => n);
    return {
      program: joinProgrammes([...ticked, ...own().filter((name) => !ticked.includes(name))]),
      amount: feeNum(fieldText(sheet, "amount")),
      isAuto: !!$("[name=auto]:checked", sheet),
    };
  };
  const refresh = wireAmount(sheet, chosen, () => {
    const named = [...chosen().map(({ n }) => n), ...own().filter(isNew)];
    // Colleagues may have agreed on another amount since this opened.
    const contract = find("contracts", id) ?? seen;
    return amountWith(named, { ...contract, prop: contract.prop ?? offer }, all);
  });
  markScrollables(sheet);
  wireActions(sheet, {
    drop(key) {
      const one = all.find(({ k }) => k === key);
      if (one) void drop(sheet, id, one, now);
    },
  });

  wireAmounts(sheet, AMOUNT);
  // On a slow line its person may have gone on: an offer that comes then would take the keys away.
  let isLeft = false;
  onSheetEnd(() => {
    isLeft = !isShown(sheet);
  });
  onSubmit(sheet, async () => {
    if (amountOf($(AMOUNT, sheet)) === undefined) return;
    const { program, amount } = now();
    if (!program) return toast("프로그램을 하나는 골라 주세요");
    refresh();
    if (now().amount !== amount) return toast("그 사이 금액이 바뀌었어요 — 보고 다시 눌러 주세요");
    const edit = (one: Contract): void => {
      one.program = program;
      one.prop ??= offer;
      ctPut(one, "amount", String(amount));
      renewContract(one);
    };
    const fresh = canAssign() ? own().filter(isNew) : [];
    const done = "프로그램을 넣었어요";
    // The question that follows says it.
    const said = fresh.length ? "" : done;
    const outcome = await saveForm(sheet, "contracts", { seen, isNew: false }, edit, [said, ""]);
    if (!fresh.length || !stands(outcome)) return;
    if (!isLeft) await offerToKeep(fresh);
    else if (outcome === "taken") toast(done);
  });
}

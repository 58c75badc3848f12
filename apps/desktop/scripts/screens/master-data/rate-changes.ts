import { linesSelling, PP_PRESETS, PROGRAM_KEYS, priceIn, type Rate } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { newRecord } from "../../../../../contracts/new-record";
import { $, write } from "../../base/dom";
import { 조사 } from "../../base/korean";
import { feeNum } from "../../base/numbers";
import { hooks } from "../../core/hooks";
import { findOrTell } from "../../core/records/missing";
import { add, remove, saveText } from "../../core/records/save";
import { wireTyping } from "../../core/records/typing";
import { DB, find, S } from "../../core/store";
import { costText } from "../../domain/proposals/pricing";
import { nextOrd, ratesFromPrograms, ratesInOrder } from "../../domain/proposals/rates";
import { pdfFailed } from "../../pieces/documents/print";
import { ratePDF } from "../../pieces/documents/rate-card";
import { amountFault } from "../../ui/fields/amounts";
import { wireCells } from "../../ui/fields/cells";
import { type Actions, idOf } from "../../ui/hand/actions";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { showRow } from "../../ui/lists/long-list";
import { RATE_LIST, soldFor } from "./rate-table";
import { replaceRates, replaceWarning } from "./replace";
import { savingBegins, savingEnds } from "./saving";

const FIRST_GROUP = "광고 기본";

/** A main product at the end of the list, with the caret in its name: a search that would hide it is let go. */
async function addRate(): Promise<void> {
  const group = ratesInOrder()[0]?.group ?? FIRST_GROUP;
  const rate = newRecord("rates", { group, bm: "channel", kind: "program", ord: nextOrd() });
  S.masterQ = "";
  const added = add("rates", rate);
  showRow(RATE_LIST, rate.id, "[data-field=item]");
  toast(saveText(await added, "새 상품을 추가했어요", "서버가 받지 않아 만들지 못했어요"));
}

/** Its programme is offered on, at the price that it has without this line. */
function offeredAfter(rate: Rate): string {
  const programme = PROGRAM_KEYS.find((key) => linesSelling(DB.rates, key).includes(rate));
  const others = DB.rates.filter(({ id }) => id !== rate.id);
  const price = programme && priceIn(others, programme);
  if (!price) return "연결된 제안 자료에서도 함께 사라집니다.";
  const isUsual = price === PP_PRESETS[programme].price;
  return `제안서와 판매 플랜에는 ${isUsual ? "기본가 " : ""}${costText(price, "만원")}으로 나갑니다.`;
}

async function deleteRate(id: string): Promise<void> {
  const rate = findOrTell("rates", id);
  if (!rate) return;
  const name = rate.item || "항목";
  const sure = await askOk(`“${name}” 상품을 삭제할까요?`, {
    desc: `${offeredAfter(rate)}\n${FOR_GOOD}`,
    ok: "삭제",
    danger: true,
  });
  if (!sure) return;
  const outcome = await remove("rates", id);
  hooks.publishMaterials?.({ prices: true });
  toast(saveText(outcome, `${조사(name, "을")} 삭제했어요`, "서버가 받지 않아 지우지 못했어요"));
}

/** Only when asked for: prices corrected by hand must outlast a new edition of the product master. */
async function fillFromPrograms(): Promise<void> {
  const count = PROGRAM_KEYS.length;
  if (!count) return toast("마스터를 읽지 못했어요");
  const now = DB.rates.length;
  const sure = await askOk(`마스터의 상품 ${count}개로 이 표를 채울까요?`, {
    desc: [
      replaceWarning() || `지금 있는 ${now}개는 지워집니다 — 휴지통에서 되살릴 수 있어요.`,
      "직접 적으신 단가나 비고가 있으면 사라지니, 먼저 「PDF로 내보내기」로 남겨 두세요.",
    ].join("\n"),
    ok: "채우기",
    danger: true,
  });
  if (!sure) return;
  const outcome = await replaceRates(ratesFromPrograms(), "마스터에서 채우기");
  const refused = "서버가 받지 않아 채우지 못했어요 — 잠시 뒤 다시 눌러 주세요";
  toast(saveText(outcome, `마스터의 상품 ${count}개로 채웠어요`, refused));
}

export const rateActions: Actions = {
  "add-rate": () => void addRate(),
  delete: (id) => void deleteRate(id),
  pdf: () => void ratePDF().catch(pdfFailed),
  fill: () => void fillFromPrograms(),
};

function writeRate(rate: Rate, field: string, text: string): void {
  if (field === "price") rate.price = feeNum(text);
  else if (field === "parent") rate.parent = text || null;
  else Reflect.set(rate, field, text);
}

const TEXTS = ["item", "spec", "note"] as const;

export function wireRates(view: HTMLElement, signal: AbortSignal): void {
  const table = $("#md-rates", view);
  if (!table) return;
  wireCells(table, signal);
  table.addEventListener("change", savingBegins, { signal });
  table.addEventListener(
    "input",
    ({ target }) => {
      const field = target as HTMLInputElement;
      if (field.dataset.field !== "price") return;
      const price = amountIn(field.value);
      const rate = find("rates", idOf(field));
      write(
        $("[data-won]", field.parentElement ?? table),
        rate && price !== undefined ? soldFor({ ...rate, price }) : "?",
      );
    },
    { signal },
  );
  wireTyping(
    table,
    {
      collection: "rates",
      write: writeRate,
      fault: (field, text) => (field === "price" ? amountFault(text) : undefined),
      leave(rate, field) {
        for (const text of TEXTS) if (text === field) rate[text] = rate[text].trim();
      },
      // The line changes its place, gets another choice, or tells its price in full, and other lines name it.
      redraws: (field) => ["bm", "kind", "parent", "price", "item", "note"].includes(field),
      saved() {
        savingEnds();
        hooks.publishMaterials?.({ prices: true });
      },
    },
    signal,
  );
}

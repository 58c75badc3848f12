import { type Contract, CT_CLAUSES } from "../../../../../../contracts";
import { html, type Markup, raw } from "../../../base/html";
import { firstOf } from "../../../base/korean";
import { CT_PICK } from "../../../domain/contracts/choices";
import { ctBody } from "../../../domain/contracts/contract";
import { ctKeyOf, ctShown } from "../../../domain/contracts/fields";
import { ctFilming } from "../../../domain/contracts/filming";
import { CT_HOLE, ctFill, ctHole, ctKeys, ctVals, ctValue } from "../../../domain/contracts/holes";
import { ctWordOf } from "../../../domain/contracts/performer";
import { spot } from "../../../ui/fields/paper";
import { cleanWording } from "../wording";
import { wordingOf } from "./edits";

/** The paper of a contract: its own wording, that of its template, or the usual one with places to write in. */

/** What is said of an empty place. */
const HINTS: Readonly<Record<string, string>> = {
  company: "상호",
  product: "광고 대상",
  program: "프로그램",
  usp: "폼에서 받은 내용",
  channels: "채널",
  len: "30초 내외",
  fmt: "숏폼 세로형",
  keepMonths: "6",
  shootDate: "캠페인 일정에서 자동",
  guide: "폼에서 받은 가이드라인",
  revisions: "2",
  termMonths: "6",
  amount: "0",
  address: "사업자등록증 주소",
  bizNum: "000-00-00000",
  ceo: "대표자",
};
export const WIDE_PLACES: readonly string[] = ["usp", "guide"];
const NAMES: Readonly<Record<string, string>> = {
  company: "상호",
  address: "주소",
  bizNum: "사업자등록번호",
  ceo: "대표",
  amount: "금액",
  shootDate: "촬영일자",
  usp: "소구 포인트 및 키워드",
  guide: "브랜드 가이드라인",
};

const nameOf = (key: string): string =>
  CT_PICK[key as keyof typeof CT_PICK]?.n ?? NAMES[key] ?? HINTS[key] ?? "";

/** Read by a machine, and nobody has held it against the licence yet. */
export const isContractUnsure = ({ bizFrom, status }: Contract): boolean =>
  bizFrom === "ocr" && status === "draft";

export interface ContractLook {
  /** Nobody writes on it: it is signed, or about to leave. */
  fixed?: boolean;
}

const PROGRAMME_TITLE = "프로그램 — 눌러서 고르세요 (금액도 같이 채워집니다)";

/** A word of the contract in its sentence. */
function place(contract: Contract, field: string, { fixed }: ContractLook, look = ""): Markup {
  const key = ctKeyOf(field);
  const text = ctShown(contract, key);
  if (fixed) return html`<span class="slot">${text}</span>`;
  const hint = HINTS[key] ?? "";
  if (key === "program")
    return html`<span class="doc-e slot" role="button" tabindex="0" data-a="programmes" id="ct-${field}" data-ph="${hint}" title="${PROGRAMME_TITLE}">${text}</span>`;
  const list = CT_PICK[key as keyof typeof CT_PICK];
  return spot({
    field,
    text,
    hint,
    name: nameOf(key),
    lines: WIDE_PLACES.includes(key),
    look: `doc-e slot${look}`,
    more:
      list && html`data-ck="${key}" aria-haspopup="dialog" title="${list.n} — 눌러서 고르거나 그냥 치세요"`,
  });
}

/** The company's own data come from the settings and cannot be changed here. */
const ours = (key: string, values: ReturnType<typeof ctVals>): string =>
  values[key] ? html`<span class="ct-us">${values[key]}</span>`.text : ctHole(key);

function clauses(contract: Contract, look: ContractLook): Markup {
  const values = ctVals(contract);
  const filming = look.fixed ? "" : ctFilming(contract);
  const hint = filming && html` <span class="ct-s no-print">진행표 계산 ${filming}</span>`.text;
  const counts = new Map<string, number>();
  const filled = CT_CLAUSES.replace(CT_HOLE, (_, key: string) => {
    if (!HINTS[key]) return ours(key, values);
    // A word may stand in several places, each of which has a name of its own.
    const count = counts.get(key) ?? 0;
    counts.set(key, count + 1);
    const word = place(contract, `${key}.${count}`, look).text;
    return key === "shootDate" ? word + hint : word;
  });
  // Our own wording, filled with markup that escapes.
  return raw(filled);
}

function signatures(contract: Contract, look: ContractLook): Markup {
  const values = ctVals(contract);
  const unsure = isContractUnsure(contract) ? " unsure" : "";
  const theirs = (key: string): Markup => place(contract, `${key}.party`, look, unsure);
  // Markup that escapes.
  const own = (key: string): Markup => raw(ours(key, values));
  return html`<p class="ct-date">${String(values.signDate).replaceAll("-", ". ")}</p>
    <div class="ct-sig"><div class="ct-party"><b>(갑)</b> ${theirs("company")}<br>주소: ${theirs("address")}<br>사업자등록번호: ${theirs("bizNum")}<br>대표: ${theirs("ceo")}\u3000(인)</div>
    <div class="ct-party ct-us"><b>(을)</b> ${own("bankHolder")}<br>주소 : ${own("usAddress")}<br>사업자등록번호 : ${own("usBizNum")}<br>대표 : ${own("usCeo")}\u3000(인)</div></div>`;
}

/** The last place of each value that a licence has: there the advertiser signs. */
const LICENCE_HOLE = /\{\{\s*(company|address|bizNum|ceo)\s*\}\}(?!.*\{\{\s*\1\s*\}\})/gs;

function wordingFor(contract: Contract): string {
  const { text } = cleanWording(ctBody(contract));
  return isContractUnsure(contract) ? text.replace(LICENCE_HOLE, '<span class="unsure">$&</span>') : text;
}

export function contractPaper(contract: Contract, look: ContractLook = {}): Markup {
  const content = hasPlaces(contract)
    ? html`${clauses(contract, look)}${signatures(contract, look)}`
    : // Cleaned just before; values enter as text.
      raw(ctFill(wordingFor(contract), ctVals(contract), ctWordOf(contract)));
  return html`<article id="ct-doc" class="doc">${content}</article>`;
}

/** Whether it has places to write in. Other wording is completed elsewhere. */
export const hasPlaces = (contract: Contract): boolean => !ctBody(contract);

/** What it does not say yet. */
export function emptyPlaces(contract: Contract): string[] {
  const values = ctVals(contract);
  return ctKeys(wordingOf(contract)).filter((key) => !ctValue(values, key));
}

/** For whoever lets it out. On paper, these places are just empty, or red. */
export function aboutEmptyPlaces(contract: Contract): string {
  const wordOf = ctWordOf(contract);
  const empty = emptyPlaces(contract).map((key) => (hasPlaces(contract) && nameOf(key)) || wordOf(key));
  return empty.length ? `빈 칸이 있어요: ${firstOf(empty, "칸")}` : "";
}

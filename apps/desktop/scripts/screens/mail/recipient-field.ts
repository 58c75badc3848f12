import type { Brand } from "../../../../../contracts";
import { addressesIn, NO_ADDRESS } from "../../base/addresses";
import { hasName } from "../../base/contact";
import { $, fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { byName, dotted, imeEnter, 조사 } from "../../base/korean";
import { render } from "../../core/render";
import { DB, find, S } from "../../core/store";
import { isContracted, isOnHold } from "../../domain/brands/brands";
import { hasReplied } from "../../domain/sending/recipients";
import { STAGES } from "../../domain/words";
import { tag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";
import { type Actions, idOf } from "../../ui/hand/actions";
import { closePop, popBeside } from "../../ui/layers/popup";
import { sayAt } from "../../ui/layers/say-at";
import { longList } from "../../ui/lists/long-list";
import { isCalled, namedFirst, searchTexts } from "../../ui/lists/search-key";
import { pasteModal } from "./recipient-dialogs";
import {
  addCrmRecipient,
  addDirectRecipients,
  clearRecipients,
  removeRecipient,
  unreadIn,
} from "./recipients";

interface Chip {
  id: string;
  title: string;
  label: string;
  more: string;
}

/** More than that would slow every draw: they stand in lines, and only those in sight are drawn. */
const FEW = 60;

/** Everybody chosen for the mail to many. A press takes them out. */
export function recipientChips(): Markup {
  const brands = (S.mailTo ?? []).flatMap((id) => find("crm", id) ?? []);
  const all: Chip[] = [
    ...brands.map(({ id, brand, email, contact }) => ({
      id,
      title: `${email} · 빼기`,
      label: brand,
      more: hasName(contact) ? contact : "",
    })),
    ...(S.mailDirect ?? []).map(({ id, email }) => ({
      id,
      title: "직접 입력 · 빼기",
      label: email,
      more: "직접 입력",
    })),
  ];
  const chip = ({ id, title, label, more }: Chip): Markup =>
    html`<button type="button" class="chip sm" data-id="${id}" data-a="drop" title="${title}"><span class="one">${label}${more && html` <span class="note">${more}</span>`}</span> ${icon("x", "s")}</button>`;
  if (all.length <= FEW) return html`<div class="chips vscroll m-to">${all.map(chip)}</div>`;
  return html`<ul class="vscroll m-to many" id="m-to">${longList("mail recipients", all, (one) => html`<li data-id="${one.id}">${chip(one)}</li>`)}</ul>`;
}

/** Takes names, addresses and whole lists. */
export const recipientEntry = (): Markup =>
  html`<div class="row keep below"><input class="field grow" id="m-add" value="${S.mailAdd}" placeholder="브랜드·담당자·이메일 검색 또는 직접 입력" aria-label="받는 곳 추가" autocomplete="off" spellcheck="false">
      <button type="button" class="btn" id="m-add-go" data-a="add-typed">추가</button></div>`;

export const pasteLink = (): Markup =>
  html`<button type="button" class="link" id="m-paste" data-a="paste" title="엑셀·메모에서 복사한 이메일 목록을 통째로 붙여넣어요">＋ 명단 붙여넣기</button>`;

/** Who gets the mail to many, and a field to add more. */
export const recipientCard = (
  count: number,
): Markup => html`<section class="part"><h2 class="part-t m-who">받는 곳 <span class="sec-n">${count}</span>
      <span class="right">${!count && html`<span class="note">고객관리에서 고르거나, 새 명단은 붙여넣으세요</span> `}${pasteLink()}</span>${
        count > 0 &&
        html` <button type="button" class="link" id="m-none" data-a="drop-all">모두 해제</button>`
      }</h2>
    ${recipientChips()}${recipientEntry()}</section>`;

const SHOWN = 6;

/** Between two recipients. The comma in "Bluefern Co., Ltd." parts none. */
const PART = /[,;](?!\s*(?:ltd|inc|llc)\b)/i;
const ended = (text: string): string => text.replace(/[\s,;]+$/, "");
/** What stands behind the last comma or semicolon, with its blanks, and what comes before it. */
function lastName(text: string): { before: string; name: string } {
  const typed = ended(text);
  const name = typed.split(PART).at(-1) ?? "";
  return { before: ended(typed.slice(0, typed.length - name.length)), name: name.trim() };
}

/** Why an advertiser is not offered. */
function whyNot(brand: Brand, chosen: ReadonlySet<string>): string {
  if (chosen.has(brand.id)) return "이미 받는 곳에 있어요";
  if (isOnHold(brand)) return "보류 중이에요 — 보내려면 이메일을 적어 주세요";
  return brand.email ? "" : "이메일이 없어요 — 광고주 카드 · 정보 수정";
}

/** Advertisers that fit the last name typed: the one who is called so, then strangers. */
function matches(text: string) {
  const { name } = lastName(text);
  if (!name) return [];
  const fits = searchTexts(name);
  const textOf = ({ brand, contact, email }: Brand): string => dotted(brand, contact, email);
  const chosen = new Set(S.mailTo);
  const found = DB.crm
    .filter((brand) => !whyNot(brand, chosen) && fits(textOf(brand)))
    .sort(
      (a, b) =>
        Number(isContracted(a)) - Number(isContracted(b)) ||
        Number(hasReplied(a)) - Number(hasReplied(b)) ||
        byName(a.brand, b.brand),
    );
  return namedFirst(name, found, textOf).slice(0, SHOWN);
}

/** The field in use is left as it is by draws. */
function putText(field: HTMLInputElement, text: string): void {
  field.value = text;
  S.mailAdd = text;
}

const LEAVE_MS = 150;

/** What the field offers. Its list goes with the field, however the screen is drawn. */
let offered: { field: HTMLElement; panel: HTMLElement } | undefined;

function updateSuggestions(field: HTMLInputElement) {
  const found = matches(field.value);
  const isOpen = offered?.field === field && offered.panel.isConnected;
  if (!found.length) {
    if (isOpen) closePop();
    return found;
  }
  const options = html`${found.map(
    ({ id, brand, contact, email, stage }) =>
      html`<button type="button" class="opt" data-id="${id}"><span class="grow"><b>${brand}</b>${hasName(contact) && ` · ${contact}`}<span class="it-s">${email}</span></span>${tag(STAGES[stage])}</button>`,
  )}`;
  if (isOpen) fill(offered?.panel ?? null, options);
  else
    popBeside(field, options, (panel, close) => {
      offered = { field, panel };
      panel.style.width = `${field.offsetWidth}px`;
      panel.addEventListener("click", ({ target }) => {
        const id = idOf(target as Element);
        if (!id) return;
        putText(field, lastName(field.value).before);
        close();
        addCrmRecipient(id);
      });
    });
  return found;
}

/** Whoever is called just what was typed and cannot be added: their neighbour would get the mail in their place. */
function missedIn(name: string, found: Brand | undefined): Brand | undefined {
  const isMeant = isCalled(name);
  return found && isMeant(found.brand) ? undefined : DB.crm.find(({ brand }) => isMeant(brand));
}

/**
 * Takes in every address. What is none may be half of one, or a company that is still to be looked for: it stays. Behind a
 * comma, that is no name for the address: a stranger would be greeted by it.
 */
function takeAddresses(field: HTMLInputElement, text: string): string {
  const parts = text.split(PART);
  const rest = parts.map((part) => unreadIn(part).join(" ")).filter(Boolean);
  putText(field, rest.join(", "));
  addDirectRecipients(parts.join("\n"));
  return field.value;
}

/** Takes in what was typed: addresses as they are, and for a name behind them the first advertiser found. */
function take(field: HTMLInputElement): void {
  const { value } = field;
  const { before, name } = lastName(value);
  const isName = !addressesIn(name).length;
  const [found] = isName ? updateSuggestions(field) : [];
  const missed = isName && missedIn(name, found);
  closePop();
  if (missed) {
    sayAt(field, `${조사(missed.brand, "은")} ${whyNot(missed, new Set(S.mailTo))}`);
    return;
  }
  if (!found) return void takeAddresses(field, value);
  putText(field, before);
  addCrmRecipient(found.id);
}

/**
 * Before the mail goes on: an address that was typed and not added counts all the same. False where anything else stands
 * in the field, half an address or a name that was only looked for: that is said there.
 */
export function takeTyped(view: HTMLElement): boolean {
  const field = $<HTMLInputElement>("#m-add", view);
  const text = S.mailAdd ?? "";
  if (!field || !text.trim()) return true;
  const rest = addressesIn(text).length ? takeAddresses(field, text) : text.trim();
  if (!rest) return true;
  S.mailSimpleStep = 1;
  render();
  field.focus();
  closePop();
  sayAt(field, `「${rest}」 — ${NO_ADDRESS}`);
  return false;
}

export const recipientActions = (view: HTMLElement): Actions => ({
  drop: removeRecipient,
  "drop-all": clearRecipients,
  paste: pasteModal,
  "add-typed"() {
    const field = $<HTMLInputElement>("#m-add", view);
    if (field) take(field);
  },
});

export function wireRecipientField(view: HTMLElement, signal: AbortSignal): void {
  const field = $<HTMLInputElement>("#m-add", view);
  if (!field) return;
  const type = (): void => {
    S.mailAdd = field.value;
    updateSuggestions(field);
  };
  field.addEventListener("input", type, { signal });
  field.addEventListener("focus", () => updateSuggestions(field), { signal });
  field.addEventListener(
    "blur",
    () =>
      setTimeout(() => {
        const now = document.activeElement;
        if (offered?.field === field && now !== field && !offered.panel.contains(now)) closePop();
      }, LEAVE_MS),
    { signal },
  );
  field.addEventListener(
    "keydown",
    (event) => {
      if (!imeEnter(event) || event.shiftKey) return;
      event.preventDefault();
      take(field);
    },
    { signal },
  );
}

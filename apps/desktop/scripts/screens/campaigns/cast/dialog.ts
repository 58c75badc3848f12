import type { Campaign, Influencer } from "../../../../../../contracts";
import { $, fill, write } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { dotted, imeEnter } from "../../../base/korean";
import { feeNum } from "../../../base/numbers";
import { isPM } from "../../../core/access";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { DB, find } from "../../../core/store";
import { performerFee } from "../../../domain/contracts/performer";
import { infFollowerText } from "../../../domain/influencers/followers";
import { knownByAccount } from "../../../domain/influencers/known";
import { feeMan } from "../../../domain/influencers/payouts";
import { redraw } from "../../../ui/drawing/redraw";
import { amountOf } from "../../../ui/fields/amounts";
import { showWords } from "../../../ui/fields/field-text";
import { fieldText, onSubmit } from "../../../ui/fields/form";
import { option } from "../../../ui/fields/options";
import { withButton } from "../../../ui/fields/with-button";
import { wireActions } from "../../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { tellOfFormer } from "./former";
import {
  candidates,
  FIRST_DIR,
  foundPerformers,
  type PerformerCandidate,
  type PerformerSort,
  type PerformerSortKey,
} from "./people";
import {
  cast,
  isAsSeen,
  keepFirstFee,
  registerPerformer,
  type Seen,
  seenIn,
  settleContracts,
  uncast,
} from "./save";
import { castTable, NEWCOMER, NEWCOMER_TEXT } from "./table";

function choice({ id, name, instagram, followers, price }: Influencer, chosen: string): Markup {
  const fee = isPM() ? feeNum(price) : 0;
  const label = dotted(name, instagram, followers, fee > 0 && `${feeMan(fee)}원`);
  return option(id, label, chosen);
}

const choices = (people: readonly Influencer[], chosen: string): Markup =>
  html`${option("", "— 고르세요 —")}${option(NEWCOMER, NEWCOMER_TEXT)}${people.map((one) => choice(one, chosen))}`;

const dialog = (
  { brand, round, cast: now }: Campaign,
  chosen: string,
  fee: string,
): Markup => html`<form novalidate>
  <h2 class="mdl-t">출연자 정하기</h2><p class="mdl-s">${brand} ${round}</p>
  <label class="lbl" for="cp-find">인플루언서</label>
  <div class="row keep"><span class="grow" id="cp-by-words"><input type="search" class="field" id="cp-find" placeholder="이름 · 계정 · 메가/마이크로 · 단가로 찾기" autocomplete="off" spellcheck="false" data-focus></span>
    <span class="grow" id="cp-by-list" hidden><select class="field pick" name="person" id="cp-list-of" aria-label="인플루언서">${choices(
      DB.influencers.filter(({ id }) => id === chosen),
      chosen,
    )}</select></span>
    <button type="button" class="btn" data-a="switch" id="cp-switch">목록에서</button></div>
  <div class="cp-people below" id="cp-people"></div><p class="hint" id="cp-chosen" role="status"></p>
  <div class="two" id="cp-new" hidden><label><span class="lbl">이름</span><input class="field" name="name" maxlength="100" placeholder="새 출연자 이름" autocomplete="off"></label>
    <label><span class="lbl">인스타 계정</span><input class="field" name="account" maxlength="100" placeholder="@계정 · 선택" autocomplete="off"></label></div>
  <div id="cp-paid"><label class="lbl" for="cp-fee">출연료</label><div class="row keep"><input class="field grow" name="fee" id="cp-fee" inputmode="numeric" placeholder="비우면 미정" autocomplete="off" value="${fee}"> 원</div><p class="hint" id="cp-fee-about"></p></div>
  <div class="mdl-f">${!!now && html`<button type="button" class="btn quiet danger left" data-a="remove">빼기</button>`}${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;

/** What known performers get is for PMs. What was agreed with a newcomer is written down by whoever enters them. */
const takesFee = (chosen: string): boolean => isPM() || chosen === NEWCOMER;

/** What the typed fee will mean. */
function feeText(chosen: string, typed: number): string {
  if (chosen === NEWCOMER) return "여기 적은 금액이 이 분의 단가로 저장됩니다";
  const person = find("influencers", chosen);
  if (!person) return "";
  const usual = feeNum(person.price);
  if (!usual) return "단가가 아직 없어요 — 여기 적으면 이 분의 단가로 저장됩니다";
  return typed && typed !== usual
    ? `단가 ${feeMan(usual)}원 · 이번 건만 ${feeMan(typed)}원으로 나갑니다 (단가는 그대로)`
    : `단가 ${feeMan(usual)}원 — 고치면 이번 건에만 반영됩니다`;
}

function chosenText(chosen: string): string {
  if (chosen === NEWCOMER) return "신규 — 아래에 이름을 적어 주세요";
  const person = find("influencers", chosen);
  if (!person) return "아직 안 골랐어요";
  return dotted(`고름: ${person.name}`, infFollowerText(person.followers));
}

/** The open dialog. `all` are those to choose from, and `pick` chooses one. */
interface Choosing {
  sheet: HTMLElement;
  list: HTMLSelectElement;
  all: PerformerCandidate[];
  pick(id: string): void;
}

/**
 * The person who was chosen, entered into the registry first if they are new. Nothing where something is
 * missing or refused; that has been said by then.
 */
async function chosenPerson({ sheet, list, all, pick }: Choosing, fee: number) {
  if (!list.value) return void toast("출연자를 고르거나 「신규」를 골라 주세요");
  if (list.value !== NEWCOMER) {
    // A colleague may have deleted them since: the round would hold on to nobody.
    await lookAgain({ influencers: [list.value] });
    const known = findOrTell("influencers", list.value);
    if (known) return (await keepFirstFee(known.id, fee)) ? known : undefined;
    const gone = all.findIndex(({ id }) => id === list.value);
    if (gone >= 0) all.splice(gone, 1);
    pick("");
    return undefined;
  }
  const name = fieldText(sheet, "name");
  if (!name) return void toast("이름을 적어 주세요");
  const account = fieldText(sheet, "account");
  const known = await knownByAccount(account);
  if (known) return void pick(known.id);
  const person = await registerPerformer(name, account, fee);
  if (!person) return undefined;
  // Should the round be refused, the next press goes on with them instead of making them again.
  list.append(new Option(person.name, person.id));
  all.push(...candidates([person]));
  if (sheet.isConnected) pick(person.id);
  return person;
}

async function save(
  roundId: string,
  seen: Seen,
  choosing: Choosing,
  fee: HTMLInputElement | null,
): Promise<void> {
  const typed = takesFee(choosing.list.value) ? amountOf(fee) : 0;
  if (typed === undefined || !(await isAsSeen(roundId, seen))) return;
  const person = await chosenPerson(choosing, typed);
  if (!person) return;
  const usual = feeNum(find("influencers", person.id)?.price);
  if ((await cast(roundId, person, typed)) === "refused") return;
  closeModal(choosing.sheet);
  const isOwn = typed > 0 && usual > 0 && typed !== usual;
  const own = isOwn && `이번 건은 ${feeMan(typed)}원 — 단가(${feeMan(usual)}원)는 그대로예요`;
  if (own) toast(own);
  const contracts = await settleContracts(roundId, seen);
  if (contracts) toast(dotted(own, contracts));
  void tellOfFormer(roundId, seen.cast);
}

/** Thousands of choices would hold up each letter of a search: they come once somebody wants to see them. */
function fillList(list: HTMLSelectElement): void {
  const chosen = list.value;
  fill(list, choices(DB.influencers, chosen));
  list.value = chosen;
}

/** Between finding somebody by words and choosing from the whole list. */
function switchWay(sheet: HTMLElement, button: HTMLElement): void {
  const byList = $("#cp-by-list", sheet);
  const isList = !!byList?.hidden;
  const list = $<HTMLSelectElement>("#cp-list-of", sheet);
  if (isList && list) fillList(list);
  byList?.toggleAttribute("hidden", !isList);
  for (const id of ["#cp-by-words", "#cp-people"]) $(id, sheet)?.toggleAttribute("hidden", isList);
  button.textContent = isList ? "검색으로" : "목록에서";
  $(isList ? "#cp-list-of" : "#cp-find", sheet)?.focus();
}

function wireRowKeys(table: HTMLElement | null): void {
  table?.addEventListener("keydown", (event) => {
    const row = event.target as HTMLElement;
    if (!row.matches("tr") || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    row.click();
  });
}

/** The fee follows whoever is chosen, until somebody types one. */
function wireFee(fee: HTMLInputElement | null, tell: () => void): (usual: string) => void {
  let isTouched = false;
  fee?.addEventListener("input", () => {
    isTouched = true;
    tell();
  });
  fee?.addEventListener("blur", () => {
    if (feeNum(fee.value)) showWords(fee, feeMan(feeNum(fee.value)));
    tell();
  });
  return (usual) => {
    if (fee && !isTouched) fee.value = usual;
  };
}

/** Decides who performs in a round, and for how much. */
export function campCastPick(roundId: string): void {
  const round = findOrTell("campaigns", roundId);
  if (!round) return;
  const seen = seenIn(round);
  const all = [...candidates(DB.influencers)];
  const now = find("influencers", round.cast);
  const feeOf = (id: string): string => {
    const person = find("influencers", id);
    return feeMan(person && performerFee(find("campaigns", roundId) ?? round, person));
  };
  const sheet = openModal(dialog(round, now?.id ?? "", feeOf(now?.id ?? "")));
  const list = $<HTMLSelectElement>("#cp-list-of", sheet);
  const search = $<HTMLInputElement>("#cp-find", sheet);
  const fee = $<HTMLInputElement>("#cp-fee", sheet);
  if (!list || !search) return;

  let sort: PerformerSort = { key: "name", dir: 1 };
  const people = () => foundPerformers(all, search.value, sort);
  const draw = (): void =>
    redraw($("#cp-people", sheet), castTable(people(), { query: search.value, sort, chosen: list.value }));
  const tell = (): void => {
    write($("#cp-chosen", sheet), chosenText(list.value));
    write($("#cp-fee-about", sheet), feeText(list.value, feeNum(fee?.value)));
  };
  const offerFee = wireFee(fee, tell);
  const paid = $("#cp-paid", sheet);
  const field = [...(paid?.children ?? [])];
  const offerField = (): void => {
    const isOffered = takesFee(list.value);
    if (isOffered !== fee?.isConnected) paid?.replaceChildren(...(isOffered ? field : []));
  };
  const follow = (): void => {
    const isNew = list.value === NEWCOMER;
    $("#cp-new", sheet)?.toggleAttribute("hidden", !isNew);
    offerField();
    offerFee(isNew ? "" : feeOf(list.value));
    if (isNew) $<HTMLInputElement>("[name=name]", sheet)?.focus();
    tell();
    draw();
  };
  const pick = (id: string): void => {
    const person = find("influencers", id);
    if (person && ![...list.options].some(({ value }) => value === id)) list.add(new Option(person.name, id));
    list.value = id;
    follow();
  };

  wireActions(sheet, {
    pick,
    sort(_, { dataset }) {
      const key = dataset.k as PerformerSortKey;
      sort = { key, dir: sort.key === key ? (sort.dir > 0 ? -1 : 1) : FIRST_DIR[key] };
      draw();
    },
    switch: (_, button) => switchWay(sheet, button),
    remove: (_, button) =>
      void withButton(button as HTMLButtonElement, async () => {
        if (!(await isAsSeen(roundId, seen))) return;
        if ((await uncast(roundId)) === "refused") return;
        closeModal(sheet);
        toast(await settleContracts(roundId, seen));
        void tellOfFormer(roundId, seen.cast);
      }),
  });
  search.addEventListener("input", draw);
  search.addEventListener("keydown", (event) => {
    if (!imeEnter(event)) return;
    // Enter chooses the first person found, and must not save yet.
    event.preventDefault();
    const [first] = people();
    if (first) pick(first.person.id);
  });
  wireRowKeys($("#cp-people", sheet));
  list.addEventListener("change", follow);
  onSubmit(sheet, () => save(roundId, seen, { sheet, list, all, pick }, fee));
  offerField();
  tell();
  draw();
}

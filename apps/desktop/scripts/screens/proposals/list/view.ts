import { PROGRAM_KEYS } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { countBy, manwon } from "../../../base/numbers";
import { hooks } from "../../../core/hooks";
import { onceProposalsRead } from "../../../core/records/once-read";
import { isOpen } from "../../../core/render";
import { DB, type RecordOf, S } from "../../../core/store";
import { changedOn } from "../../../domain/papers";
import { ppSum } from "../../../domain/proposals/pricing";
import { brandTile } from "../../../pieces/brands";
import { tag } from "../../../pieces/tags";
import { type IconName, icon } from "../../../ui/drawing/icons";
import { screenHead } from "../../../ui/drawing/screen-head";
import { emptyCard } from "../../../ui/lists/empty";
import { factLine } from "../../../ui/lists/fact-line";
import { filterSwitch } from "../../../ui/lists/filter-bar";
import { longList } from "../../../ui/lists/long-list";
import { pickBox } from "../../../ui/lists/row-picks";
import { type DocTab, docSel } from "../state";
import { docTabOf, isOwnPaper, kindsShown, listedPapers, type Paper, shownKind } from "./kinds";

const LIST = "papers";

const heading = (): Markup =>
  screenHead(
    "서류",
    "제안서·대본·계약서를 여기서 만듭니다 — 문서 위에서 바로 고치고 광고주 카드와 연결됩니다",
    html`<button type="button" class="btn quiet" data-xp="proposals">CSV</button>
  ${hooks.ratesModal && html`<button type="button" class="btn quiet out" id="pp-rates2" data-a="rates">단가표</button>`}`,
  );

function makers(): Markup {
  const tile = (id: string, act: string, drawing: IconName, name: string, about: string): Markup =>
    html`<button type="button" class="card pad tap doc-new" id="${id}" data-a="${act}"><span class="it-i">${icon(drawing)}</span>
      <span class="grow"><span class="it-t">${name}</span><span class="it-s">${about}</span></span></button>`;
  return html`<div class="sec"><h2 class="sec-t">새로 만들기</h2></div>
    <div class="stats">${tile("dm-prop", "new-proposal", "file-text", "제안서", "프로그램을 고르면 구성·금액이 채워집니다")}${
      hooks.scAddModal &&
      tile("dm-script", "new-script", "clapperboard", "대본", "포맷을 고르면 씬이 깔립니다")
    }${
      isOpen("contract") &&
      tile("dm-ct", "new-contract", "signature", "계약서", "사업자정보·제안서 금액이 채워집니다 · PM 전용")
    }</div>`;
}

function figures(): Markup {
  const sum = (proposals: readonly RecordOf<"proposals">[]): string =>
    manwon(proposals.reduce((total, proposal) => total + ppSum(proposal).tot, 0));
  const inStatus = (...wanted: string[]) => DB.proposals.filter(({ status }) => wanted.includes(status));
  const won = inStatus("won");
  const figure = (name: string, value: number, unit: string, about: string): Markup =>
    html`<div class="card stat"><div class="stat-k">${name}</div><div class="stat-v">${value}<span class="unit">${unit}</span></div><div class="note">${about}</div></div>`;
  return html`<div class="stats doc-figures">
    ${figure("진행 중 제안", inStatus("draft", "sent", "review").length, "건", `검토 대기 ${sum(inStatus("sent", "review"))}만원`)}
    ${figure("수주", won.length, "건", `누적 ${sum(won)}만원`)}
    ${figure("콘텐츠 포맷", PROGRAM_KEYS.length, "종", "프리셋으로 즉시 구성")}</div>`;
}

const chip = (act: string, key: string, label: string, count: number, isOn: boolean): Markup =>
  html`<button type="button" class="chip ${isOn && "on"}" id="${act}-${key}" data-a="${act}" data-k="${key}" aria-pressed="${String(isOn)}">${label} ${count}</button>`;

function row(kind: DocTab): (paper: Paper) => Markup {
  const { hue, key, sts, looks } = docTabOf(kind);
  const [lookOf, states, chosen] = [looks(), new Map(sts), docSel()];
  const opens = kind === "prop" || isOpen(kind === "script" ? "script" : "contract");
  return (paper) => {
    const { id } = paper;
    const { brand, name, about, value } = lookOf(paper as never);
    const title = opens
      ? html`<button type="button" class="it-t one" data-a="open">${name}</button>`
      : html`<span class="it-t one">${name}</span>`;
    return html`<li class="trow ${opens && "tap"} ${chosen.has(id) && "on"}" data-id="${id}"${opens && html` data-a="open"`}>
      ${pickBox(LIST, chosen.has(id), name)}${brandTile({ brand, hue })}
      <span class="grow">${title}${factLine(about, dayOf(changedOn(paper)))}</span>
      <span class="doc-won num">${value}</span><span class="doc-state">${tag(states.get(key(paper as never)) ?? ["", ""])}</span></li>`;
  };
}

const selected = (count: number): Markup =>
  count
    ? html`<div class="sortbar tip a picked"><b class="grow">${count}건 골랐어요</b>
    <button type="button" class="btn sm quiet" id="doc-none" data-a="choose-none">고르기 해제</button>
    <button type="button" class="btn sm quiet danger" id="doc-delete" data-a="delete-chosen">선택 삭제</button></div>`
    : nothing;

function list(): Markup {
  const shown = shownKind();
  const { n, key, sts } = docTabOf(shown);
  const stateOf = (paper: Paper): string => key(paper as never);
  const rows = listedPapers(shown).filter((paper) => !S.propMine || isOwnPaper(paper));
  const count = countBy(rows, stateOf);
  const state = S.docSt ?? "all";
  const papers = rows.filter((paper) => state === "all" || stateOf(paper) === state);
  const tabs = kindsShown().map((kind) =>
    chip("kind", kind, docTabOf(kind).n, DB[docTabOf(kind).collection].length, kind === shown),
  );
  const states = [
    chip("state", "all", "전체", rows.length, state === "all"),
    ...sts.map(([name, [label]]) => chip("state", name, label, count(name), state === name)),
  ];
  return html`<div class="sortbar"><div class="chips" role="group" aria-label="서류 종류">${tabs}</div></div>
    <div class="sortbar"><div class="chips grow" role="group" aria-label="상태">${states}</div>${filterSwitch("doc-mine", "내 것만", S.propMine)}</div>
    ${selected(papers.filter(({ id }) => docSel().has(id)).length)}
    ${
      papers.length
        ? html`<ul class="card list">${longList(LIST, papers, row(shown))}</ul>`
        : emptyCard(`해당하는 ${조사(n, "가")} 없습니다`, { about: "위 「새로 만들기」에서 시작해 보세요" })
    }`;
}

/** All papers that are made for advertisers: how far each has come, and where a new one begins. */
export const listView = (): Markup =>
  html`${heading()}${makers()}${onceProposalsRead(() => html`${figures()}${list()}`)}`;

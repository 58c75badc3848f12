import { html, type Markup, nothing } from "../../base/html";
import { nf } from "../../base/numbers";
import { DB, S } from "../../core/store";
import { getDeck } from "../../domain/materials/deck";
import { deckEntries } from "../../domain/materials/deck-entries";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";
import { searchField } from "../../ui/lists/filter-bar";
import { channelsBody, figuresBody, foundChannels } from "./deck-panels";
import { aboutUsual, foundLines, rateTable } from "./rate-table";
import { savingLine } from "./saving";
import { TABS, type Tab } from "./state";
import { templatesBody } from "./templates";

interface TabCard {
  mark: string;
  title: string;
  about: string;
  count: number;
}

const tabCards = (): Record<Tab, TabCard> => ({
  rates: {
    mark: "₩",
    title: "광고 서비스 단가",
    about: `${new Set(DB.rates.map(({ group }) => group)).size}개 그룹의 상품 기준가`,
    count: DB.rates.length,
  },
  stats: {
    mark: "%",
    title: "소개서 핵심 수치",
    about: "회사소개서 주요 지표",
    count: deckEntries("stats").length,
  },
  channels: {
    mark: "#",
    title: "바이럴 채널 단가",
    about: "채널별 규모와 포스팅 기준가",
    count: deckEntries("channels").length,
  },
  templates: {
    mark: "✉",
    title: "메일 템플릿",
    about: "메일 보내기 화면에 뜨는 글",
    count: DB.templates.length,
  },
});

const tabs = (open: Tab): Markup =>
  html`<div class="stats" role="group" aria-label="마스터 데이터 종류">${Object.entries(tabCards()).map(
    ([tab, { mark, title, about, count }]) =>
      html`<button type="button" class="card tap md-tab" id="md-tab-${tab}" data-a="tab" data-k="${tab}"${tab === open && html` aria-current="true"`}><span class="it-i">${mark}</span><span class="grow"><span class="it-t">${title}</span><span class="it-s">${about}</span></span><span class="sec-n">${nf(count)}</span></button>`,
  )}</div>`;

interface Panel {
  title: string;
  about: string;
  actions: Markup;
  /** What to search in, and how many of all are found. */
  search?: { label: string; hint: string; found: number; all: number };
  body: Markup;
}

/** The button in the heading and, while there is nothing yet, the main one in the note about that. */
function addButtons(act: string, label: string, count: number, off = false): [Markup, Markup | false] {
  const button = (look: string): Markup =>
    html`<button type="button" class="btn ${look}" data-a="${act}"${off && html` disabled`}>${icon("plus", "s")}${label}</button>`;
  return count || off ? [button("pri"), false] : [button(""), button("pri")];
}

function ratesPanel(): Panel {
  const lines = foundLines();
  const found = new Set(lines.flatMap((line) => ("rate" in line ? [line.rate.id] : []))).size;
  const [add, first] = addButtons("add-rate", "상품 추가", DB.rates.length);
  const none = first ? "등록된 상품이 없습니다. ‘상품 추가’로 시작하세요." : "검색 결과가 없습니다.";
  return {
    title: "광고 서비스 단가",
    about: "상품명·구성·기준가를 한 줄에서 바로 수정합니다. 변경 내용은 제안 자료에 자동 반영됩니다.",
    actions: html`<button type="button" class="btn quiet" id="mr-pdf" data-a="pdf">PDF로 내보내기</button>
      <button type="button" class="btn quiet" id="mr-fill" data-a="fill" title="확정된 상품 목록으로 이 표를 채웁니다">마스터에서 채우기</button>${add}`,
    search: { label: "상품 검색", hint: "그룹·상품·구성 검색", found, all: DB.rates.length },
    body: html`${lines.length ? html`<div class="card list">${rateTable(lines)}</div>` : emptyCard(none, { button: first })}
      <p class="note below">ⓘ 단가는 <b>원 단위 숫자</b>로 입력하세요. 콜드 분류 수신자에게는 금액이 자동으로 숨겨집니다.</p>${aboutUsual()}`,
  };
}

function channelsPanel(): Panel {
  const found = foundChannels();
  const all = deckEntries("channels").length;
  const [add, first] = addButtons("add-entry", "채널 추가", all, !getDeck());
  return {
    title: "바이럴 채널 단가",
    about: "채널별 도달 규모와 포스팅 기준가를 관리합니다. 소개서 채널 표에 자동 반영됩니다.",
    actions: add,
    ...(getDeck() && {
      search: { label: "채널 검색", hint: "채널명·팔로워·단가 검색", found: found.length, all },
    }),
    body: channelsBody(found, first),
  };
}

function figuresPanel(): Panel {
  const [add, first] = addButtons("add-entry", "수치 추가", deckEntries("stats").length, !getDeck());
  return {
    title: "회사소개서 핵심 수치",
    about: "외부 소개서에서 가장 먼저 보이는 숫자입니다. 값·단위·설명을 카드에서 바로 편집하세요.",
    actions: add,
    body: figuresBody(first),
  };
}

function templatesPanel(): Panel {
  const [add, first] = addButtons("add-template", "템플릿 추가", DB.templates.length);
  return {
    title: "메일 템플릿",
    about: "메일 보내기 화면에 뜨는 글 목록입니다. 제목·본문을 고치면 다음 발송부터 바로 적용됩니다.",
    actions: add,
    body: templatesBody(first),
  };
}

const PANELS: Readonly<Record<Tab, () => Panel>> = {
  rates: ratesPanel,
  stats: figuresPanel,
  channels: channelsPanel,
  templates: templatesPanel,
};

const searchBar = ({ label, hint, found, all }: NonNullable<Panel["search"]>): Markup =>
  html`<div class="sortbar">${searchField("md-search", S.masterQ, hint, label)}<span class="note" role="status">${S.masterQ ? `${nf(found)}개 검색됨` : `전체 ${nf(all)}개`}</span></div>`;

export function masterView(): Markup {
  const tab = TABS.find((one) => one === S.masterTab) ?? "rates";
  S.masterTab = tab;
  const { title, about, actions, search, body } = PANELS[tab]();
  return html`${screenHead(
    "마스터 데이터",
    "제안서와 회사소개서에 쓰이는 기준 정보입니다. 필요한 항목을 선택하고 값만 바꾸면 연결된 자료에 자동 반영됩니다.",
    savingLine(),
    { over: html`<div class="cap">System · Source of truth</div>` },
  )}
    ${tabs(tab)}
    <div class="md-hero"><div class="sec"><div class="grow"><h2 class="sec-t">${title}</h2><div class="note">${about}</div></div><div class="sec-r">${actions}</div></div>${search ? searchBar(search) : nothing}</div>
    ${body}`;
}

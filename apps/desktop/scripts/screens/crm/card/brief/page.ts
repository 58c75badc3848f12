import { type Activity, type Brand, CAMP_STATUS, type Mail } from "../../../../../../../contracts";
import { written } from "../../../../base/contact";
import { dayOf, dDiff, today } from "../../../../base/dates";
import { html, type Markup } from "../../../../base/html";
import { dotted } from "../../../../base/korean";
import { countBy, money, nf } from "../../../../base/numbers";
import { canMoney } from "../../../../core/access";
import { personName, senderName, staffOf } from "../../../../core/people";
import { DB, S } from "../../../../core/store";
import { actsOf } from "../../../../domain/acts";
import { docsOf, gradeOf } from "../../../../domain/brands/brands";
import { campOf } from "../../../../domain/campaigns/round";
import { LICENCE } from "../../../../domain/inquiries";
import { changedOn } from "../../../../domain/papers";
import { ppSum } from "../../../../domain/proposals/pricing";
import { ppOf } from "../../../../domain/proposals/proposal";
import { scOf } from "../../../../domain/scripts/script";
import { neverLeft } from "../../../../domain/sending/never-left";
import { mailIsFor } from "../../../../domain/sending/recipients";
import { CRM_TAGS, PROP_STATUS, STAGES, STATUS, TIERS } from "../../../../domain/words";
import { standalone } from "../../../../pieces/documents/print";
import { hasBusiness, isBusinessUnsure } from "../business";
import { actsBeside, momentsInOrder } from "../timeline";

type Text = string | false | null | undefined;
const none = (text: string): Markup => html`<p class="doc-n">${text}</p>`;
const section = (title: string, content: Markup, count?: number): Markup =>
  html`<h2 class="doc-s">${title}${!!count && html` <span class="doc-n">${count}건</span>`}</h2>\n${content}\n`;
const list = (items: readonly (Markup | string)[], empty: string): Markup =>
  items.length ? html`<ul class="doc-l">${items.map((item) => html`<li>${item}</li>`)}</ul>` : none(empty);

type Row = readonly [name: string, value: Markup | Text];
const table = (rows: readonly Row[]): Markup =>
  html`<table class="doc-tbl"><tbody>${rows.map(
    ([name, value]) =>
      html`<tr><th class="doc-td doc-k">${name}</th><td class="doc-td">${value || html`<span class="doc-n">기록 없음</span>`}</td></tr>`,
  )}</tbody></table>`;

const ACT_NAMES: Readonly<Record<Activity["type"], string>> = {
  call: "통화",
  sms: "문자",
  mail: "메일",
  meet: "미팅",
  memo: "메모",
  upload: "자료 등록",
  assign: "배정",
  deal: "단계 변경",
};

/** How often each kind of contact took place, the latest kind first. */
function contactSummary(acts: readonly Activity[]): Markup | string {
  if (!acts.length) return "";
  const count = countBy(acts, ({ type }) => type);
  const kinds = [...new Set(acts.map(({ type }) => type))];
  const summary = kinds.map((type) => `${ACT_NAMES[type] ?? (type || "기타")} ${count(type)}회`);
  return html`${dotted(...summary)} <span class="doc-n">(총 ${acts.length}건)</span>`;
}

interface Known {
  brand: Brand;
  /** Newest first, like the mails. */
  acts: readonly Activity[];
  mails: readonly Mail[];
  amounts: boolean;
}

function overview({ brand, acts, mails, amounts }: Known): Markup {
  const { stage, kind, contact, email, phone, owner, budget, site, instagram } = brand;
  const [latest] = momentsInOrder([...acts.slice(0, 1), ...mails.slice(0, 1)]);
  const day = latest && dayOf(latest.at);
  const days = day ? dDiff(day, today()) : 0;
  const secret: Row[] = [
    ["중요도", TIERS[gradeOf(brand)].n],
    ["집행 규모", budget > 0 && `${money(budget)}원`],
  ];
  return table([
    ["진행 단계", dotted(STAGES[stage][0], kind === "client" ? "기존 거래처" : "신규 발굴")],
    ["담당자", dotted(written(contact), email, phone)],
    ["우리 담당", personName(owner)],
    ...(amounts ? secret : []),
    ["채널", dotted(site, instagram)],
    ["최근 접촉", day && dotted(day, days > 0 ? `${days}일 전` : "오늘")],
    ["접촉 기록", contactSummary(acts)],
  ]);
}

function business(brand: Brand): Markup {
  if (!hasBusiness(brand)) return none("아직 사업자등록증을 받지 않았습니다.");
  return html`${table(LICENCE.map(({ to, label }) => [label, brand[to]]))}${isBusinessUnsure(brand) && none("AI 가 사업자등록증에서 읽은 값입니다 — 계약 전 원본과 대조하세요")}`;
}

function background({ memo, tags }: Brand): Markup {
  const groups = Object.entries(CRM_TAGS).flatMap(([group, { n }]) => {
    const chosen = tags?.[group as keyof typeof CRM_TAGS] ?? [];
    return chosen.length ? html`<li><b>${n}</b> · ${chosen.join(", ")}</li>` : [];
  });
  const text = memo.trim()
    ? html`<p class="doc-p">${memo}</p>`
    : none(
        "적어둔 메모가 없습니다. 다음 사람이 알아야 할 것(선호·주의점·의사결정 구조)을 고객관리 메모에 남겨주세요.",
      );
  return html`${text}${groups.length > 0 && html`<ul class="doc-l">${groups}</ul>`}`;
}

function proposals({ brand, amounts }: Known): Markup {
  const all = ppOf(brand.id).sort((a, b) => (changedOn(a) < changedOn(b) ? 1 : -1));
  const items = all.map((proposal) => {
    const { tot } = ppSum(proposal);
    const { status, blocks } = proposal;
    return dotted(
      dayOf(changedOn(proposal)),
      PROP_STATUS[status]?.[0] ?? status,
      `콘텐츠 ${blocks.length}편`,
      amounts && tot > 0 && `${nf(tot)}원`,
    );
  });
  const won = all.filter(({ status }) => status === "won").length;
  return section(
    "제안 이력",
    html`${list(items, "보낸 제안서가 없습니다.")}${won > 0 && html`<p><b>성사 ${won}건</b></p>`}`,
    all.length,
  );
}

function campaigns({ id }: Brand): Markup {
  const items = campOf(id).map(({ round, channel, product, status, upload }) =>
    dotted(
      `${round} ${channel}`.trim(),
      product,
      CAMP_STATUS[status]?.[0] ?? status,
      upload && `업로드 ${upload}`,
    ),
  );
  return section("집행한 캠페인", list(items, "집행한 캠페인이 없습니다."), items.length);
}

function production({ id }: Brand): Markup {
  const projects = DB.projects
    .filter(({ crm }) => crm === id)
    .map(({ title, status, due }) =>
      dotted("제작", title, STATUS[status]?.[0] ?? status, due && `마감 ${due}`),
    );
  const scripts = scOf(id).map(({ product, brand, at }) =>
    dotted("대본", product || brand || "제목 없음", at && dayOf(at)),
  );
  return section("제작 · 대본", list([...projects, ...scripts], "연결된 제작 건·대본이 없습니다."));
}

const MAILS_SHOWN = 8;

function correspondence(mails: readonly Mail[]): Markup {
  const items: (Markup | string)[] = mails
    .slice(0, MAILS_SHOWN)
    .map(({ at, subject }) => dotted(dayOf(at), subject || "제목 없음"));
  const more = mails.length - MAILS_SHOWN;
  if (more > 0) items.push(html`<span class="doc-n">외 ${more}건</span>`);
  return section("주고받은 메일", list(items, "보낸 메일 기록이 없습니다."), mails.length);
}

const EVENTS_SHOWN = 12;
const MOST_WORDS = 180;

function recent({ acts, mails }: Known): Markup {
  const events = momentsInOrder(
    [
      ...actsBeside(mails, acts).map(({ at, title, desc, by }) => ({ at, title, desc, who: personName(by) })),
      ...mails.map(({ at, subject, by }) => ({ at, title: "메일 발송", desc: subject, who: senderName(by) })),
    ].filter(({ at }) => !!at),
  );
  if (!events.length) return none("아직 활동 기록이 없습니다.");
  return html`<ul class="doc-tl">${events
    .slice(0, EVENTS_SHOWN)
    .map(
      ({ at, title, desc, who }) =>
        html`<li class="doc-tl-i"><b>${title}</b>${!!desc && html`<div>${desc.slice(0, MOST_WORDS)}</div>`}<div class="doc-n">${dotted(who, dayOf(at))}</div></li>`,
    )}</ul>`;
}

/** A lead may see amounts, and reads why they are missing from what others read too. */
const withoutAmounts = (): string =>
  canMoney()
    ? " 금액·등급은 동료도 보는 문서라 담지 않았습니다."
    : " 금액·등급은 볼 권한이 없어 빠져 있습니다.";

/** One page about an advertiser, for whoever takes them over. It holds what was written down, and invents nothing. */
export function briefHTML(brand: Brand, amounts: boolean): string {
  const unsent = neverLeft();
  const mails = momentsInOrder(DB.mails.filter((mail) => !unsent.has(mail.id) && mailIsFor(mail, brand)));
  const known: Known = { brand, acts: actsOf(brand.id), mails, amounts };
  // Not even by name: a PM makes the edition that everybody reads as well.
  const papers = docsOf(brand.id)
    .filter(({ pmOnly }) => amounts || !pmOnly)
    .map(({ name, at }) => dotted(name, at));
  const body = html`<article class="doc">
<h1 class="doc-t">${brand.brand} <span class="doc-tag">BETA</span></h1>
<p class="doc-n">내부 공유용 회사 브리프 · ${today()} 기준</p>
<p class="doc-note">KOVARIN OS 의 고객관리 기록을 모아 자동으로 만든 문서입니다. <b>적힌 것만 담고, 없는 내용은 지어내지 않습니다</b> — 빈 칸은 아직 기록이 없다는 뜻이에요. 내용을 채우려면 OS 의 고객관리에서 해당 회사를 열어 기록을 남기면 다음 브리프에 반영됩니다.${!amounts && withoutAmounts()}</p>
${section("한눈에", overview(known))}${section("사업자 정보", business(brand))}${section("메모 · 배경", background(brand))}${proposals(known)}${campaigns(brand)}${production(brand)}${correspondence(mails)}${section("보관 서류", list(papers, "올려둔 서류가 없습니다."), papers.length)}${section("최근 흐름", recent(known))}
<footer class="doc-note">KOVARIN OS · ${staffOf(S.me).name} 생성 · ${today()} · 이 문서는 만든 시점의 기록입니다. 최신 내용은 OS 의 고객관리에서 확인하세요.</footer>
</article>`;
  return standalone(`${brand.brand} 회사 브리프`, body);
}

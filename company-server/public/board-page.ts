import { html } from "hono/html";
import { type EnumOf, kstDay, type Shipment } from "../../contracts";
import type { BoardRow } from "./boards";

const STATUS_WORDS: Record<EnumOf<"campaignStatus">, string> = {
  ready: "준비 중",
  product: "제품 수령",
  plan: "기획안 검토",
  shoot: "촬영",
  edit: "편집",
  review: "검수",
  live: "업로드 완료",
  hold: "보류",
};

const later = (day: string | null | undefined, days: number): string =>
  day ? kstDay(Date.parse(`${day}T12:00:00+09:00`) + days * 86_400_000) : "";

/** The six steps of a round. Days that nobody has fixed follow from the plan and the upload. */
function stepsOf(row: BoardRow): [string, string | null | undefined][] {
  const planOk = later(row.planSent, 2);
  const isFixed = row.shootFrom || row.shootTo;
  const [from, to] = isFixed ? [row.shootFrom, row.shootTo] : [planOk, planOk ? "" : later(row.upload, -14)];
  const cutSent = row.cutSentFix || later(row.upload, -7);
  return [
    ["기획안 전달", row.planSent],
    ["기획안 컨펌", planOk],
    ["촬영", from || to ? `${from ?? ""} ~ ${to ?? ""}`.trim() : ""],
    ["수정본 전달", cutSent],
    ["최종 검수", row.cutOkFix || later(cutSent, 2)],
    ["영상 업로드", row.upload],
  ];
}

/** Label and value; what has no value is left out. */
const facts = (entries: readonly (readonly [string, string | null | undefined])[]) =>
  html`<dl>${entries.flatMap(([label, value]) => (value ? [html`<dt>${label}</dt><dd>${value}</dd>`] : []))}</dl>`;

const link = (address: string | undefined, words: string) =>
  address ? html`<a class="btn" href="${address}" target="_blank" rel="noopener">${words}</a>` : "";

const parcelForm = (campaignId: string, ship: Shipment | null) =>
  html`<form method="post" class="row">
    <input type="hidden" name="campaignId" value="${campaignId}">
    <input name="co" value="${ship?.co ?? ""}" placeholder="택배사" aria-label="택배사">
    <input name="no" value="${ship?.no ?? ""}" placeholder="송장 번호" aria-label="송장 번호" inputmode="numeric">
    <input name="at" value="${ship?.at ?? ""}" type="date" aria-label="보낸 날">
    <button class="btn">저장</button>
  </form>`;

/** What an advertiser sees of its campaign. */
export const boardPage = (brand: string, rows: readonly (BoardRow & { ship: Shipment | null })[]) =>
  html`<h1>${brand} 진행표</h1>
    <p class="lead">제품을 보내셨다면 회차마다 송장을 적어 주세요.</p>
    ${rows.map(
      (row) => html`<article>
        <b>${row.round} · ${row.product || "제품 미기재"}</b> <span class="level">${STATUS_WORDS[row.status]}</span>
        ${facts([
          ["채널", row.channel],
          ...stepsOf(row),
          ["제품 도착", row.gotProduct ? row.gotAt || "받았습니다" : ""],
          ["출연자", [row.cast, row.castSns].filter(Boolean).join(" · ")],
          ["메모", row.note],
        ])}
        ${row.castAddr ? html`<details><summary>제품 보내실 곳 보기</summary><p>${row.castAddr}</p></details>` : ""}
        <div class="row">${link(row.propUrl, "제안서 보기")} ${link(row.scriptUrl, "대본 보기")}</div>
        ${parcelForm(row.campaignId, row.ship)}
      </article>`,
    )}`;

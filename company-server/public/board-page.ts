import { html } from "hono/html";
import {
  CAMP_STATUS,
  CAMP_STEP_KEYS,
  CAMP_STEPS,
  campDates,
  roundTitle,
  type Shipment,
} from "../../contracts";
import type { BoardRow } from "./boards";
import type { Fields } from "./forms";
import type { Part } from "./pages";

/** The steps of a round with their days, as staff see them. */
function stepsOf(row: BoardRow): [string, string][] {
  const days = campDates(row);
  return CAMP_STEP_KEYS.map((step) => [CAMP_STEPS[step].label, days[step]]);
}

/** Label and value; what has no value is left out. */
const facts = (entries: readonly (readonly [string, string | null | undefined])[]) =>
  html`<dl>${entries.flatMap(([label, value]) => (value ? [html`<dt>${label}</dt><dd>${value}</dd>`] : []))}</dl>`;

const link = (address: string | undefined, words: string) =>
  address ? html`<a class="btn" href="${address}" target="_blank" rel="noopener">${words}</a>` : "";

/** What the advertiser enters of a round stands under its id. `was` is what the page has shown of it. */
export const PARCEL_KEYS = ["co", "no", "at"] as const;
export const parcelField = (key: (typeof PARCEL_KEYS)[number] | "was", campaignId: string): string =>
  `${key}.${campaignId}`;
export const parcelText = (parts: readonly (string | null | undefined)[]): string =>
  parts.map((part) => part ?? "").join("|");

const parcel = ({ field, hidden }: Fields, { campaignId, ship }: ShownRow, isSaved: boolean): Part => {
  const { co, no, at } = ship ?? { co: "", no: "", at: "" };
  const entry = (
    label: string,
    key: (typeof PARCEL_KEYS)[number],
    value: string,
    type: "text" | "date" = "text",
  ) => field(label, parcelField(key, campaignId), { value, type, required: false });
  return html`${hidden(parcelField("was", campaignId), parcelText([co, no, at]))}
    <div class="parcel">${entry("택배사", "co", co)} ${entry("송장 번호", "no", no)} ${entry("보낸 날", "at", at, "date")}</div>
    <div class="row"><button class="btn" name="round" value="${campaignId}">저장</button>${isSaved ? html`<span class="done" role="status">저장했습니다</span>` : ""}</div>`;
};

/** Where a performer lives is nobody's business any more once the product is there. */
const address = ({ castAddr, gotProduct, isOver }: ShownRow) =>
  castAddr && !gotProduct && !isOver
    ? html`<details><summary>제품 보내실 곳 보기</summary><p>${castAddr}</p></details>`
    : "";

/** `isOver`: staff have deleted the round since, and nobody would see what is entered for it. */
export type ShownRow = BoardRow & { ship: Shipment | null; isOver: boolean };

/** What an advertiser sees of its campaign. One form holds all rounds: whichever button is pressed saves everything. */
export const boardPage = (
  title: string,
  rows: readonly ShownRow[],
  fields: Fields,
  saved: readonly string[],
): Part =>
  html`<h1>${title}</h1>
    <p class="lead">제품을 보내셨다면 회차마다 송장을 적어 주세요.</p>
    <form method="post">${rows.map(
      (row) => html`<article id="${row.campaignId}">
        <b>${roundTitle(row)}</b> <span class="level">${CAMP_STATUS[row.status][0]}</span>
        ${facts([
          ["채널", row.channel],
          ...stepsOf(row),
          ["제품 도착", row.gotProduct ? row.gotAt || "받았습니다" : ""],
          ["출연자", [row.cast, row.castSns].filter(Boolean).join(" · ")],
          ["비고", row.note],
        ])}
        ${address(row)}
        <div class="row">${link(row.propUrl, "제안서 보기")} ${link(row.scriptUrl, "대본 보기")}</div>
        ${row.isOver ? html`<p class="lead">진행이 끝나 송장을 더 받지 않습니다.</p>` : parcel(fields, row, saved.includes(row.campaignId))}
      </article>`,
    )}</form>`;

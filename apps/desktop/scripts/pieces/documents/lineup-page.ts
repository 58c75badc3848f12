import type { Influencer } from "../../../../../contracts";
import { pad, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { BRAND } from "../../domain/company";
import { INF_TIER_HUE, infTier } from "../../domain/influencers/followers";
import { byFollowers } from "../../domain/sending/lineup";
import looks from "./lineup-page.css?inline";
import { profile } from "./mail/lineup";
import { page } from "./page";

/** Its headlines have a face of their own. Without a network the reader's own fonts do. */
const FONT =
  "https://fonts.googleapis.com/css2?family=Archivo:ital,wght@0,500;0,700;0,800;0,900;1,600&display=swap";

const lineupPage = (body: Markup): string => page("인플루언서 라인업 · KOVARIN", looks, body, FONT);

const nobody = html`<div class="none"><b class="mark">KOVARIN</b><hr><p>선택된 인플루언서가 없습니다.<br>메일 화면의 <b>인플루언서 라인업</b>에서 골라주세요.</p></div>`;

function row(person: Influencer, at: number): Markup {
  const { name, followers, gender } = person;
  const { key, label } = infTier(followers);
  const account = profile(person);
  const link =
    account && html`<a href="${account.href}" target="_blank" rel="noopener noreferrer">${account.shown}</a>`;
  return html`<tr style="--tier:${INF_TIER_HUE[key]}"><td>${pad(at + 1)}</td><td class="name">${name}</td><td><span class="tier">${label}</span></td><td data-label="팔로워">${followers || "—"}</td><td data-label="성별">${gender || "—"}</td><td data-label="인스타그램">${link ?? "—"}</td></tr>`;
}

/** The page that introduces influencers to an advertiser. */
export function lineupTableHTML(lineup: readonly Influencer[]): string {
  const people = byFollowers(lineup.filter(({ name }) => !!name));
  if (!people.length) return lineupPage(nobody);
  const heads = ["No.", "이름", "티어", "팔로워", "성별", "인스타그램"];
  return lineupPage(html`<header class="cover">
<div class="top"><b class="mark">KOVARIN</b><div class="label">Creator Lineup<br>${today()}</div></div>
<p class="kicker">Vantu × Morento Korea</p>
<h1>Influencer<br>Line-up</h1>
<p class="sub">협업 제안 인플루언서 라인업</p>
<div class="figures"><div><b>${people.length}</b><span>Creators</span></div><div><b>${today()}</b><span>기준일</span></div></div>
</header>
<div class="band"></div>
<main><table><thead><tr>${heads.map((head) => html`<th>${head}</th>`)}</tr></thead>
<tbody>${people.map(row)}</tbody></table></main>
<footer class="foot"><b>KOVARIN</b><span>광고 문의 ${BRAND.mailSender}</span></footer>`);
}

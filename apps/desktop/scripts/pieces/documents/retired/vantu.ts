import { type Channel, PP_PRESETS, type Program } from "../../../../../../contracts";
import reel from "../../../../introduction/pictures/p13.jpg?inline";
import { html, joined, type Markup } from "../../../base/html";
import { inGroups } from "../../../base/numbers";
import { DB } from "../../../core/store";
import { videoInfo } from "../../../domain/campaigns/video";
import { BRAND } from "../../../domain/company";
import { PLATS } from "../../../domain/words";
import { page } from "../page";
import looks from "./vantu.css?inline";

const FONT = "https://fonts.googleapis.com/css2?family=Archivo:wght@500;700;900&display=swap";
const FMT_KEYS = ["street", "pklook", "beforeafter", "pr", "morent", "magazine"] as const;
const SLOGANS = ["길에서 묻습니다", "가방 속을 봅니다", "전후를 보여줍니다", "끝까지 보게 합니다"];
const METRICS = [
  ["YouTube", "벤타 오피셜", "48만", "구독자", "최고 조회 412만"],
  ["Instagram", "벤타 뷰티", "31만", "팔로워", "최고 조회 286만"],
  ["TikTok", "벤타 코리아", "22만", "팔로워", "최고 조회 530만"],
  ["ALL", "3채널 합계", "101만", "구독 · 팔로우", "월 조회 3,200만"],
] as const;

const part = (eyebrow: string, title: string, line: string, content: Markup): Markup =>
  html`<section><p class="eyebrow">${eyebrow}</p><h2>${title}</h2><p>${line}</p>${content}</section>`;
const link = (address: string, content: Markup | string, look = ""): Markup =>
  html`<a class="${look}" href="${address}" target="_blank" rel="noopener noreferrer">${content}</a>`;

/** A film plays in its place where its platform allows that; elsewhere a picture leads to it. */
function example(name: string, address: string): Markup {
  const video = videoInfo(address);
  if (video?.id)
    return html`<figure><iframe src="https://www.youtube-nocookie.com/embed/${video.id}?rel=0&modestbranding=1&playsinline=1" title="${name} 예시 영상" loading="lazy" allowfullscreen></iframe><figcaption>${link(address, "YouTube 쇼츠")}</figcaption></figure>`;
  const isReel = video?.kind === "instagram";
  const picture = isReel ? html`<img src="${reel}" alt="">` : html`<i></i>`;
  return html`<figure>${link(address, html`${picture}<b aria-hidden="true">▶</b>`, "still")}<figcaption>${isReel ? "Instagram 릴스" : "예시 콘텐츠"}</figcaption></figure>`;
}

const panel = ({ ic, n, ch, d, rows, note, links }: Program): Markup =>
  html`<article class="panel"><div><h3>${ic} ${n}</h3><p class="eyebrow">${ch}</p><p>${d}</p>
<table>${rows.map(([label, text]) => html`<tr><th>${label}</th><td>${text}</td></tr>`)}</table>${note && html`<p class="note">${note}</p>`}</div>
${links.length > 0 && html`<div class="examples">${links.map((address) => example(n, address))}</div>`}</article>`;

/** One format at a time, without a script: whichever choice is checked shows the panel behind it. */
const formats = (programs: readonly Program[]): Markup =>
  html`<div class="formats">${programs.map(
    (program, at) =>
      html`<input type="radio" name="format" id="format-${at}"${at === 0 && html` checked`}><label for="format-${at}">${program.n}</label>${panel(program)}`,
  )}</div>`;

function channel({ plat, url }: Channel): Markup {
  const { n, ab, c } = PLATS[plat] ?? { n: plat || "기타", ab: "W", c: "#888" };
  return link(url, html`<i style="background:${c}">${ab}</i>${n}`, "channel");
}

/** The content brand's page for advertisers, from before the sales plan. */
export function vantuHTML(): string {
  const programs = FMT_KEYS.flatMap((key) => PP_PRESETS[key] ?? []);
  const own = inGroups(DB.channels.filter(({ kind }) => kind === "own"));
  const band = html`<span>${joined(SLOGANS, " ✦ ")} ✦ </span>`;
  const mail = `mailto:${BRAND.mailSender}?subject=${encodeURIComponent("[벤타] 광고 문의")}`;
  return page(
    "VANTU — 벤타 IP 소개",
    looks,
    html`<header><p class="eyebrow">STREET CONTENT IP</p><h1>VAN<br>TU</h1><p class="name">벤타</p><p class="line">지나가던 사람이 멈춰 보는 채널</p><p>길에서 만난 사람의 솔직한 말로 제품을 소개합니다. 광고인 줄 알면서도 끝까지 보게 됩니다.</p></header>
<div class="band">${band}${band}</div>
${part(
  "CHANNEL METRICS",
  "숫자로 보는 벤타",
  "유튜브 · 인스타그램 · 틱톡 3채널에서 검증된 도달력",
  html`<ul class="metrics">${METRICS.map(([plat, name, figure, unit, top]) => html`<li><b>${plat}</b><p>${name}</p><strong>${figure}</strong><p>${unit}</p><em>${top}</em></li>`)}</ul>`,
)}
${part("CONTENT FORMATS", `콘텐츠 포맷 ${programs.length}종`, "브랜드와 제품 결에 맞춰 최적의 포맷을 제안합니다", formats(programs))}
${part(
  "OUR CHANNELS",
  "벤타 자사 채널",
  "브랜드별 3플랫폼 동시 운영으로 노출을 극대화합니다",
  html`<ul class="channels">${own.map(([group, list]) => html`<li><b>${group}</b>${list.map(channel)}</li>`)}</ul>`,
)}
<footer><h2>벤타와 함께할 브랜드를 찾습니다</h2><p>제품과 예산에 맞는 콘텐츠 플랜을 24시간 내 회신드립니다</p><a class="ask" href="${mail}">광고 문의하기</a><p>${BRAND.mailSender}</p></footer>`,
    FONT,
  );
}

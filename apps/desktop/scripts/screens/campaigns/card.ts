import { CAMP_STATUS, CAMP_STEP_KEYS, type Campaign, campDates } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { isOpen } from "../../core/render";
import { find } from "../../core/store";
import { campProgress, daysTo, HOT_DAYS } from "../../domain/campaigns/days";
import { campScriptOf } from "../../domain/campaigns/sharing";
import { VID_META, videoInfo } from "../../domain/campaigns/video";
import { scFilledOf } from "../../domain/scripts/scenes";
import { ring } from "../../ui/drawing/ring";
import { castButton, castFacts } from "./performer";
import { roundSteps } from "./steps";

/** How far off an upload is. */
export function uploadBadge(day: string): Markup {
  const days = daysTo(day);
  if (days === undefined) return nothing;
  const look = [days <= HOT_DAYS && "soon", days < 0 && "done"].filter(Boolean).join(" ");
  return html`<span class="dd ${look}">${days < 0 ? `+${-days}일` : `D-${days}`}</span>`;
}

function head({ round, product, channel, status, upload }: Campaign): Markup {
  const [label, look, sign] = CAMP_STATUS[status] ?? CAMP_STATUS.ready;
  return html`<header class="row keep"><div class="grow"><h3 class="sec-t one"><span class="sec-n">${round}</span> ${product || channel || "제품 미정"}</h3>
    <div class="note one">${product ? channel : "제품이 정해지면 설정에서 적어주세요"}</div></div>
    <span class="tag ${look}">${sign} ${label}</span>${uploadBadge(upload)}
    <button type="button" class="btn sm" data-a="settings">설정</button></header>`;
}

function nextText({ planSent, upload }: Campaign): string {
  const days = daysTo(upload);
  if (days !== undefined)
    return days < 0 ? `업로드 ${-days}일 지남` : days ? `업로드까지 ${days}일` : "오늘 업로드";
  const start = daysTo(planSent);
  // A plan that has gone out says nothing of the upload, which is still open.
  return start !== undefined && start >= 0 ? `${start}일 뒤 시작` : "일정 미정";
}

function progress(round: Campaign): Markup {
  const percent = campProgress(round);
  const all = CAMP_STEP_KEYS.length;
  const text =
    percent === 100
      ? "진행 완료"
      : percent
        ? `${all}단계 중 ${Math.round((percent / 100) * all)}단계`
        : "준비 중";
  return html`<div class="row keep">${ring(percent, 58)}<div class="grow"><b>${text}</b><div class="note">${nextText(round)}</div></div></div>`;
}

function receipt({ gotProduct, gotAt, ship }: Campaign): Markup {
  const got = gotAt ? `${gotAt} 받음` : "받음 — 날짜를 적어 주세요";
  const parcel =
    !!ship?.no &&
    `${dotted(`${ship.co || "택배"} ${ship.no}`, ship.at && `${ship.at.slice(5)} 발송`)} — 브랜드가 알려줌`;
  return html`<div class="row keep"><label class="ck grow"><input type="checkbox" class="ck-i" data-a="got"${gotProduct && html` checked`}>
      <span><b>제품 수령</b> <span class="it-s">${gotProduct ? got : "아직 안 왔어요 · 촬영은 제품이 와야 시작됩니다"}</span>${parcel && html`<span class="it-s cp-ship">${parcel}</span>`}</span></label>
    <input type="date" class="field sm fit" data-field="gotAt" max="9999-12-31" title="제품 받은 날" aria-label="제품 받은 날" value="${gotAt}"></div>`;
}

const ADDRESS_SHOWN = 60;

function video({ video: address }: Campaign): Markup {
  const found = videoInfo(address);
  if (!found) return nothing;
  const { n, c } = VID_META[found.kind];
  if (found.embed)
    return html`<iframe class="cp-video no-print" src="${found.embed}" title="완성 영상" loading="lazy" allow="fullscreen; encrypted-media; picture-in-picture" allowfullscreen referrerpolicy="strict-origin-when-cross-origin"></iframe>`;
  return html`<a class="it tap cp-watch" href="${found.url}" target="_blank" rel="noopener noreferrer"><span class="dot" style="--k:${c}"></span>
    <span class="grow"><span class="it-t">${n} 에서 보기</span><span class="it-s one">${found.url.slice(0, ADDRESS_SHOWN)}</span></span></a>`;
}

function papers(round: Campaign): Markup {
  const script = campScriptOf(round);
  const { fil, tot } = script ? scFilledOf(script) : { fil: 0, tot: 0 };
  return html`${!!find("proposals", round.prop) && isOpen("prop") && html`<button type="button" class="btn sm" data-a="prop">제안서</button>`}
    ${!!script && isOpen("script") && html`<button type="button" class="btn sm" data-a="script">대본 ${fil}/${tot}</button>`}`;
}

/** One round with everything that has to happen until its video is online. */
export const campCard = (
  round: Campaign,
): Markup => html`<article class="card pad roomy" data-id="${round.id}" aria-label="${`${round.round} ${round.product}`.trim()}">
  ${head(round)}<div class="pair">${progress(round)}${receipt(round)}</div>${roundSteps(round, campDates(round))}${video(round)}
  <footer class="pair">${castFacts(round)}<div class="row right">${papers(round)}${castButton(round)}</div></footer>
  ${!!round.note && html`<p class="note cp-note">${round.note}</p>`}</article>`;

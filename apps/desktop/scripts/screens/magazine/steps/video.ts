import { html, type Markup } from "../../../base/html";
import { type Magazine, type MagVideo, MG_RATIO } from "../../../domain/magazine/magazine";
import { dropZone } from "../../../pieces/file-drop";
import { icon } from "../../../ui/drawing/icons";
import { MOST_SHOTS } from "../intake";
import { chooser, staysHere } from "../video";
import { smallPicture } from "./fields";

const ratioOf = (mag: Magazine): string => `--ratio:${MG_RATIO[mag.ratio].w} / ${MG_RATIO[mag.ratio].h}`;

const videoFacts = (video: MagVideo): Markup =>
  html`<div class="thumb" id="mg-loop" data-own></div>
    <div class="row keep below"><span class="grow"><b class="one">${video.name}</b><span class="note mg-under">${video.size} · ${video.w}×${video.h} · ${video.dur.toFixed(1)}초</span></span><button type="button" class="btn sm" id="mg-revideo" data-a="drop-video">교체</button></div>
    ${staysHere(video) && html`<p class="tip below">95MB를 넘어 영상은 빼고 발행돼요. 커버와 장면은 그대로 쓸 수 있어요.</p>`}`;

const videoCard = ({ video }: Magazine): Markup =>
  html`<section class="card pad" id="mg-video"><h2 class="part-t">배경 영상</h2>${video ? videoFacts(video) : dropZone("영상을 끌어다 놓거나 눌러서 선택", "MP4 · MOV · WebM")}</section>`;

/** The button that plays and pauses, as it says at the moment. */
export const playWord = (): string => (chooser.paused ? "▶ 재생" : "❚❚ 정지");
export const seconds = (at: number): string => `${at.toFixed(1)}초`;

const chooserPart = (mag: Magazine, { dur }: MagVideo): Markup =>
  html`<div class="mg-cut"><div class="thumb mg-whole" id="mg-chooser" data-own></div>
      <figure class="thumb mg-cover" style="${ratioOf(mag)}">${mag.poster ? html`${smallPicture(mag.poster)}<figcaption class="tag">커버</figcaption>` : html`<span class="note">아직 없음</span>`}</figure></div>
    <label class="row keep below"><span>재생 위치</span><span class="mono" id="mg-at">${seconds(chooser.currentTime)}</span><input type="range" class="range grow" id="mg-seek" min="0" max="${Math.max(0.1, dur)}" step="0.05" value="${chooser.currentTime}"></label>
    <div class="row below"><button type="button" class="btn" id="mg-cap" data-a="capture">커버로 잡기</button><button type="button" class="btn" id="mg-shot" data-a="shot">＋ 장면 담기</button><button type="button" class="btn quiet" id="mg-play" data-a="play">${playWord()}</button></div>`;

const coverCard = (mag: Magazine): Markup =>
  html`<section class="card pad lead"><h2 class="part-t">커버 컷 잡기</h2><p class="part-s">마음에 드는 순간에서 멈추고 잡으면, 커버와 아웃트로의 배경이 됩니다</p>
    ${mag.video ? chooserPart(mag, mag.video) : html`<p class="nil">영상을 먼저 올리면 여기서 커버 장면을 고를 수 있어요</p>`}</section>`;

const shotsCard = ({ shots }: Magazine): Markup =>
  html`<section class="card pad mg-drop" id="mg-shots"><div class="row"><h2 class="part-t">장면 보관함 <span class="sec-n">${shots.length}개</span></h2><button type="button" class="btn sm right" id="mg-shup" data-a="upload">＋ 사진 올리기</button></div>
    ${
      shots.length
        ? html`<ul class="mg-pool">${shots.map(
            (shot, at) =>
              html`<li class="thumb mg-one" data-id="${shot.id}">${smallPicture(shot)}<span class="tag">${at + 1}</span><button type="button" class="ib sm" data-a="drop-shot" title="장면 ${at + 1} 빼기" aria-label="장면 ${at + 1} 빼기">${icon("x", "s")}</button></li>`,
          )}</ul>`
        : html`<p class="nil"><span class="strong">아직 담긴 장면이 없습니다</span>영상에서 담거나 사진을 여기에 놓으세요 · ${MOST_SHOTS}개까지</p>`
    }</section>`;

/** The video, the cover cut out of it, and further scenes. */
export const videoStep = (mag: Magazine): Markup =>
  html`<div class="pair">${videoCard(mag)}${coverCard(mag)}</div>${shotsCard(mag)}`;

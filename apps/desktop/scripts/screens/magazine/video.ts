import { LARGEST } from "../../../backend/commands-files";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { type Magazine, type MagVideo, magInit } from "../../domain/magazine/magazine";
import { toast } from "../../ui/layers/toast";
import { dropPicture, picturesOf } from "./pictures";
import type { Source } from "./slides/brush";

/** A file may say nothing about itself for this long. */
const PROBE_MS = 1500;
/** Whoever presses a button for a frame waits no longer for it. */
const SLOW_MS = 3000;
const MB = 1_048_576;

const newPlayer = (loop: boolean): HTMLVideoElement =>
  Object.assign(document.createElement("video"), { muted: true, playsInline: true, preload: "auto", loop });

/**
 * Players outlive the draws of the screen, which puts them into their places: they go on playing there. The loop also
 * stands in for a cover on the slides; scenes are chosen in the other one.
 */
export const loop = newPlayer(true);
export const chooser = newPlayer(false);

function show(url: string): void {
  for (const player of [loop, chooser]) {
    if (url) player.src = url;
    else player.removeAttribute("src");
    player.load();
  }
}

/** The video as it stands, once it has a picture. Of formats that it does not know, a browser plays the sound. */
export const frameOf = ({ video }: Pick<Magazine, "video">): Source | undefined =>
  video && loop.src === video.url && loop.readyState >= 2 && loop.videoWidth ? loop : undefined;

/** Waits until the chooser shows the second at which it stands. */
export async function settled(): Promise<void> {
  const over = new AbortController();
  const isThere = () => !!chooser.error || !chooser.src || (chooser.readyState >= 2 && !chooser.seeking);
  await new Promise<void>((done) => {
    const look = () => isThere() && done();
    for (const type of ["loadeddata", "seeked", "error"])
      chooser.addEventListener(type, look, { signal: over.signal });
    setTimeout(done, SLOW_MS);
    look();
  });
  over.abort();
}

/** Whether it is too large to be published with its issue. */
export const staysHere = ({ file }: MagVideo): boolean => file.size > LARGEST;

interface Facts {
  w: number;
  h: number;
  dur: number;
  playable: boolean;
}

function probe(url: string): Promise<Facts> {
  const player = Object.assign(document.createElement("video"), { muted: true, preload: "metadata" });
  return new Promise((resolve) => {
    const answer = (playable: boolean) => () => {
      const { videoWidth: w, videoHeight: h, duration } = player;
      resolve({ w, h, dur: Number.isFinite(duration) ? duration : 0, playable });
      player.removeAttribute("src");
    };
    // A file with sound alone has no picture to choose.
    player.onloadedmetadata = () => answer(player.videoWidth > 0)();
    player.onerror = answer(false);
    setTimeout(answer(true), PROBE_MS);
    player.src = url;
  });
}

let latest = "";

export async function mgSetVideo(file: File): Promise<void> {
  if (!file.type.startsWith("video/")) return toast("영상 파일만 올릴 수 있어요");
  const mag = magInit();
  const url = URL.createObjectURL(file);
  latest = url;
  const { playable, ...facts } = await probe(url);
  // Another one was chosen meanwhile, or the issue is another.
  if (latest !== url || S.mag !== mag) return URL.revokeObjectURL(url);
  mgDropVideo(mag);
  mag.video = { name: file.name, url, file, size: `${(file.size / MB).toFixed(1)}MB`, ...facts };
  show(url);
  if (S.route === "mag") render();
  const large = staysHere(mag.video) ? " · 95MB를 넘어 영상은 빼고 발행돼요" : "";
  toast(
    playable
      ? `영상을 불러왔어요 · 커버로 쓸 장면을 골라주세요${large}`
      : `이 영상은 캡쳐할 수 없어요${large}`,
  );
}

export function mgDropVideo(mag: Magazine): void {
  if (!mag.video) return;
  show("");
  URL.revokeObjectURL(mag.video.url);
  mag.video = null;
}

/** Ends with an issue, and takes what it held out of the window. */
export function putAwayVideo(mag: Magazine): void {
  latest = "";
  mgDropVideo(mag);
  picturesOf(mag).forEach(dropPicture);
  if (S.mag === mag) delete S.mag;
}

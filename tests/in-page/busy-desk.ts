import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import * as board from "./carry";
import * as paper from "./paper";

const DRAWN_MS = 50;
let stopped = 0;
let draws = 0;

/** A film of a second, as an address. */
async function film(): Promise<string> {
  const canvas = document.createElement("canvas");
  const brush = canvas.getContext("2d");
  const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: "video/webm" });
  const filmed = new Promise<Blob>((done) => {
    recorder.ondataavailable = ({ data }) => done(data);
  });
  recorder.start();
  for (let at = 0; at < 20; at++) {
    brush?.fillRect(at, at, 20, 20);
    await new Promise((next) => setTimeout(next, DRAWN_MS));
  }
  recorder.stop();
  return URL.createObjectURL(await filmed);
}

/** The paper below a board of cards and a film whose row changes its place. Drawn twenty times a second, as if all colleagues worked at once. */
export async function show(make: boolean): Promise<void> {
  board.show();
  const [cards, wireCards] = [VIEWS.tasks, WIRE.tasks];
  await paper.show({ make });
  const [words, wireWords] = [VIEWS.tasks, WIRE.tasks];
  const address = await film();
  const row = (id: string) =>
    html`<li data-id="${id}">${id}${id === "film" && html`<video src="${address}" height="40" muted autoplay loop></video>`}</li>`;
  VIEWS.tasks = () =>
    html`${cards?.()}<ul>${(++draws % 4 < 2 ? ["film", "note"] : ["note", "film"]).map(row)}</ul>${words?.()}`;
  WIRE.tasks = (view, signal) => {
    wireCards?.(view, signal);
    wireWords?.(view, signal);
  };
  render();
  const player = document.querySelector("video");
  // At its end it goes on from the start: that is no stop.
  for (const stop of ["pause", "emptied"]) player?.addEventListener(stop, () => stopped++);
  setInterval(render, DRAWN_MS);
}

export const filmGoesOn = (): boolean => !stopped && document.querySelector("video")?.paused === false;
export const { laneOf } = board;

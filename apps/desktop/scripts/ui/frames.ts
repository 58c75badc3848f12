import { $$ } from "../base/dom";

const framesIn = (root: HTMLElement) => $$<HTMLIFrameElement>("iframe[data-keep]", root);

/**
 * Draws with the frames marked `data-keep` held aside, and puts them into their new places: a video goes on playing.
 * Taken out of the page, it would begin anew.
 */
export function keepFrames<T>(root: HTMLElement, draw: () => T): T {
  const aside = document.createElement("div");
  // Older browsers can only take an element out and put it in again.
  const frames = "moveBefore" in aside ? framesIn(root) : [];
  if (!frames.length) return draw();
  aside.hidden = true;
  document.body.append(aside);
  const held = frames.map((frame) => {
    const place: Node = document.createComment("");
    frame.before(place);
    aside.moveBefore(frame, null);
    return { frame, place };
  });
  const drawn = draw();
  for (const { frame, place } of held) {
    const isSame = (other: HTMLIFrameElement): boolean =>
      other.dataset.keep === frame.dataset.keep && other.src === frame.src;
    // Where the draw had to wait, its old place is still there.
    const next = place.isConnected ? place : framesIn(root).find(isSame);
    next?.parentElement?.moveBefore(frame, next);
    next?.parentElement?.removeChild(next);
  }
  aside.remove();
  return drawn;
}

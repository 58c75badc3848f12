import { $$, fragmentOf } from "../base/dom";
import type { Markup } from "../base/html";

const framesIn = (root: ParentNode) => $$<HTMLIFrameElement>("iframe[data-keep]", root);

/**
 * Draws with the frames marked `data-keep` held aside, and puts them into their new places: a video goes on playing.
 * Taken out of the page, it would begin anew. `draw` gets the new content without them, or nothing where there are none:
 * a second frame would ask for the same video once more, at each draw.
 */
export function keepFrames<T>(root: HTMLElement, content: Markup, draw: (next?: DocumentFragment) => T): T {
  const aside = document.createElement("div");
  // Older browsers can only take an element out and put it in again.
  const frames = "moveBefore" in aside ? framesIn(root) : [];
  if (!frames.length) return draw();
  const next = fragmentOf(content);
  aside.hidden = true;
  document.body.append(aside);
  const held = frames.map((frame) => {
    const [old, place] = [document.createComment(""), document.createComment("")];
    frame.before(old);
    aside.moveBefore(frame, null);
    framesIn(next)
      .find(
        (other) =>
          other.dataset.keep === frame.dataset.keep &&
          other.getAttribute("src") === frame.getAttribute("src"),
      )
      ?.replaceWith(place);
    return { frame, old, place };
  });
  const drawn = draw(next);
  for (const { frame, old, place } of held) {
    // Where the draw had to wait, its old place is still there.
    const now = [place, old].find(({ isConnected }) => isConnected);
    now?.parentElement?.moveBefore(frame, now);
    now?.remove();
  }
  aside.remove();
  return drawn;
}

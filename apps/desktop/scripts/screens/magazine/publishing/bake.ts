import { type Magazine, type MagPicture, MG_RATIO, type Slide } from "../../../domain/magazine/magazine";
import type { Source } from "../slides/brush";
import { mgDraw, type Studio } from "../slides/draw";
import { withLetters } from "../slides/letters";
import { frameOf } from "../video";

const WIDTH = 1080;

/** Every picture that a slide may show. */
const shownOn = (mag: Magazine, slide: Slide): (MagPicture | null | undefined)[] =>
  "items" in slide
    ? [mag.poster, mag.shots[slide.shot], ...slide.items.flatMap(({ img, logo }) => [img, logo])]
    : [mag.poster];

/** Draws the slides for readers, from the whole files. Few are in memory at a time: each takes as much as a film. */
export function baker(mag: Magazine) {
  const canvas = document.createElement("canvas");
  // One moment of the video for all of them, and for as long as it takes.
  const frame = mag.poster ? undefined : frameOf(mag);
  const video = frame && createImageBitmap(frame);

  return async (slide: Slide): Promise<Blob | null> => {
    const open = new Map<MagPicture, Source>();
    const opening = shownOn(mag, slide).map(async (picture) => {
      if (picture) open.set(picture, await createImageBitmap(picture.file));
    });
    // What cannot be opened is missing in the preview as well.
    await Promise.allSettled(opening);
    const studio: Studio = {
      mag,
      pictureOf: (picture) => (picture ? open.get(picture) : undefined),
      video: await video,
    };
    const draw = () => mgDraw(canvas, slide, studio, WIDTH / MG_RATIO[mag.ratio].w);
    await withLetters(draw);
    draw();
    for (const source of open.values()) if (source instanceof ImageBitmap) source.close();
    return new Promise((done) => canvas.toBlob(done, "image/jpeg", 0.86));
  };
}

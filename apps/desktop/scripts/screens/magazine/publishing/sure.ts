import { type Magazine, mgDeck } from "../../../domain/magazine/magazine";
import { askOk } from "../../../ui/layers/ask";
import type { Source } from "../slides/brush";
import { mgDraw, type Studio } from "../slides/draw";
import { frameOf } from "../video";

const NAMED = 6;

/** Stands in for a picture that is there, whether or not it has been read yet. */
function anyPicture(): Source {
  const canvas = new OffscreenCanvas(1, 1);
  canvas.getContext("2d");
  return canvas.transferToImageBitmap();
}

/** Which slides still show a placeholder, and which ones: drawing them tells, as readers would get them. */
function placeholders(mag: Magazine): string[] {
  const canvas = document.createElement("canvas");
  const picture = anyPicture();
  return mgDeck(mag).flatMap((slide, at) => {
    const missing = new Set<string>();
    const studio: Studio = {
      mag,
      pictureOf: (one) => (one ? picture : undefined),
      video: frameOf(mag),
      missing,
    };
    mgDraw(canvas, slide, studio);
    return missing.size ? `${at + 1}장 · ${[...missing].join(", ")}` : [];
  });
}

/** An issue for the web is before everybody's eyes at once: whoever left a placeholder in it is asked first. */
export async function sureToShow(mag: Magazine): Promise<boolean> {
  const slides = placeholders(mag);
  if (!slides.length) return true;
  const more = slides.length - NAMED;
  const lines = [
    "누구나 볼 수 있는 주소에 지금 올라갑니다",
    "",
    "아직 채우지 않아 안내 문구로 나가는 곳이 있어요",
    ...slides.slice(0, NAMED),
    ...(more > 0 ? [`… 외 ${more}장`] : []),
  ];
  return askOk("웹 매거진에 바로 공개할까요?", { desc: lines.join("\n"), ok: "공개하기", danger: true });
}

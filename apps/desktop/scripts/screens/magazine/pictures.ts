import { turns } from "../../../backend/turns";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { type Magazine, type MagPicture, MG_IMAGE_MIME } from "../../domain/magazine/magazine";
import { mgDropShot } from "../../domain/magazine/pages";
import { toast } from "../../ui/layers/toast";

/** How wide the copies are that slides on the screen are drawn from, and those in lists. */
const DRAWN_WIDTH = 640;
const LISTED_WIDTH = 300;

/** A large photo takes a hundred megabytes while it is read. */
const inTurn = turns(2);

async function makeCopy(picture: MagPicture): Promise<void> {
  const copy = await createImageBitmap(picture.file, { resizeWidth: DRAWN_WIDTH, resizeQuality: "medium" });
  const height = Math.max(1, Math.round((LISTED_WIDTH * copy.height) / copy.width));
  const canvas = new OffscreenCanvas(LISTED_WIDTH, height);
  canvas.getContext("2d")?.drawImage(copy, 0, 0, LISTED_WIDTH, height);
  picture.url = URL.createObjectURL(await canvas.convertToBlob({ type: "image/webp" }));
  picture.copy = copy;
}

/** Takes a picture that nothing shows any more out of the window. */
export function dropPicture(picture: MagPicture | null | undefined): void {
  if (picture?.url) URL.revokeObjectURL(picture.url);
}

export const picturesOf = ({ poster, items, shots }: Magazine): MagPicture[] =>
  [poster, ...items.flatMap(({ img, logo }) => [img, logo]), ...shots].filter((picture) => !!picture);

/** What nobody can open is no use to readers either. */
function takeOut(picture: MagPicture): void {
  const { mag } = S;
  if (!mag) return;
  if (mag.poster === picture) mag.poster = null;
  for (const item of mag.items)
    for (const which of ["img", "logo"] as const) if (item[which] === picture) item[which] = null;
  mgDropShot(mag.shots.find((shot) => shot === picture)?.id ?? "", mag);
  toast("열 수 없는 이미지예요 — 다른 파일을 골라 주세요");
}

/** Takes a picture in. Its copy follows, and the screen with it. */
export function takePicture(file: Blob): MagPicture {
  const picture: MagPicture = { file, url: "" };
  inTurn(() => makeCopy(picture))
    .catch(() => takeOut(picture))
    .finally(() => S.route === "mag" && render());
  return picture;
}

/** Gives `take` the pictures that readers' browsers show. Whoever chose others is told in the end. */
export function takeUsable(files: readonly File[], take: (pictures: File[]) => void): void {
  const fit = files.filter(({ type }) => MG_IMAGE_MIME.test(type));
  if (fit.length) take(fit);
  if (fit.length < files.length) toast("JPG · PNG · WebP · GIF · AVIF 이미지만 올릴 수 있어요");
}

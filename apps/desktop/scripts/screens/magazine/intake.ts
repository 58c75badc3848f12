import { newId } from "../../../../../contracts/ids";
import { render } from "../../core/render";
import { type MagItem, type MagShot, MG_RATIO, magInit } from "../../domain/magazine/magazine";
import { toast } from "../../ui/layers/toast";
import { dropPicture, takePicture, takeUsable } from "./pictures";
import { chooser, settled } from "./video";

export const MOST_SHOTS = 12;
const LONGEST_SIDE = 1440;
const CANNOT = "이 영상은 캡쳐할 수 없어요";

interface Cut {
  /** Size of the picture, and the part of the frame that fills it. */
  width: number;
  height: number;
  from: [x: number, y: number, width: number, height: number];
}

/** A picture of the frame on show, cut to measure. Whoever cannot have one is told why. */
async function grab(cutOf: (width: number, height: number) => Cut, quality: number): Promise<Blob | null> {
  await settled();
  const { readyState, videoWidth, videoHeight } = chooser;
  if (chooser.error) toast(CANNOT);
  else if (readyState < 2 || !videoWidth) toast("영상을 먼저 불러와 주세요");
  else
    try {
      const { width, height, from } = cutOf(videoWidth, videoHeight);
      const canvas = new OffscreenCanvas(Math.round(width), Math.round(height));
      const on = canvas.getContext("2d");
      if (on) on.imageSmoothingQuality = "high";
      on?.drawImage(chooser, ...from, 0, 0, canvas.width, canvas.height);
      return await canvas.convertToBlob({ type: "image/jpeg", quality });
    } catch {
      toast(CANNOT);
    }
  return null;
}

/** The middle of the frame becomes the cover. */
export async function mgCapture(): Promise<void> {
  const mag = magInit();
  const second = chooser.currentTime;
  const { w, h } = MG_RATIO[mag.ratio];
  const picture = await grab((wide, high) => {
    const scale = Math.min(wide / w, high / h);
    const [width, height] = [w * scale, h * scale];
    return { width: 4 * w, height: 4 * h, from: [(wide - width) / 2, (high - height) / 2, width, height] };
  }, 0.8);
  if (!picture) return;
  dropPicture(mag.poster);
  Object.assign(mag, { poster: takePicture(picture), posterT: second });
  render();
  toast(`${second.toFixed(1)}초 장면을 커버로 잡았어요`);
}

function addShot(file: Blob, from: MagShot["from"]): void {
  const { shots } = magInit();
  if (shots.length >= MOST_SHOTS) {
    toast(`장면은 ${MOST_SHOTS}개까지 담을 수 있어요`);
    return;
  }
  // The picture itself, not a copy of it: its url comes later.
  shots.push(Object.assign(takePicture(file), { id: newId(), from }));
  render();
  toast(`장면 ${shots.length}번을 담았어요`);
}

/** The whole frame joins the scenes. */
export async function mgShotCapture(): Promise<void> {
  const picture = await grab((wide, high) => {
    const scale = Math.min(1, LONGEST_SIDE / Math.max(wide, high));
    return { width: wide * scale, height: high * scale, from: [0, 0, wide, high] };
  }, 0.84);
  if (picture) addShot(picture, "video");
}

/** Pictures from elsewhere join the scenes, as many as there is room for. */
export const mgShotUpload = (files: readonly File[]): void =>
  takeUsable(files, (pictures) => {
    const room = MOST_SHOTS - magInit().shots.length;
    // The first one too many says how many there may be.
    for (const file of pictures.slice(0, room + 1)) addShot(file, "upload");
  });

/** An item's photo or its brand's logo. */
export const mgPicture = (item: MagItem, which: "img" | "logo", files: readonly File[]): void =>
  takeUsable(files, ([picture]) => {
    if (!picture) return;
    dropPicture(item[which]);
    item[which] = takePicture(picture);
    render();
  });

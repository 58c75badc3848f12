import { pictureFrom } from "../../apps/desktop/scripts/base/picture";

async function seen(address: string | null) {
  if (!address) return null;
  const image = new Image();
  image.src = address;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const brush = canvas.getContext("2d");
  brush?.drawImage(image, 0, 0);
  const [red = 0] = brush?.getImageData(width - 1, height - 1, 1, 1).data ?? [];
  return { kind: address.slice(0, 15), width, height, corner: red > 200 ? "light" : "dark" };
}

/** What becomes of pictures and of what only looks like one. */
export async function pictures() {
  const wide = Object.assign(document.createElement("canvas"), { width: 1600, height: 800 });
  const clear = await new Promise<Blob | null>((done) => wide.toBlob(done));
  if (!clear) throw new Error("No picture could be made.");
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><path d="M0 0h10v10H0z"/></svg>`;
  return {
    wide: await seen(await pictureFrom(clear, 960)),
    face: await seen(await pictureFrom(clear, 240, { square: true })),
    drawing: await seen(await pictureFrom(new Blob([drawing], { type: "image/svg+xml" }), 300)),
    text: await seen(await pictureFrom(new Blob(["안녕"], { type: "image/png" }), 300)),
  };
}

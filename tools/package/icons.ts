import { readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "../../apps/desktop-shell/places";
import { launchBrowser } from "../../apps/desktop-shell/window/browser";

const MARK = join(ROOT, "apps/desktop/public/assets/mark.svg");

/** The application's mark as PNG pictures, by their width. */
async function pictures(sizes: readonly number[]): Promise<Map<number, Buffer>> {
  const browser = await launchBrowser();
  const drawn = new Map<number, Buffer>();
  try {
    const page = await browser.newPage();
    for (const size of sizes) {
      await page.setViewportSize({ width: size, height: size });
      const mark = `data:image/svg+xml;base64,${readFileSync(MARK).toString("base64")}`;
      await page.setContent(`<body style="margin:0"><img src="${mark}" style="display:block;width:100vw">`);
      await page.locator("img").evaluate((image: HTMLImageElement) => image.decode());
      drawn.set(size, await page.screenshot({ omitBackground: true }));
    }
  } finally {
    await browser.close();
  }
  return drawn;
}

/** An icon of Windows: a list of where each picture is, and the pictures. */
export async function windowsIcon(): Promise<Buffer> {
  const drawn = [...(await pictures([16, 32, 48, 256]))];
  const head = Buffer.alloc(6 + 16 * drawn.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(drawn.length, 4);
  let position = head.length;
  for (const [index, [size, picture]] of drawn.entries()) {
    const entry = 6 + 16 * index;
    // 256 does not fit into its byte, and is written as 0.
    head.writeUInt8(size % 256, entry);
    head.writeUInt8(size % 256, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(picture.length, entry + 8);
    head.writeUInt32LE(position, entry + 12);
    position += picture.length;
  }
  return Buffer.concat([head, ...drawn.map(([, picture]) => picture)]);
}

/** An icon of macOS: each picture after its kind and length. */
export async function macIcon(): Promise<Buffer> {
  const drawn = await pictures([128, 256, 512]);
  const kinds: Record<number, string> = { 128: "ic07", 256: "ic08", 512: "ic09" };
  const block = (kind: string, data: Buffer) => {
    const head = Buffer.alloc(8);
    head.write(kind, "latin1");
    head.writeUInt32BE(data.length + head.length, 4);
    return Buffer.concat([head, data]);
  };
  return block("icns", Buffer.concat([...drawn].map(([size, data]) => block(kinds[size] ?? "", data))));
}

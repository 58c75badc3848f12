import { $$ } from "../../base/dom";
import { pictureFrom } from "../../base/picture";

/** As wide as paper shows them. */
const WIDTH = 960;
const IN_STYLE = /url\(["']?((?!data:)[^"')]+)["']?\)/g;

async function read(address: string): Promise<string | null> {
  try {
    return await pictureFrom(await (await fetch(address)).blob(), WIDTH);
  } catch {
    return null;
  }
}

/**
 * The document with its pictures in it: addresses of this window open nowhere else, others need a network. A picture
 * that its server gives to nobody else keeps its address.
 */
export async function withPictures(page: string): Promise<string> {
  const copy = new DOMParser().parseFromString(page, "text/html");
  const images = $$<HTMLImageElement>('img[src]:not([src^="data:"])', copy);
  const grounds = $$('[style*="url("]', copy);
  const styleOf = (element: Element) => element.getAttribute("style") ?? "";
  const addresses = new Set([
    ...images.map((image) => image.getAttribute("src") ?? ""),
    ...grounds.flatMap((ground) =>
      [...styleOf(ground).matchAll(IN_STYLE)].map(([, address]) => address ?? ""),
    ),
  ]);
  if (!addresses.size) return page;
  const found = new Map(
    await Promise.all([...addresses].map(async (address) => [address, await read(address)] as const)),
  );
  for (const image of images) {
    const address = image.getAttribute("src") ?? "";
    image.setAttribute("src", found.get(address) ?? address);
  }
  for (const ground of grounds) {
    const filled = styleOf(ground).replace(IN_STYLE, (own, address) => {
      const picture = found.get(address);
      return picture ? `url("${picture}")` : own;
    });
    ground.setAttribute("style", filled);
  }
  return `<!doctype html>${copy.documentElement.outerHTML}`;
}

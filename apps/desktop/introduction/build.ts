import { readdir, readFile } from "node:fs/promises";
import { dirname, join, parse } from "node:path";
import { fileURLToPath } from "node:url";

const PICTURES = join(dirname(fileURLToPath(import.meta.url)), "pictures");

/** The pictures of the company introduction as a script: a single document can hold them all. */
export async function deckAssets(): Promise<string> {
  const files = (await readdir(PICTURES)).filter((file) => file.endsWith(".jpg"));
  const pictures = files.map(async (file) => {
    const content = await readFile(join(PICTURES, file), "base64");
    return [parse(file).name, `data:image/jpeg;base64,${content}`];
  });
  return `globalThis.DECK_ASSETS = ${JSON.stringify(Object.fromEntries(await Promise.all(pictures)))};\n`;
}

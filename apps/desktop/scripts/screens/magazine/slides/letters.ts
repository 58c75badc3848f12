/**
 * Where texts end and break. Measuring is slow and a preview draws all the time, so each text is measured once for
 * its letters and its width.
 */
export interface Letters {
  font: string;
  on: CanvasRenderingContext2D;
}

const MOST_KEPT = 2000;
const measured = new Map<string, string[]>();

// Letters that have come meanwhile are wider or narrower than those measured in their place.
document.fonts?.addEventListener("loadingdone", () => measured.clear());

/** What is written while somebody listens. */
let heard: Set<string> | undefined;

function once(text: string, width: number, { font }: Letters, measure: () => string[]): string[] {
  heard?.add(text);
  const key = `${font}|${width}|${text}`;
  const known = measured.get(key);
  if (known) return known;
  const found = measure();
  if (measured.size >= MOST_KEPT) measured.clear();
  measured.set(key, found);
  return found;
}

/** The text, or as much of its beginning as fits with an ellipsis. Without a width it is whole. */
export function clippedTo(text: string, width: number, letters: Letters): string {
  const fits = (part: string) => letters.on.measureText(part).width <= width;
  const clip = () => {
    if (!width || fits(text)) return [text];
    const signs = Array.from(text);
    while (signs.length > 1 && !fits(`${signs.join("")}…`)) signs.pop();
    return [`${signs.join("")}…`];
  };
  return once(text, width, letters, clip)[0] ?? "";
}

/** Lines broken between words. A word that is longer than a line has one of its own. */
export function linesIn(text: string, width: number, letters: Letters): string[] {
  const broken = () =>
    text.split("\n").flatMap((paragraph) => {
      const lines: string[] = [];
      for (const word of paragraph.split(" ")) {
        const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
        if (lines.length && letters.on.measureText(longer).width <= width) lines[lines.length - 1] = longer;
        else lines.push(word);
      }
      return lines;
    });
  return once(text, width, { ...letters, font: `${letters.font}|lines` }, broken);
}

/**
 * Loads the application's letters for all that `draw` writes. They come in pieces, each when its letters are first
 * shown: a picture that does not wait for them has whatever letters the computer has, and other lines.
 */
export async function withLetters(draw: () => void): Promise<void> {
  const texts = new Set<string>();
  heard = texts;
  try {
    draw();
  } finally {
    heard = undefined;
  }
  // One file has every weight.
  await document.fonts.load(`16px "Pretendard Variable"`, [...texts, "…"].join(""));
  measured.clear();
}

/** Three numbers and nothing else: a version is also the name of a folder. */
export const isVersion = (text: string): boolean => /^\d+\.\d+\.\d+$/.test(text);

const numbers = (version: string): number[] =>
  version.split(".").map((part) => Number(/^\d+/.exec(part)?.[0] ?? 0));

/** Compares the first three numbers; what follows never makes a version newer. */
export function isNewer(version: string, than: string): boolean {
  const [left, right] = [numbers(version), numbers(than)];
  for (const place of [0, 1, 2]) {
    const difference = (left[place] ?? 0) - (right[place] ?? 0);
    if (difference) return difference > 0;
  }
  return false;
}

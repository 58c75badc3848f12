/** Puts text on the clipboard. False when the system refuses: say so, since nobody sees it otherwise. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}

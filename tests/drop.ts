import type { Page } from "playwright-core";

/** Lets files go over a place, each of so many megabytes. */
export const drop = (page: Page, place: string, files: Record<string, [type: string, megabytes: number]>) =>
  page.evaluate(
    ([selector, chosen]) => {
      const dataTransfer = new DataTransfer();
      for (const [name, [type, size]] of Object.entries(chosen))
        dataTransfer.items.add(new File(["%PDF-1.4", new Uint8Array(size * 1_048_576)], name, { type }));
      const event = new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true });
      document.querySelector(selector)?.dispatchEvent(event);
    },
    [place, files] as const,
  );

export const PROTOCOL = "kvos";

/** The page needs this time after its first load before it can open a record. */
export const LINK_DELAY = 1200;

export const linkAmong = (args: readonly string[]): string | undefined =>
  args.find((text) => text.startsWith(`${PROTOCOL}://`));

/** The part of a link that names a record; empty for anything else. */
export const fragmentOf = (link: string): string =>
  link.startsWith(`${PROTOCOL}://`) ? link.slice(PROTOCOL.length + 3).replace(/^\/+/, "") : "";

/** Holds a link until the page can take it. Of several that wait, the latest counts. */
export class DeepLinks {
  #waiting = "";
  #ready = false;
  #settling: NodeJS.Timeout | undefined;

  constructor(private readonly deliver: (fragment: string) => void) {}

  handle(link: string): void {
    const fragment = fragmentOf(link);
    if (!fragment) return;
    if (this.#ready) this.deliver(fragment);
    else this.#waiting = fragment;
  }

  pageLoaded(): void {
    this.#settling ??= setTimeout(() => {
      this.#ready = true;
      if (this.#waiting) this.deliver(this.#waiting);
    }, LINK_DELAY);
  }

  stop(): void {
    clearTimeout(this.#settling);
  }
}

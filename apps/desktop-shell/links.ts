export const PROTOCOL = "kvos";

/** The page needs this time after its first load before it can open a record. */
export const LINK_DELAY = 1200;

export const linkAmong = (args: readonly string[]): string | undefined =>
  args.find((text) => text.startsWith(`${PROTOCOL}://`));

/** The part of a link that names a record; empty for anything else. Windows puts a slash behind it. */
export const fragmentOf = (link: string): string =>
  link.startsWith(`${PROTOCOL}://`) ? link.slice(PROTOCOL.length + 3).replace(/^\/+|\/+$/g, "") : "";

/** Holds a link until a page can take it. Of several that wait, the latest counts. */
export class DeepLinks {
  #waiting = "";
  #ready = false;
  #settling: NodeJS.Timeout | undefined;

  /** `deliver` answers false when there is no window to take the link. */
  constructor(private readonly deliver: (fragment: string) => boolean) {}

  handle(link: string): void {
    const fragment = fragmentOf(link);
    if (fragment) this.#waiting = this.#ready && this.deliver(fragment) ? "" : fragment;
  }

  pageLoaded(): void {
    clearTimeout(this.#settling);
    this.#settling = setTimeout(() => {
      this.#ready = true;
      if (this.#waiting && this.deliver(this.#waiting)) this.#waiting = "";
    }, LINK_DELAY);
  }

  stop(): void {
    clearTimeout(this.#settling);
  }
}

import { randomBytes } from "node:crypto";
import type { Space, Store } from "../store/store";

/** What was opened from a board. The same proposal in a mail has a name of its own, and stays open. */
const FROM_BOARD = /\/assets\/((?:proposal|script)-board-[\w.~-]+)$/;

/** Pages that staff have published, by the name under which everybody opens them. */
export class Papers {
  readonly #pages: Space<string>;
  /** Where names go on whose page was closed: whoever has the old address never sees the next one. */
  readonly #moved: Space<string>;

  constructor(store: Store) {
    this.#pages = store.space("assets");
    this.#moved = store.space("assets/moved");
  }

  /** Takes the place of what stood under that name. Gives the name by which it opens. */
  publish(key: string, page: string): string {
    const name = this.#moved.get(key) ?? key;
    this.#pages.put(name, page);
    return name;
  }

  get = (name: string): string | undefined => this.#pages.get(name);

  isClosed(name: string): boolean {
    const [key = ""] = name.split("~");
    return this.#moved.has(key) && !this.#pages.has(name);
  }

  /** Closes for good what a board has led to. */
  close(addresses: Iterable<string>): void {
    for (const address of addresses) {
      const name = FROM_BOARD.exec(address)?.[1];
      if (!name || !this.#pages.has(name)) continue;
      const [key = ""] = name.split("~");
      this.#pages.remove(name);
      this.#moved.put(key, `${key}~${randomBytes(9).toString("base64url")}`);
    }
  }
}

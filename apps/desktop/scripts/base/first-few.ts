/** Keeps the first few of what it is offered, so that nobody has to put tens of thousands in order. */
export class FirstFew<T> {
  readonly items: T[] = [];
  readonly #count: number;
  readonly #isBefore: (a: T, b: T) => boolean;

  constructor(count: number, isBefore: (a: T, b: T) => boolean) {
    this.#count = count;
    this.#isBefore = isBefore;
  }

  offer(item: T): void {
    const { items } = this;
    const last = items[this.#count - 1];
    if (last && !this.#isBefore(item, last)) return;
    let at = items.length;
    while (at > 0 && this.#isBefore(item, items[at - 1] as T)) at--;
    items.splice(at, 0, item);
    if (items.length > this.#count) items.pop();
  }
}

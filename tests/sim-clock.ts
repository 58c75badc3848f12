import type { Clock } from "../apps/desktop/backend/clock";

interface Timer {
  at: number;
  order: number;
  run: () => void;
}

/** Everything that answers at once has answered when this settles. */
const settled = (): Promise<void> => new Promise((done) => setImmediate(done));

/** A clock that jumps from one event to the next, so that minutes pass in milliseconds. */
export class SimClock implements Clock {
  private time = Date.parse("2026-03-02T00:00:00Z");
  private order = 0;
  private timers: Timer[] = [];

  now = (): number => this.time;

  after = (ms: number, run: () => void): (() => void) => {
    const timer = { at: this.time + Math.max(0, ms), order: this.order++, run };
    this.timers.push(timer);
    return () => {
      this.timers = this.timers.filter((one) => one !== timer);
    };
  };

  sleep = (ms: number): Promise<void> => new Promise((done) => void this.after(ms, done));

  /** Lets time pass. */
  async pass(ms: number): Promise<void> {
    const end = this.time + ms;
    await settled();
    for (;;) {
      let next: Timer | undefined;
      for (const timer of this.timers)
        if (!next || timer.at < next.at || (timer.at === next.at && timer.order < next.order)) next = timer;
      if (!next || next.at > end) break;
      const due = next;
      this.timers = this.timers.filter((one) => one !== due);
      this.time = due.at;
      due.run();
      await settled();
    }
    this.time = end;
  }
}

/** The time of one computer. While its lid is shut nothing runs there; what came due meanwhile does so on waking. */
export class LaptopClock implements Clock {
  private wakesAt = 0;
  /** How often the lid was shut. */
  naps = 0;

  constructor(private readonly world: SimClock) {}

  now = (): number => this.world.now();

  after = (ms: number, run: () => void): (() => void) => {
    const due = (): void => {
      if (this.world.now() < this.wakesAt) cancel = this.world.after(this.wakesAt - this.world.now(), due);
      else run();
    };
    let cancel = this.world.after(ms, due);
    return () => cancel();
  };

  awake = (): Promise<void> => new Promise((done) => void this.after(0, done));

  shut(ms: number): void {
    this.naps++;
    this.wakesAt = this.world.now() + ms;
  }
}

/** Time as the client sees it. Tests and the storm bring their own. */
export interface Clock {
  /** Milliseconds from some moment on; only differences mean anything. */
  now(): number;
  /** Runs something later; gives the operation that cancels it. */
  after(ms: number, run: () => void): () => void;
}

export const wallClock: Clock = {
  // Somebody may set the computer's clock back by an hour: what waits must not wait that hour.
  now: () => performance.now(),
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
};

/** Time as the client sees it. Tests and the storm bring their own. */
export interface Clock {
  now(): number;
  /** Runs something later; gives the operation that cancels it. */
  after(ms: number, run: () => void): () => void;
}

export const wallClock: Clock = {
  now: () => Date.now(),
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
};

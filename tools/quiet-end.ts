import { afterAll } from "vitest";

/**
 * Unit tests that have a page leave timers behind: a sheet that takes the focus a moment later, a change that is sent
 * again. They would run once the page is gone, and fail whichever test is under way.
 */
if (typeof document !== "undefined") {
  const set = globalThis.setTimeout;
  const timers = new Set<ReturnType<typeof set>>();
  globalThis.setTimeout = ((...args: Parameters<typeof set>) => {
    const timer = set(...args);
    timers.add(timer);
    return timer;
  }) as typeof set;
  afterAll(() => {
    for (const timer of timers) clearTimeout(timer);
  });
}

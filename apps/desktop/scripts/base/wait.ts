export const wait = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

/** Settles once the computer has found its network again. Not every break is noticed, so `most` is enough as well. */
export const waitForLine = (most: number): Promise<void> =>
  new Promise((done) => {
    const end = (): void => {
      clearTimeout(timer);
      removeEventListener("online", end);
      done();
    };
    const timer = setTimeout(end, most);
    addEventListener("online", end);
  });

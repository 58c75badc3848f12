export const wait = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

/** What nobody sees or needs at first comes so long after a press or a draw: the picture does not wait for it. */
export const PICTURE_MS = 100;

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

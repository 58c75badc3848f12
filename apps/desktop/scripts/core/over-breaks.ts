import { BACKEND_ERROR, BackendError } from "../../backend/errors";
import { waitForLine } from "../base/wait";

/** Waits before the quiet tries that follow a break. Only a longer one is told. */
const TRIES: readonly number[] = [1_000, 4_000];
const LATER_MS = 10_000;

export const LINE_BROKEN = "연결이 끊겼어요 · 이어지면 저절로 다시 올려요";

interface Breaks {
  /** Called after each failed try, once the break is a longer one. */
  broken?: (() => void) | undefined;
  /** Nobody waits for it any more. */
  signal?: AbortSignal | undefined;
}

/** Does work again from its beginning whenever the line is back. Any other failure reaches the caller. */
export async function overBreaks<T>(work: () => Promise<T>, { broken, signal }: Breaks = {}): Promise<T> {
  for (let tries = 0; ; tries++)
    try {
      return await work();
    } catch (error) {
      const isBreak = error instanceof BackendError && error.code === BACKEND_ERROR.UNAVAILABLE;
      if (!isBreak || signal?.aborted) throw error;
      if (tries >= TRIES.length) broken?.();
      await waitForLine(TRIES[tries] ?? LATER_MS);
      if (signal?.aborted) throw error;
    }
}

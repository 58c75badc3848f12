import { BACKEND_ERROR, BackendError, serverSaid } from "../../../backend/errors";
import { waitForLine } from "../../base/wait";

/** Waits before the quiet tries that follow a break. Only a longer one is told. */
const TRIES: readonly number[] = [1_000, 4_000];
const LATER_MS = 10_000;

export const LINE_BROKEN = "연결이 끊겼어요 · 이어지면 저절로 다시 올려요";
export const SAVING_LOCKED = "지금은 저장이 잠겨 있어요";
export const SERVER_LOCKED = `${SAVING_LOCKED} · 풀리면 저절로 다시 올려요`;

/** The server takes nothing for a while. Without a server the same code says that it never will. */
export const isLocked = (error: unknown): boolean =>
  error instanceof BackendError && error.code === BACKEND_ERROR.READ_ONLY && serverSaid(error);

const isBreak = (error: unknown): boolean =>
  error instanceof BackendError && error.code === BACKEND_ERROR.UNAVAILABLE;

interface Breaks {
  /** Called with the reason after each failed try, once the break is a longer one. A locked server is told at once. */
  broken?: ((why: string) => void) | undefined;
  /** Nobody waits for it any more. */
  signal?: AbortSignal | undefined;
}

/** Does work again from its beginning whenever the line is back, or the server takes something again. Any other failure reaches the caller. */
export async function overBreaks<T>(work: () => Promise<T>, { broken, signal }: Breaks = {}): Promise<T> {
  for (let tries = 0; ; tries++)
    try {
      return await work();
    } catch (error) {
      const locked = isLocked(error);
      if (!(locked || isBreak(error)) || signal?.aborted) throw error;
      if (locked || tries >= TRIES.length) broken?.(locked ? SERVER_LOCKED : LINE_BROKEN);
      await waitForLine(TRIES[tries] ?? LATER_MS);
      if (signal?.aborted) throw error;
    }
}

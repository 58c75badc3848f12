/** For the first answer, and then for each further piece; a long but steady download never ends. */
const PATIENCE = 60_000;

/** Ends a request whose server has fallen silent. */
export async function inTime<T>(
  work: Promise<T>,
  request: AbortController,
  tooLate: () => Error,
): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => {
      const timeout = tooLate();
      fail(timeout);
      request.abort(timeout);
    }, PATIENCE);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}

/** The body as it comes. Ends the request when its reader stops early. */
export async function* piecesOf(
  response: Response,
  request: AbortController,
  tooLate: () => Error,
): AsyncGenerator<Uint8Array> {
  const reader = response.body?.getReader();
  if (!reader) return;
  try {
    for (;;) {
      const { done, value } = await inTime(reader.read(), request, tooLate);
      if (done) return;
      yield value;
    }
  } finally {
    request.abort();
  }
}

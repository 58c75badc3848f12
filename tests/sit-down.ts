import { vi } from "vitest";
import { ApiBackend } from "../apps/desktop/backend/api-adapter";
import { readAnew } from "../apps/desktop/scripts/core/records/save";
import { server } from "../apps/desktop/scripts/core/server";
import { COLLECTIONS, S } from "../apps/desktop/scripts/core/store";
import { settleLeft } from "../apps/desktop/scripts/domain/trash/settle";
import type { createServer } from "../company-server/server";
import { newPage } from "./new-page";

/** Somebody signs in to the page's own modules, in the process of a test. Nothing has been read yet. */
export async function signIn(company: ReturnType<typeof createServer>, person: string): Promise<void> {
  newPage();
  const { token } = company.controls.openSession(person);
  server.client = await new ApiBackend({
    config: { baseUrl: "http://localhost", workspace: "kovarin" },
    getToken: () => token,
    // Nothing is followed here, and such a stream would never end.
    fetchImpl: (async (url: string, init: RequestInit) =>
      url.endsWith("/events")
        ? new Response(null, { status: 404 })
        : company.app.request(url, init)) as typeof fetch,
  }).connect();
  S.me = person;
}

export const readAll = () => Promise.all(COLLECTIONS.map(readAnew));

/** The same, with everything before their eyes. */
export async function sitDown(...who: Parameters<typeof signIn>): Promise<void> {
  await signIn(...who);
  await readAll();
}

/** Lets a new window find out what became of the last one's deletes, which may arrive late. */
export async function settleLast(): Promise<void> {
  vi.useFakeTimers();
  const settled = settleLeft();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  await settled;
}

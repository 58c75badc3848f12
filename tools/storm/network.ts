import { entityByName } from "../../contracts/registry";
import type { Fate, Sent } from "../../tests/office";
import type { Chance } from "./chance";

export type Weather = "calm" | "slow" | "rough" | "gone";

/** A write without a version that arrives much later wins over everything since; nobody can help that. */
function mayBeLate({ method, path }: Sent): boolean {
  const [, , name = "", , deed] = path.split("/");
  return method !== "GET" && !deed && entityByName.get(name)?.versioned === true;
}

/** What a network in this weather does with a request. */
export function fateOf(request: Sent, weather: Weather, chance: Chance): Fate {
  const slow = weather === "slow" ? 2_500 : 120;
  const [delay, back] = [5 + chance.upTo(slow), 5 + chance.upTo(slow)];
  if (weather === "gone") return { delay, lose: "request" };
  if (weather !== "rough" || request.path === "/events") return { delay, back };
  const fate = chance.weigh({
    fine: 6,
    lost: 1,
    reply: 2,
    again: request.method === "GET" ? 0 : 1,
    late: mayBeLate(request) ? 1 : 0,
    error: 1,
    broken: 1,
    busy: 1,
    proxy: 1,
    refused: request.method === "GET" ? 0 : 0.3,
    stopped: request.method === "GET" ? 0 : 0.5,
  });
  const fates: Record<typeof fate, Fate> = {
    fine: { delay, back },
    lost: { delay, lose: "request" },
    reply: { delay, lose: "reply" },
    again: { delay, back, again: true },
    // The page has given up waiting by then.
    late: { delay: 16_000 + delay },
    error: { delay, status: 500 },
    broken: { delay, status: 500, after: true },
    busy: { delay, status: 503, code: "backend/unavailable" },
    refused: { delay, status: 403, code: "backend/forbidden" },
    // A gateway with rules of its own.
    stopped: { delay, status: 403, html: true },
    proxy: { delay, status: 502, html: true, after: chance.happens(0.3) },
  };
  return fates[fate];
}

import { expect, test } from "vitest";
import { SimClock } from "../../../tests/sim-clock";
import { ApiBackend } from "./api-adapter";
import { changesBehind, type News } from "./history";

const HELLO = ":\n\n";
const OPENED = Date.parse("2026-03-02T09:00:00Z");

/** What the server tells of a change, so many seconds after somebody has asked. */
const change = (seq: number, entityId: string, op = "u", seconds = -60, entity = "proposals"): string => {
  const at = new Date(OPENED + seconds * 1_000).toISOString();
  return `id: ${seq}\nevent: change\ndata: ${JSON.stringify({ seq, entity, entityId, op, version: seq, at })}\n\n`;
};
const CHANGES = [change(8, "a"), change(9, "b", "d"), change(10, "a"), change(11, "t", "u", -60, "tasks")];

/** Asks a server that answers with these pieces, each so many milliseconds after the one before. */
async function ask(
  pieces: readonly string[],
  { place = "7", apart = 100, ends = false } = {},
): Promise<News> {
  const clock = new SimClock();
  const fetchImpl = async (_: unknown, { signal }: RequestInit) => {
    const body = new ReadableStream({
      async start(controller) {
        signal?.addEventListener("abort", () => controller.error(signal.reason));
        for (const piece of pieces) {
          await clock.sleep(apart);
          if (signal?.aborted) return;
          controller.enqueue(new TextEncoder().encode(piece));
        }
        if (ends) controller.close();
      },
    });
    return new Response(body, { headers: { Date: new Date(OPENED).toUTCString() } });
  };
  const config = { baseUrl: "http://company.example", workspace: "kovarin" };
  const api = new ApiBackend({ config, getToken: () => "t", clock, fetchImpl: fetchImpl as typeof fetch });
  const news = changesBehind(api, "proposals", place);
  await clock.pass(60_000);
  return news;
}

test("after a break the server names what has changed since, also where it is never silent", async () => {
  const changes = new Map([
    ["a", 10],
    ["b", null],
  ]);
  expect(await ask([HELLO, ...CHANGES])).toEqual({ place: "11", changes });
  const asWindows = CHANGES.map((text) => text.replaceAll("\n", "\r\n"));
  expect(await ask([HELLO, ...asWindows])).toEqual({ place: "11", changes });
  expect(await ask([HELLO])).toEqual({ place: "7", changes: new Map() });
  const now = Array.from({ length: 50 }, (_, at) => change(12 + at, "t", "u", 2 + at, "tasks"));
  expect(await ask([HELLO, ...CHANGES, ...now], { apart: 1_000 })).toEqual({ place: "12", changes });
});

test("a change whose version is not named is no delete", async () => {
  const { changes } = await ask([HELLO, change(8, "a").replace('"version":8,', "")]);
  expect(changes?.get("a")).toBeGreaterThan(0);
});

test.each([
  ["the history between is no longer kept", [HELLO, "id: 90\nevent: reset\ndata: {}\n\n"], {}, "90"],
  ["the stream ends by itself", [HELLO, ...CHANGES], { ends: true }, "11"],
  ["a guest network answers instead", ["<h1>Welcome</h1>"], { ends: true }, "7"],
  ["a gateway holds back what is told", [], {}, "7"],
  ["the line stops in the middle of a word", [HELLO, change(8, "a"), change(9, "b").slice(0, 30)], {}, "8"],
  ["weeks of changes take too long", Array(50).fill(change(8, "a")), { apart: 1_000 }, "8"],
  ["somebody asks for the first time", [HELLO, change(8, "a")], { place: "" }, "8"],
])("nobody can say what has changed where %s", async (_, pieces, options, place) => {
  expect(await ask(pieces, options)).toEqual({ place, changes: undefined });
});

/*
 * Runs download against a temporary folder and a fetch that answers from memory, so each case
 * turns on what lies in model.part and on the Range header sent. The helper fetched notes each
 * request's range in ranges, which starts empty for each test along with a new folder.
 */
import { createHash } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { download } from "./download";

const WHOLE = "0123456789";
const file = {
  name: "model",
  url: "https://files.test/model",
  bytes: WHOLE.length,
  sha256: createHash("sha256").update(WHOLE).digest("hex"),
};

let folder: string;
let ranges: (string | null)[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "kvos-download-"));
  ranges = [];
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const fetched = (answer: () => Response) =>
  download(file, join(folder, "model"), "모델", {
    tell() {},
    fetch: async (_, init) => {
      ranges.push(new Headers(init?.headers).get("range"));
      return answer();
    },
  });

it.each([
  ["goes on where it was", "01234", () => new Response("56789", { status: 206 }), "bytes=5-"],
  ["begins again where the server does", "xxxxx", () => new Response(WHOLE), "bytes=5-"],
  ["begins again when too much is there", `${WHOLE}0`, () => new Response(WHOLE), null],
])("%s", async (_, part, answer, range) => {
  writeFileSync(join(folder, "model.part"), part);
  await fetched(answer);
  expect(readFileSync(join(folder, "model"), "utf8")).toBe(WHOLE);
  expect(readdirSync(folder)).toEqual(["model"]);
  // The file is now valid, so this second call sends no request and ranges keeps its single entry.
  await fetched(answer);
  expect(ranges).toEqual([range]);
});

it("ends when nothing has come for a minute, and keeps what has", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  let stands = () => {};
  const standing = new Promise<void>((done) => {
    stands = done;
  });
  const pieces = ["012"];
  const body = new ReadableStream({
    pull(stream) {
      const piece = pieces.shift();
      if (piece) return stream.enqueue(Buffer.from(piece));
      // A pull after the last piece means that "012" has been read; the promise that never settles
      // then holds the body open in silence.
      stands();
      return new Promise(() => {});
    },
  });
  // The rejection is awaited from here on, before the clock moves, so it never goes unhandled.
  const outcome = expect(fetched(() => new Response(body))).rejects.toThrow(
    "모델 다운로드 실패(연결이 느려요)",
  );
  await standing;
  // Reading a piece comes before writing it, so the minute passes only once the three bytes are on
  // disk.
  await vi.waitFor(() => expect(readFileSync(join(folder, "model.part"), "utf8")).toBe("012"));
  await vi.advanceTimersByTimeAsync(60_000);
  await outcome;
  expect(readFileSync(join(folder, "model.part"), "utf8")).toBe("012");
});

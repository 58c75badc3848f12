import { invalid } from "../errors";
import type { Call } from "../http";

/** A field of a form. Its content has to be read before the next one comes. */
interface FormPart {
  name: string;
  isFile: boolean;
  type: string;
  content: AsyncIterable<Uint8Array>;
}

/** The longest text that a field beside the files may hold. */
const TEXT_MAX = 10_000;

/** The fields of a multipart form as they arrive: a large file is never held in memory. */
export async function* formParts(c: Call): AsyncGenerator<FormPart> {
  const type = c.req.header("Content-Type") ?? "";
  const boundary = /^multipart\/form-data\b.*;\s*boundary="?([^";]+)/i.exec(type)?.[1];
  if (!boundary || !c.req.raw.body) throw invalid("본문이 올바른 multipart 양식이 아닙니다.");
  const source = c.req.raw.body[Symbol.asyncIterator]();
  // The first boundary may stand without the line break that belongs to every other.
  let rest = Buffer.from("\r\n");

  const more = async () => {
    const { value, done } = await source.next().catch(() => ({ value: undefined, done: true }));
    if (done || !value) throw invalid("본문을 끝까지 받지 못했습니다.");
    rest = Buffer.concat([rest, value]);
  };
  /** Everything up to a mark, which is left out. */
  async function* until(mark: string): AsyncGenerator<Buffer> {
    for (;;) {
      const at = rest.indexOf(mark);
      // The mark may have begun at the end of what is here.
      const sure = at < 0 ? Math.max(0, rest.length - Buffer.byteLength(mark) + 1) : at;
      const before = rest.subarray(0, sure);
      rest = rest.subarray(at < 0 ? sure : at + Buffer.byteLength(mark));
      if (before.length > 0) yield before;
      if (at >= 0) return;
      await more();
    }
  }

  const delimiter = `\r\n--${boundary}`;
  for await (const _ of until(delimiter));
  for (;;) {
    while (rest.length < 2) await more();
    if (rest.subarray(0, 2).toString() === "--") return;
    const head = await textOf(until("\r\n\r\n"));
    yield {
      name: /;\s*name="([^"]*)"/i.exec(head)?.[1] ?? "",
      isFile: /;\s*filename\*?=/i.test(head),
      type: /^content-type:\s*(.+?)\s*$/im.exec(head)?.[1] ?? "",
      content: until(delimiter),
    };
  }
}

/** The text of a field. */
export async function textOf(content: AsyncIterable<Uint8Array>): Promise<string> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of content) {
    length += piece.length;
    if (length <= TEXT_MAX) pieces.push(piece);
  }
  if (length > TEXT_MAX) throw invalid("양식의 글이 너무 깁니다.");
  return Buffer.concat(pieces).toString();
}

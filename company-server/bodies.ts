import { Busboy, type BusboyInstance } from "@fastify/busboy";
import type { Company } from "./company";
import { invalid } from "./errors";
import { type Call, written } from "./http";

/**
 * What comes in, and how much of it. Nobody can fill the memory: a body is held up to the limit that its purpose has, and
 * the rest is let go as it arrives.
 */

const KB = 1024;
const MB = 1024 * KB;
/** A few words: who signs in, or which of some choices it is. */
export const SHORT_LIMIT = 16 * KB;
/** What somebody types, and commands. */
const TYPED_LIMIT = MB;
/** Records, documents and what the assistant is asked about carry pictures: a large proposal has a hundred. */
export const RECORD_LIMIT = 40 * MB;
/** For commands that carry files in their JSON. */
export const FILES_LIMIT = 40 * MB;
/** The proxy in front of the server lets nothing larger through. */
export const UPLOAD_LIMIT = 100 * MB;

const DEPTH_MAX = 200;
const VALUES_MAX = 20_000;
/** A board has a few fields for each of its rounds. */
const FIELDS_MAX = 2100;
const FIELD_NAME_MAX = 200;

const inWords = (limit: number): string =>
  limit < MB
    ? "너무 깁니다. 조금 줄여 주세요."
    : `너무 큽니다. 모두 합쳐 ${limit / MB}MB까지 보낼 수 있어요.`;
const brokenOff = () => invalid("보낸 내용이 끝까지 오지 못했어요. 다시 보내 주세요.");

/** Hands on a body piece by piece up to the limit, and refuses a longer one once it has arrived. */
async function* within(c: Call, limit: number): AsyncGenerator<Uint8Array> {
  let size = 0;
  try {
    for await (const piece of c.req.raw.body ?? []) {
      size += piece.length;
      if (size <= limit) yield piece;
    }
  } catch {
    throw brokenOff();
  }
  if (size > limit) throw invalid(inWords(limit));
}

/** Takes what is left of a body. Cut off while sending, nobody would read the answer. */
export async function readToEnd(c: Call): Promise<void> {
  const { body, bodyUsed } = c.req.raw;
  if (!body || bodyUsed) return;
  try {
    for await (const _ of body);
  } catch {
    // Whoever has gone needs no answer.
  }
}

export async function readJson(c: Call, limit = TYPED_LIMIT): Promise<unknown> {
  const pieces: Uint8Array[] = [];
  for await (const piece of within(c, limit)) pieces.push(piece);
  const body = Buffer.concat(pieces);
  if (isEndless(body)) throw invalid("한 번에 보낸 항목이 너무 많아요. 나눠서 보내 주세요.");
  const text = body.toString();
  c.req.bodyCache.text = text;
  try {
    return JSON.parse(text);
  } catch {
    throw invalid("보낸 내용을 읽지 못했어요. 앱을 새로고침한 뒤 다시 해 주세요.");
  }
}

const signOf = (text: string): number => text.charCodeAt(0);
const [QUOTE, BACKSLASH, COMMA] = [signOf('"'), signOf("\\"), signOf(",")];
const OPENING = ["[", "{"].map(signOf);
const CLOSING = ["]", "}"].map(signOf);

/** Where the text that begins there ends. */
function endOfText(json: Buffer, start: number): number {
  for (let at = start; ; ) {
    at = json.indexOf(QUOTE, at + 1);
    if (at < 0) return json.length;
    let before = at;
    while (json[before - 1] === BACKSLASH) before--;
    if ((at - before) % 2 === 0) return at;
  }
}

/**
 * Whether JSON holds more values, or deeper ones, than anything the company keeps. To read and check such ones takes
 * minutes: so they are counted first.
 */
function isEndless(json: Buffer): boolean {
  let [values, depth] = [0, 0];
  for (let at = 0; at < json.length; at++) {
    const sign = json[at] as number;
    if (sign === QUOTE) at = endOfText(json, at);
    else if (sign === COMMA) values++;
    else if (OPENING.includes(sign)) depth++;
    else if (CLOSING.includes(sign)) depth--;
    if (values > VALUES_MAX || depth > DEPTH_MAX) return true;
  }
  return false;
}

/** Answers a command, whose body has been read, once per idempotency key. */
export async function answerOnce(c: Call, company: Company, work: () => unknown): Promise<Response> {
  const request = `${c.req.method} ${c.req.path} ${await c.req.text()}`;
  const reply = company.once.run(c.get("principal"), c.req.header("Idempotency-Key"), request, () =>
    JSON.stringify(work()),
  );
  return written(c, reply);
}

/** A file of a form, as it arrives. */
export interface ComingFile {
  /** The name of its field. */
  field: string;
  name: string;
  type: string;
  content: AsyncIterable<Uint8Array>;
  /** Known once the content has been read: there was more than the file may hold. */
  isCut(): boolean;
}

interface FormOptions {
  /** Of the whole body. */
  limit?: number;
  fileMax?: number;
  filesMax?: number;
  /** Takes each file. Without it they are let go. */
  take?: (file: ComingFile) => Promise<void>;
}

/**
 * A form as browsers send it. In place of its files stand empty ones of the same name. What was typed is remembered for
 * the page of a form that is refused, also where the rest was too large.
 */
export async function readForm(
  c: Call,
  { limit = TYPED_LIMIT, fileMax = 0, filesMax = 10, take }: FormOptions = {},
): Promise<FormData> {
  const form = new FormData();
  const fail = () => invalid("양식을 읽지 못했어요. 페이지를 새로 열어 다시 보내 주세요.");
  let parser: BusboyInstance;
  try {
    parser = new Busboy({
      headers: { "content-type": c.req.header("Content-Type") ?? "" },
      isPartAFile: (_field, _type, name) => name !== undefined,
      limits: {
        fieldNameSize: FIELD_NAME_MAX,
        fieldSize: TYPED_LIMIT,
        fields: FIELDS_MAX,
        fileSize: fileMax,
        files: filesMax,
        headerPairs: 20,
        headerSize: 8 * KB,
      },
    });
  } catch {
    throw fail();
  }
  c.set("typed", form);

  let typed = 0;
  const faults: unknown[] = [];
  const taken: Promise<void>[] = [];
  // A malformed form may have fields without a name.
  parser.on("field", (field = "", text, isNameCut, isCut) => {
    typed += text.length;
    if (isNameCut || isCut || typed > TYPED_LIMIT) faults.push(invalid(inWords(SHORT_LIMIT)));
    else form.append(field, text);
  });
  parser.on("fieldsLimit", () => faults.push(fail()));
  parser.on("filesLimit", () => faults.push(invalid(`파일은 ${filesMax}개까지 보낼 수 있습니다.`)));
  parser.on("file", (field = "", content, name, _, type) => {
    form.append(field, new File([], name));
    // A reader that stops early must not destroy the stream: all that follows in the form would wait.
    const pieces = content.iterator({ destroyOnReturn: false });
    const work = take?.({ field, name, type, content: pieces, isCut: () => content.truncated });
    content.on("error", () => {});
    taken.push(
      Promise.resolve(work)
        .catch((error) => void faults.push(error))
        .finally(() => content.resume()),
    );
  });
  let isOver = false;
  const ended = new Promise<void>((done) => {
    parser.on("finish", done);
    parser.on("error", () => {
      isOver = true;
      faults.push(brokenOff());
      done();
    });
  });
  try {
    for await (const piece of within(c, limit))
      if (!isOver) await Promise.race([ended, new Promise((next) => parser.write(piece, next))]);
  } catch (error) {
    faults.unshift(error);
  }
  parser.end();
  await ended;
  await Promise.all(taken);
  if (faults.length) throw faults[0];
  return form;
}

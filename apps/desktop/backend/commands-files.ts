import { type ApiBackend, MEGABYTE_MS, requestId } from "./api-adapter";
import { publicAddress } from "./commands-public";
import { BACKEND_ERROR, BackendError, backendErrorFromHttp } from "./errors";
import { turns } from "./turns";

/** An upload may take long, but not stand still. */
const STALL_MS = 60_000;
/** The server's limit, a little below that of the proxy in front of it. */
export const LARGEST = 95 * 1024 * 1024;
/** A browser keeps six connections to a server: one follows what colleagues change, and records need theirs. */
const inTurn = turns(3);
export const FILE_CHANGED = "그 사이 옮겼거나 고친 파일이에요 · 다시 골라 주세요";
const MAGAZINE_TYPES = /^(?:video\/|image\/(?:jpeg|png|webp|gif|avif)\b)/i;

export type OnProgress = (share: number) => void;
/** Bytes that have come, of how many; 0 where the server does not say. */
type OnArrival = (come: number, total: number) => void;

interface NewObject {
  name: string;
  data: BlobPart;
  type: string;
}

interface StoredObject {
  id: string;
  url?: string;
}

const clean = (value: unknown, otherwise: string, length: number, kept = /[^A-Za-z0-9._-]/g): string =>
  String(value || otherwise)
    .replace(kept, "_")
    .slice(0, length);

/** Documents made here come without an extension, picked files with their own. */
function documentName(fileName: string, type: string): string {
  const name = clean(fileName, "file", 80, /[^A-Za-z0-9._\-가-힣]/g);
  const extension = type.startsWith("application/pdf") ? ".pdf" : type.startsWith("text/html") ? ".html" : "";
  return name.toLowerCase().endsWith(extension) ? name : name + extension;
}

const invalid = (operation: string, message: string): BackendError =>
  new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, { operation, message, provider: "api" });

const parse = (text: string): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    return text ? { message: text.slice(0, 500) } : null;
  }
};

/** By `XMLHttpRequest`: `fetch` does not tell how much has been sent. */
function send(api: ApiBackend, form: FormData, operation: string, onProgress?: OnProgress): Promise<unknown> {
  const token = api.tokenFor(operation);
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    let calm = () => {};
    const alive = (more = 0) => {
      calm();
      calm = api.clock.after(STALL_MS + more, () => request.abort());
    };
    const lost = () => reject(new BackendError(BACKEND_ERROR.UNAVAILABLE, { operation, provider: "api" }));
    request.upload.onprogress = ({ loaded, total }) => {
      alive();
      if (total) onProgress?.(loaded / total);
    };
    // A virus scanner takes a file whole before it sends it on, and nothing is heard of that.
    request.upload.onload = ({ total }) => alive((total / 1_000_000) * MEGABYTE_MS);
    request.onprogress = () => alive();
    request.onerror = request.onabort = lost;
    request.onload = () => {
      const { status, responseText } = request;
      const payload = parse(responseText);
      // The sign-in page of a guest network says 200 as well, and nothing was stored then.
      const isPage = responseText.trimStart().startsWith("<");
      if (status >= 200 && status < 300 && !isPage) return resolve(payload);
      const error = backendErrorFromHttp(status, payload, operation, { sent: true });
      reject(api.surfaceAuthRequired(error, token));
    };
    request.onloadend = () => calm();
    request.open("POST", `${api.baseUrl}${api.wsPath("/objects")}`);
    request.setRequestHeader("Accept", "application/json");
    request.setRequestHeader("Authorization", `Bearer ${token}`);
    request.setRequestHeader("X-Request-Id", requestId());
    alive();
    request.send(form);
  });
}

/** What a browser says to a chosen file that was moved or written into since: it reads none of it any more. */
const faultIn = (file: Blob): Promise<string> =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => "",
      ({ name }: Error) => name,
    );
export const isReadable = async (file: Blob): Promise<boolean> => !(await faultIn(file));

/**
 * A stored file as it may open in a window of the page's own origin. Some come from people outside the company:
 * scripts in them would act in the name of whoever opens them.
 */
export async function inert(file: Blob): Promise<Blob> {
  const type = file.type.toLowerCase();
  if (/^text\/html\b/.test(type)) {
    const text = await file.text();
    const start = /^\s*(?:<!doctype[^>]*>)?/i.exec(text)?.[0] ?? "";
    const rule = `<meta http-equiv="Content-Security-Policy" content="script-src 'none'; object-src 'none'; frame-src 'none'; base-uri 'none'">`;
    return new Blob([start, rule, text.slice(start.length)], { type: "text/html;charset=utf-8" });
  }
  // Without a type the browser would guess one from the content. Of a drawing, nobody wants to read the source.
  if (!type || type.startsWith("image/svg")) return new Blob([file], { type: "application/octet-stream" });
  return /\b(?:xml|xhtml|javascript)\b/.test(type) ? new Blob([file], { type: "text/plain" }) : file;
}

/** Files of the company: documents that only colleagues open, and the magazine's public media. */
export function fileCommands(api: ApiBackend) {
  const opened = new Map<string, Promise<string>>();

  async function upload(
    visibility: "internal" | "public",
    { name, data, type }: NewObject,
    operation: string,
    onProgress?: OnProgress,
  ): Promise<StoredObject> {
    const file = new Blob([data], { type });
    // Before a minute of sending, not after it.
    if (file.size > LARGEST) throw invalid(operation, "95MB를 넘는 파일은 올릴 수 없어요");
    const form = new FormData();
    form.append("visibility", visibility);
    form.append("name", name);
    form.append("file", file, name.split("/").at(-1));
    // Sending it would look like a broken line, and be tried for ever.
    if (await faultIn(file)) throw invalid(operation, FILE_CHANGED);
    const reply = (await inTurn(() =>
      send(api, form, operation, onProgress),
    )) as Partial<StoredObject> | null;
    // Another program was still writing it: only a part has arrived. What was moved since has arrived whole.
    if ((await faultIn(file)) === "NotReadableError") throw invalid(operation, FILE_CHANGED);
    if (!reply?.id)
      throw new BackendError(BACKEND_ERROR.INTERNAL, {
        operation,
        message: "업로드 응답에 오브젝트 id 가 없습니다.",
        provider: "api",
      });
    return { ...reply, id: String(reply.id) };
  }

  async function publish(file: NewObject, operation: string, onProgress?: OnProgress): Promise<string> {
    const { url } = await upload("public", file, operation, onProgress);
    return url ? String(url) : publicAddress(api, file.name);
  }

  async function download(path: string, onArrival?: OnArrival): Promise<string> {
    const { response } = await api.request(api.wsPath(`/objects/${encodeURIComponent(path)}/download`), {
      operation: "objects.download",
      raw: true,
    });
    const total = Number(response.headers.get("Content-Length"));
    const parts: Uint8Array<ArrayBuffer>[] = [];
    let come = 0;
    const reader = response.body?.getReader();
    for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
      parts.push(part.value);
      come += part.value.length;
      onArrival?.(come, total);
    }
    const file = new Blob(parts, { type: response.headers.get("Content-Type") ?? "" });
    return URL.createObjectURL(await inert(file));
  }

  return {
    /** Gives the id under which records keep the document and `fileURL` opens it. */
    async internalUpload(
      folder: string,
      fileName: string,
      body: Blob | string,
      contentType?: string,
      onProgress?: OnProgress,
    ): Promise<string> {
      const type = contentType || (body instanceof Blob ? body.type : "text/html; charset=utf-8");
      const name = `${clean(folder, "doc", 40)}/${documentName(fileName, type)}`;
      const stored = await upload(
        "internal",
        { name, data: body, type },
        "objects.upload:internal",
        onProgress,
      );
      return stored.id;
    },

    /** An address for this window alone: the download needs the sign-in. */
    async fileURL(path: string | null | undefined, onArrival?: OnArrival): Promise<string> {
      const wanted = String(path ?? "");
      if (!wanted) throw invalid("objects.download", "자료 경로가 없습니다");
      if (wanted.includes("..")) throw invalid("objects.download", "열 수 없는 경로입니다");
      let address = opened.get(wanted);
      if (!address) {
        address = download(wanted, onArrival);
        opened.set(wanted, address);
        address.catch(() => opened.delete(wanted));
      }
      return address;
    },

    async magazineUpload(
      issueId: string,
      fileName: string,
      data: Blob,
      contentType?: string,
      onProgress?: OnProgress,
    ): Promise<string> {
      const operation = "objects.upload:magazine";
      const issue = clean(issueId, "", 60);
      if (!issue) throw invalid(operation, "발행 번호가 없습니다");
      const type = contentType || data.type;
      if (!MAGAZINE_TYPES.test(type))
        throw invalid(operation, "지원하는 영상·래스터 이미지 파일만 올릴 수 있어요");
      const name = `magazine/${issue}/${clean(fileName, "file", 80)}`;
      return publish({ name, data, type }, operation, onProgress);
    },

    magazinePublishFeed: (feed: object): Promise<string> =>
      publish(
        {
          name: "magazine/feed.json",
          data: JSON.stringify(feed),
          type: "application/json; charset=utf-8",
        },
        "objects.upload:feed",
      ),
  };
}

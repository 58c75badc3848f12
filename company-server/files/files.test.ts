/*
 * Tests uploads and downloads through the app's own request function, without opening a port.
 * `office` makes a server and the helpers that act as a given staff member. The first suite checks
 * who may open a file as records come to name it, and its tests share one server and its state.
 * The second works on a real directory, sending forms in pieces to check that bytes survive and
 * that refused uploads leave nothing behind.
 */
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, describe, expect, it } from "vitest";
import { createServer } from "../server";

const [PM, HARIN, TAERIN, NO_CRM] = ["100001", "100005", "100006", "100020"];

function office(data?: string) {
  const server = createServer({ data });
  const { controls, app } = server;
  const as = (staffId: string, path: string, init: RequestInit = {}) => {
    const headers = { Authorization: `Bearer ${controls.openSession(staffId).token}`, ...init.headers };
    return app.request(`/v1/workspaces/kovarin${path}`, { ...init, headers });
  };
  const upload = async (staffId: string, content: string, name = "contracts/계약서.pdf") => {
    const body = new FormData();
    body.set("visibility", "internal");
    body.set("name", name);
    body.set("file", new File([content], "계약서.pdf", { type: "application/pdf" }));
    return (await (await as(staffId, "/objects", { method: "POST", body })).json()).id as string;
  };
  // The id is encoded because one test asks by name, and the slash in `contracts/계약서.pdf` would
  // otherwise split the path into more segments than the route takes.
  const open = async (staffId: string, id: string) =>
    (await as(staffId, `/objects/${encodeURIComponent(id)}/download`)).status;
  return { ...server, as, upload, open };
}

describe("stored files", () => {
  const { controls, upload, open } = office();
  const entry = { id: "contract-pdf", type: "file", name: "계약서.pdf", pmOnly: true } as const;

  // The entry is seeded twice under one id, the second time with another path, so `first` is a
  // copy that the newer seed no longer names. It has to stay closed all the same.
  it("opens a confidential contract, its first copy and a licence for those alone who may read them", async () => {
    const first = await upload(PM, "처음");
    await controls.seed("files", [{ ...entry, path: first }], PM);
    const second = await upload(PM, "다시");
    await controls.seed("files", [{ ...entry, path: second }], PM);
    const licence = (await controls.requestAs(PM, "GET", "/records/inquiries/inq-001")).body.attachments[0];

    const known = [first, second, licence.legacyPath];
    expect(await Promise.all(known.map((id) => open(PM, id)))).toEqual([200, 200, 200]);
    expect(await Promise.all(known.map((id) => open(NO_CRM, id)))).toEqual([404, 404, 404]);
    expect(await open(NO_CRM, "contracts/계약서.pdf")).toBe(404);

    // Nor does it open through an entry of one's own.
    for (const id of known) {
      // Both halves count: the change is refused, and the file is still closed afterwards.
      const own = await controls.requestAs(NO_CRM, "PATCH", "/records/files/file-001", { path: id });
      expect([own.status, await open(NO_CRM, id)]).toEqual([403, 404]);
    }
  });

  it("keeps an upload to the person who made it until a record names it", async () => {
    const id = await upload(HARIN, "초안");
    // Even the PM gets 404 here: as long as no record names the file, having uploaded it is what
    // opens an internal one.
    expect([await open(HARIN, id), await open(TAERIN, id), await open(PM, id)]).toEqual([200, 404, 404]);
    expect((await controls.requestAs(HARIN, "PATCH", "/records/files/file-002", { path: id })).status).toBe(
      200,
    );
    expect([await open(TAERIN, id), await open(PM, id)]).toEqual([200, 200]);
  });
});

describe("uploads", () => {
  const data = mkdtempSync(join(tmpdir(), "company-"));
  const { as, open, close } = office(data);
  afterAll(() => {
    close();
    rmSync(data, { recursive: true });
  });

  /** A form that arrives in pieces of a few bytes, as a network may cut it. */
  const send = (parts: string[], size: number, end = "\r\n--mark--") => {
    // Each part opens with its own boundary line, and `end` closes the form. An empty `end` makes
    // a body that stops in the middle of its last part.
    const text = new TextEncoder().encode(parts.map((part) => `--mark\r\n${part}`).join("\r\n") + end);
    let at = 0;
    const body = new ReadableStream({
      pull(controller) {
        if (at >= text.length) return controller.close();
        controller.enqueue(text.slice(at, at + size));
        at += size;
      },
    });
    // A stream brings no content type of its own, so the boundary is declared by hand and must
    // match the `--mark` lines. Node also demands `duplex: "half"` for a request whose body is a
    // stream.
    const headers = { "Content-Type": "multipart/form-data; boundary=mark" };
    return as(HARIN, "/objects", { method: "POST", body, headers, duplex: "half" } as RequestInit);
  };
  const field = (name: string, value: string) =>
    `Content-Disposition: form-data; name="${name}"\r\n\r\n${value}`;
  const file = (content: string) =>
    `Content-Disposition: form-data; name="file"; filename="가.txt"\r\nContent-Type: text/plain\r\n\r\n${content}`;
  // Holds what a parser could mistake for structure: the beginning of a boundary, the empty line
  // that ends a part's headers, and two dashes. All of it has to come back as content.
  const content = "가나\r\n--mar\r\n\r\n--\r\n다";

  // One byte at a time cuts every boundary and every Korean letter apart, 7 cuts them at shifting
  // places, and 100,000 sends the whole form at once.
  it.each([1, 7, 100_000])(
    "keeps every byte of a file that comes %i at a time, wherever it stands",
    async (size) => {
      const reply = await send(
        [file(content), field("visibility", "internal"), field("name", "doc/가.txt")],
        size,
      );
      const { id } = await reply.json();
      const back = await as(HARIN, `/objects/${id}/download`);
      expect([await back.text(), back.headers.get("Content-Type")]).toEqual([content, "text/plain"]);
      // Each of these letters takes three bytes in UTF-8, so 가 fills bytes 0 to 2 and 나 bytes 3 to
      // 5. The end of a range is included.
      const part = await as(HARIN, `/objects/${id}/download`, { headers: { Range: "bytes=3-5" } });
      expect([part.status, await part.text()]).toEqual([206, "나"]);
    },
  );

  it("leaves nothing of an upload that was refused or broke off", async () => {
    const before = readdirSync(join(data, "uploads"));
    const parts = [field("visibility", "internal"), field("name", "doc/가.txt"), file(content)];
    // In turn: a file without the other fields, a name that climbs out of its folder, a body that
    // ends inside the file, and one that ends in a field after the complete file. In the last case
    // the content has already arrived when the upload fails.
    const refused = [
      await send([file(content)], 50),
      await send([field("visibility", "internal"), field("name", "../가"), file(content)], 50),
      await send(parts, 50, ""),
      await send([...parts, field("more", "")], 50, ""),
    ];
    expect(refused.map(({ status }) => status)).toEqual([400, 400, 400, 400]);
    expect(readdirSync(join(data, "uploads"))).toEqual(before);
    expect(await open(PM, "..")).toBe(404);
  });
});

/*
 * Registers the upload and the download of stored files, holding each file in memory as a whole.
 * An upload is parsed and checked completely before anything is stored, then record and content go
 * in within one write. A download looks up the record, asks `canOpen` and only then fetches the
 * content.
 */
import { newId } from "../contracts";
import type { Company } from "./company";
import { invalid, notFound } from "./errors";
import { type App, checkSize, UPLOAD_LIMIT } from "./http";
import { addressOf, checkPublish, publicFile } from "./published";
import { canOpen } from "./stored-files";

const FILE_MAX = 95 * 1024 * 1024;

/** Uploads and downloads of the file box, the documents of advertisers and the magazine's media. */
export function fileRoutes(workspace: App, company: Company): void {
  const { store } = company;
  const { files } = company.spaces;

  workspace.post("/objects", async (c) => {
    await checkSize(c, UPLOAD_LIMIT);
    const { visibility, name, file } = await c.req.parseBody().catch(() => {
      throw invalid("본문이 올바른 multipart 양식이 아닙니다.");
    });
    if (visibility !== "internal" && visibility !== "public")
      throw invalid("visibility: internal 또는 public");
    // Refuses `..` as a whole path segment only: `a/../b` fails, while `a..b` passes.
    if (typeof name !== "string" || !name || name.length > 200 || name.split("/").includes(".."))
      throw invalid("name: 올바르지 않은 이름입니다.");
    if (visibility === "public") checkPublish(company, c.get("principal"), name);
    if (!(file instanceof File)) throw invalid("file: 파일이 없습니다.");
    if (file.size > FILE_MAX) throw invalid("95MB를 넘는 파일은 올릴 수 없어요");
    const content = new Uint8Array(await file.arrayBuffer());

    // Publishing under a name that is public already keeps its id, so record and content are
    // replaced in place. Internal files get a new id even when names repeat.
    const id = (visibility === "public" && publicFile(company, name)?.id) || newId();
    store.write(() => {
      const by = c.get("principal").staffId;
      files.put(id, { id, name, visibility, type: file.type || "application/octet-stream", by });
      store.putFile(id, content);
    });
    return c.json(visibility === "public" ? { id, url: addressOf(c, name) } : { id });
  });

  workspace.get("/objects/:id/download", (c) => {
    const file = files.get(c.req.param("id"));
    // An unknown id and a file closed to this person give the same answer, so the reply does not
    // tell that the file exists.
    if (!file || !canOpen(company, c.get("principal"), file)) throw notFound("자료가 없습니다.");
    const content = store.getFile(file.id);
    if (!content) throw notFound("자료가 없습니다.");
    return c.body(new Uint8Array(content), 200, {
      "Content-Type": file.type,
      "X-Content-Type-Options": "nosniff",
    });
  });
}

/*
 * Takes uploads as a stream and serves downloads by id or by name. The content goes into the store
 * under a fresh id while the form is still being read, so name, visibility and size are judged
 * only afterwards. The record is written last, and whatever fails before it has the content
 * removed again. Downloads pass through `canOpen` and can be answered in parts.
 */
import { newId } from "../../contracts";
import { readForm, UPLOAD_LIMIT } from "../bodies";
import type { Company } from "../company";
import { invalid, notFound } from "../errors";
import { type App, type Call, sendContent } from "../http";
import { addressOf, checkPublicFile, publicFile } from "../public/published";
import { canOpen } from "./stored-files";

const FILE_MAX = 95 * 1024 * 1024;

/** Uploads and downloads of the file box, the documents of advertisers and the magazine's media. */
export function fileRoutes(workspace: App, company: Company): void {
  const { store } = company;
  const { files } = company.spaces;

  workspace.post("/objects", async (c) => {
    const id = newId();
    try {
      const { file, form } = await take(c, id);
      const [visibility, name] = [form.get("visibility"), String(form.get("name") ?? "")];
      if (visibility !== "internal" && visibility !== "public")
        throw invalid("공개 여부가 올바르지 않습니다.");
      if (!name || name.length > 200 || name.split("/").includes(".."))
        throw invalid("파일 이름이 없거나 올바르지 않습니다.");
      if (visibility === "public") checkPublicFile(c.get("principal"), name);
      if (!file) throw invalid("파일이 없습니다.");
      // Asked once the form has been read to its end, as the length of a streamed file is not
      // known when its part begins.
      if (file.isCut()) throw invalid("95MB를 넘는 파일은 올릴 수 없어요");

      // A public name belongs to one file at a time. The old record gives way to the new one
      // within a single write, and its content is removed only after that, so the old record never
      // stands without content.
      const before = visibility === "public" ? publicFile(company, name) : undefined;
      store.write(() => {
        if (before) files.remove(before.id);
        files.put(id, { id, name, visibility, type: file.type, by: c.get("principal").staffId });
      });
      if (before) await store.removeFile(before.id);
      return c.json(visibility === "public" ? { id, url: addressOf(c, name) } : { id });
    } catch (error) {
      // Once the record exists the content has to stay, for instance when removing the predecessor
      // fails after the write.
      if (!files.has(id)) await store.removeFile(id);
      throw error;
    }
  });

  /** Takes the form of an upload: its file goes into the store under this key. */
  const take = async (c: Call, key: string) => {
    // Set from within the callback below, and still undefined if the form brought no file.
    let file: { type: string; isCut(): boolean } | undefined;
    const form = await readForm(c, {
      limit: UPLOAD_LIMIT,
      fileMax: FILE_MAX,
      filesMax: 1,
      async take({ type, content, isCut }) {
        file = { type: type || "application/octet-stream", isCut };
        await store.takeFile(key, content);
      },
    });
    return { file, form };
  };

  workspace.get("/objects/:id/download", (c) => {
    const wanted = c.req.param("id");
    // A name alone means the newest of that name which this person may open.
    const known = files.get(wanted);
    const named = known ? [known] : [...files.values()].filter(({ name }) => name === wanted);
    // An id gives a list of one, a name all files so called, turned round to try the latest first.
    // Files closed to this person are passed over, so an older one may be found.
    const file = named.reverse().find((one) => canOpen(company, c.get("principal"), one));
    const content = file && store.openFile(file.id);
    if (!content) throw notFound("자료가 없습니다.");
    return sendContent(c, content, { "Content-Type": file.type, "X-Content-Type-Options": "nosniff" });
  });
}

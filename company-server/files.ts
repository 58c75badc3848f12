import { z } from "zod";
import { canRead, newId, type Principal } from "../contracts";
import type { Company } from "./company";
import { checked, forbidden, invalid, notFound } from "./errors";
import { type App, answerOnce, type Call, checkSize, originOf, readJson, UPLOAD_LIMIT } from "./http";

const FILE_MAX = 95 * 1024 * 1024;
/** Kinds of material that not everybody may publish, by how their keys begin. */
const MATERIAL = { company: /^(company|sales-plan)/, proposal: /^proposal/, lineup: /^lineup/ };

const AssetBody = z.strictObject({ html: z.string() });
const LinksBody = z.strictObject({ paths: z.array(z.string()).max(500), origin: z.string().optional() });

/** Documents that advertisers open by a link, and the files of the file box and the magazine. */
export function fileRoutes(workspace: App, open: App, company: Company): void {
  const { store } = company;
  const assets = store.space<string>("assets");
  const { files } = company.spaces;
  const publicFile = (name: string) =>
    [...files.values()].find((file) => file.visibility === "public" && file.name === name);

  workspace.put("/public-assets/:key{[A-Za-z0-9._-]{1,60}}", async (c) => {
    const key = c.req.param("key");
    checkPublish(company, c.get("principal"), key);
    const { html } = checked(AssetBody, await readJson(c));
    return answerOnce(c, company, () => {
      assets.put(key, html);
      return { url: addressOf(c, key) };
    });
  });

  open.get("/assets/:name{.+}", (c) => {
    const name = c.req.param("name");
    const page = assets.get(name);
    // Staff write these pages: they may not act in the server's own name.
    const headers = {
      "Cache-Control": "no-cache",
      "Content-Security-Policy":
        "sandbox allow-scripts allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox",
    };
    if (page !== undefined) return c.html(page, 200, headers);
    const file = publicFile(name);
    const content = file && store.getFile(file.id);
    if (!content) throw notFound();
    return c.body(new Uint8Array(content), 200, { ...headers, "Content-Type": file.type });
  });

  workspace.post("/public-links/check", async (c) => {
    const { paths, origin } = checked(LinksBody, await readJson(c));
    const isOurs = !origin || origin === originOf(c);
    const status = (path: string): number => {
      const name = /^\/(?:assets\/)?(.+)$/.exec(path)?.[1] ?? "";
      if (!isOurs) return 0;
      return assets.has(name) || publicFile(name) ? 200 : 404;
    };
    const results = Object.fromEntries(paths.map((path) => [path, status(path)]));
    return c.json({ results });
  });

  workspace.post("/objects", async (c) => {
    await checkSize(c, UPLOAD_LIMIT);
    const { visibility, name, file } = await c.req.parseBody().catch(() => {
      throw invalid("본문이 올바른 multipart 양식이 아닙니다.");
    });
    if (visibility !== "internal" && visibility !== "public")
      throw invalid("visibility: internal 또는 public");
    if (typeof name !== "string" || !name || name.length > 200 || name.split("/").includes(".."))
      throw invalid("name: 올바르지 않은 이름입니다.");
    if (visibility === "public") checkPublish(company, c.get("principal"), name);
    if (!(file instanceof File)) throw invalid("file: 파일이 없습니다.");
    if (file.size > FILE_MAX) throw invalid("95MB를 넘는 파일은 올릴 수 없어요");
    const content = new Uint8Array(await file.arrayBuffer());

    const id = (visibility === "public" && publicFile(name)?.id) || newId();
    store.write(() => {
      files.put(id, { id, name, visibility, type: file.type || "application/octet-stream" });
      store.putFile(id, content);
    });
    return c.json(visibility === "public" ? { id, url: addressOf(c, name) } : { id });
  });

  workspace.get("/objects/:id/download", (c) => {
    const wanted = c.req.param("id");
    const file = files.get(wanted) ?? [...files.values()].find(({ name }) => name === wanted);
    // What only PMs may see in the file box cannot be fetched past it either, by an entry of one's own or once it is
    // deleted there.
    const isHidden = company.collections
      .of("files")
      .all()
      .filter(({ record }) => record.path === file?.id || record.path === file?.name)
      .some(({ record }) => !canRead(c.get("principal"), "files", record));
    if (isHidden) throw notFound("자료가 없습니다.");
    const content = file && store.getFile(file.id);
    if (!content) throw notFound("자료가 없습니다.");
    return c.body(new Uint8Array(content), 200, {
      "Content-Type": file.type,
      "X-Content-Type-Options": "nosniff",
    });
  });
}

const addressOf = (c: Call, name: string): string =>
  `${originOf(c)}/assets/${name.split("/").map(encodeURIComponent).join("/")}`;

/** Material for advertisers is published by those whom the roster allows that kind; PMs publish everything. */
function checkPublish(company: Company, { staffId, perm }: Principal, key: string): void {
  const kind = Object.entries(MATERIAL).find(([, keys]) => keys.test(key))?.[0];
  if (!kind || perm === "pm") return;
  const rights = company.collections.of("staff").get(staffId)?.record.pub as Record<string, boolean> | null;
  if (rights ? rights[kind] !== true : perm !== "lead")
    throw forbidden("permission-denied: 이 자료를 올릴 권한이 없습니다.");
}

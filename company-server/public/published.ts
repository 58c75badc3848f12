import { z } from "zod";
import { hasMenu, MENU_MAP, type Principal, type Rate } from "../../contracts";
import { answerOnce, RECORD_LIMIT, readJson } from "../bodies";
import type { Company } from "../company";
import { checked, forbidden, invalid, listUpTo, notFound, textUpTo } from "../errors";
import { type App, type Call, originOf, sendContent } from "../http";
import type { StoredFile } from "../store/spaces";
import { fieldsOf } from "./forms";
import { showClosed, showPage } from "./pages";
import type { Papers } from "./papers";
import { sitePage } from "./site";

/** Kinds of material, by how their keys begin. */
const MATERIAL = { company: /^(company|sales-plan)/, proposal: /^proposal/, lineup: /^lineup/ };

const AssetBody = z.strictObject({ html: z.string() });
const LinksBody = z.strictObject({ paths: listUpTo(500, textUpTo(300)), origin: z.string().optional() });

/** What everybody opens by a link: the company's own pages, and the magazine's pictures and films. */
export function publishedRoutes(
  workspace: App,
  open: App,
  company: Company,
  papers: Papers,
): { site(): void } {
  workspace.put("/public-assets/:key{[A-Za-z0-9._-]{1,60}}", async (c) => {
    const key = c.req.param("key");
    checkPage(company, c.get("principal"), key);
    const { html } = checked(AssetBody, await readJson(c, RECORD_LIMIT));
    return answerOnce(c, company, () => ({ url: addressOf(c, papers.publish(key, html)) }));
  });

  const showPublished = (c: Call, name: string) => {
    if (papers.isClosed(name)) return showClosed(c);
    const page = papers.get(name);
    // Staff write these pages: they may not act in the server's own name.
    const headers = {
      "Cache-Control": "no-cache",
      "Content-Security-Policy":
        "sandbox allow-scripts allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox",
    };
    // Most are made for one reader.
    if (page !== undefined) return c.html(page, 200, { ...headers, "X-Robots-Tag": "noindex" });
    const file = publicFile(company, name);
    const content = file && company.store.openFile(file.id);
    if (!content) throw notFound();
    return sendContent(c, content, { ...headers, "Content-Type": file.type });
  };

  open.get("/assets/:name{.+}", (c) => showPublished(c, c.req.param("name")));

  workspace.post("/public-links/check", async (c) => {
    const { paths, origin = originOf(c) } = checked(LinksBody, await readJson(c));
    const status = async (path: string): Promise<number> => {
      const page = path.startsWith("/") && URL.canParse(path, origin) ? new URL(path, origin) : undefined;
      // Nothing can be said from here about the pages of another site, which "//" leads to as well.
      return page?.origin === originOf(c) ? (await open.request(page)).status : 0;
    };
    const results = await Promise.all(paths.map(async (path) => [path, await status(path)]));
    return c.json({ results: Object.fromEntries(results) });
  });

  const rates = (): Rate[] =>
    company.collections
      .of("rates")
      .living()
      .map(({ record }) => record as unknown as Rate);

  return {
    /** The company's own site, which has whatever nothing else answers: its pages, and published ones by their key. */
    site() {
      open.get("/:path{.*}", (c) => {
        const page = sitePage(c.req.path);
        return page
          ? showPage(c, page.title, page.body(fieldsOf(c), rates()), { kind: "wide", isListed: true })
          : showPublished(c, c.req.param("path"));
      });
    },
  };
}

/** The public file that stands at this name. */
export const publicFile = (company: Company, name: string): StoredFile | undefined =>
  [...company.spaces.files.values()].find((file) => file.visibility === "public" && file.name === name);

/** Where everybody opens what is published under this name. */
export const addressOf = (c: Call, name: string): string =>
  `${originOf(c)}/assets/${name.split("/").map(encodeURIComponent).join("/")}`;

const refuse = () => forbidden("이 자료를 올릴 권한이 없습니다.");

/**
 * Pages are material for advertisers, and scripts. Material is published by those whom the roster allows that kind,
 * scripts by those who may change them.
 */
function checkPage(company: Company, principal: Principal, key: string): void {
  if (key.startsWith("script")) {
    if (!hasMenu(principal, MENU_MAP.scripts ?? [])) throw refuse();
    return;
  }
  const kind = Object.entries(MATERIAL).find(([, keys]) => keys.test(key))?.[0];
  if (!kind) throw invalid("이런 이름으로는 자료를 올릴 수 없습니다.");
  const { staffId, perm } = principal;
  if (perm === "pm") return;
  const rights = company.collections.of("staff").get(staffId)?.record.pub as Record<string, boolean> | null;
  if (rights ? rights[kind] !== true : perm !== "lead") throw refuse();
}

/** Files that everybody may open are the magazine's: its pictures, its films and the list of its issues. */
export function checkPublicFile(principal: Principal, name: string): void {
  if (!name.startsWith("magazine/")) throw invalid("이런 이름으로는 파일을 공개할 수 없습니다.");
  if (!hasMenu(principal, MENU_MAP.magazineIssues ?? [])) throw refuse();
}

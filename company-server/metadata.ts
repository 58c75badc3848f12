import { z } from "zod";
import { canWriteMetadata } from "../contracts";
import { RECORD_LIMIT, readJson } from "./bodies";
import type { Company } from "./company";
import { checked, checkId, forbidden, notFound } from "./errors";
import { type App, originOf } from "./http";

const Body = z.strictObject({ value: z.json() });

/** Single values of the workspace, read and written whole. The last write wins. */
export function metadataRoutes(workspace: App, company: Company): void {
  const { metadata } = company.spaces;

  workspace.get("/metadata/:key", (c) => {
    const key = c.req.param("key");
    const entry = metadata.get(key);
    if (!entry) throw notFound("아직 저장된 값이 없습니다.");
    // A company without a site of its own has it here.
    const value = key === "branding" ? { site: originOf(c), ...(entry.value as object) } : entry.value;
    return c.json({ value });
  });

  workspace.put("/metadata/:key", async (c) => {
    const key = c.req.param("key");
    checkId(key, "key");
    const principal = c.get("principal");
    if (!canWriteMetadata(principal, key)) {
      company.audit(principal, "update", `_meta/${key}`, "rule");
      throw forbidden("회사 설정을 바꿀 권한이 없습니다.");
    }
    const body = checked(Body, await readJson(c, RECORD_LIMIT));
    const version = (metadata.get(key)?.version ?? 0) + 1;
    company.store.write(() => {
      metadata.put(key, { value: body.value, version });
      company.feed.add({ entity: "_meta", entityId: key, op: version === 1 ? "c" : "u", version });
    });
    return c.json({ ok: true });
  });
}

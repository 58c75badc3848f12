import { afterAll, beforeAll, expect, test } from "vitest";
import type { CompanyClient } from "../apps/desktop/backend";
import { type Desk, startWorkplace, type Workplace } from "./page";

let office: Workplace;
let desk: Desk;
beforeAll(async () => {
  office = await startWorkplace();
  desk = await office.open("100001");
});
afterAll(() => office?.close());

const client = () =>
  desk.page.evaluateHandle(() => (globalThis as unknown as { KovarinBackend: CompanyClient }).KovarinBackend);

test("a document goes to the server with its progress and opens again in this window", async () => {
  const { shares, shown } = await (await client()).evaluate(async (server) => {
    const shares: number[] = [];
    const large = `<!doctype html><p>계약서</p>${" ".repeat(3_000_000)}`;
    const id = await server.internalUpload("contracts", "여름 계약서", large, undefined, (share) =>
      shares.push(share),
    );
    const address = await server.fileURL(id);
    return { shares, shown: (await (await fetch(address)).text()).trim() };
  });
  expect(shares.at(-1)).toBe(1);
  expect(shown).toMatch(/^<!doctype html><meta http-equiv="Content-Security-Policy".*<p>계약서<\/p>$/);
});

test("a stored file keeps its own name and kind", async () => {
  const opened = await (await client()).evaluate(async (server) => {
    const photo = new File(["JPEG"], "현장 사진.jpg", { type: "image/jpeg" });
    await server.internalUpload("file", photo.name, photo);
    await server.internalUpload("contracts", "계약서.pdf", "%PDF", "application/pdf");
    await server.internalUpload("briefs", "여름 v1.2", "<p>");
    const names = ["file/현장_사진.jpg", "contracts/계약서.pdf", "briefs/여름_v1.2.html"];
    const kindOf = async (name: string) => (await (await fetch(await server.fileURL(name))).blob()).type;
    return Promise.all(names.map(kindOf));
  });
  expect(opened).toEqual(["image/jpeg", "application/pdf", "text/html;charset=utf-8"]);
});

test("a refused upload fails with the server's reason", async () => {
  await office.control.disturb({
    path: "/objects",
    method: "POST",
    status: 403,
    body: { error: { code: "backend/forbidden", message: "안 됩니다" } },
  });
  const error = await (await client()).evaluate((server) =>
    server.magazineUpload("m1", "a.png", new Blob(["x"], { type: "image/png" })).catch((failure) => ({
      code: failure.code,
      message: failure.message,
    })),
  );
  expect(error).toEqual({ code: "backend/forbidden", message: "안 됩니다" });
});

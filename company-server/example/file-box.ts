/*
 * Fills the file box with folders, one paper for each order and a few entries for PMs only, and
 * stores real bytes behind each file. Content is made first as type, bytes and a size text; store
 * keeps the bytes under a path, and the seeded record carries the same path and size. At the end
 * it also gives bytes to attachments of inquiries, so inquiries have to be in the company before
 * fillFiles runs.
 */
import type { Company } from "../company";
import { keepFile } from "../files/stored-files";
import { type Seed, seed } from "../seed";
import { at, type Days, numbered } from "./days";
import type { Order } from "./orders";
import { pdfOf, pictureOf } from "./pictures";

/**
 * Columns are id, name, glyph, hue and parent. The ids are written out again as parents in paperOf
 * and in the confidential list, so renaming one means changing it there too.
 */
const FOLDERS = [
  ["folder-deals", "계약 · 견적", "📑", 150, null],
  ["folder-brands", "브랜드 자산", "🎨", 212, null],
  ["folder-scripts", "원고 · 대본", "📝", 330, null],
  ["folder-shoots", "촬영 원본", "📦", 262, null],
  ["folder-office", "경영지원", "📊", 28, null],
  ["folder-shoots-old", "지난 촬영", "📁", 262, "folder-shoots"],
] as const;

/**
 * The size is a text for display and not a byte count. store leaves it out, so callers copy it
 * into their own record.
 */
interface StoredContent {
  type: string;
  bytes: Uint8Array;
  size: string;
}

/**
 * Rounds to whole kilobytes but never below one: 300 bytes would round to 0 and show as 1KB, 1,600
 * bytes show as 2KB.
 */
export const storedContent = (type: string, bytes: Uint8Array): StoredContent => ({
  type,
  bytes,
  size: `${Math.max(1, Math.round(bytes.length / 1024))}KB`,
});

/** A document that any browser opens. */
const page = (title: string, lines: readonly string[]): StoredContent => {
  const body = lines.map((line) => `<p>${line}</p>`).join("");
  // The charset is named in the page as well as in the type, so Korean text still reads correctly
  // when the page is saved and opened without its header.
  const html = `<!doctype html><html lang="ko"><meta charset="utf-8"><title>${title}</title><h1>${title}</h1>${body}</html>`;
  return storedContent("text/html; charset=utf-8", new TextEncoder().encode(html));
};
const picture = (hue: number): StoredContent => storedContent("image/png", pictureOf(hue));
const pdf = (...lines: string[]): StoredContent => storedContent("application/pdf", pdfOf(lines));

/** Keeps a file as the server keeps every upload. */
export function store(
  company: Company,
  path: string,
  { type, bytes }: StoredContent,
  how: { visibility?: "public" | "internal"; by?: string } = {},
): void {
  // The path serves as both id and name, so whoever wants the bytes needs exactly this path.
  keepFile(company, { id: path, name: path, type, ...how }, bytes);
}

/** What is filed for an order, one kind after the other. */
function paperOf({ client, product, index }: Order) {
  const name = client.brand;
  const papers = [
    { name: `${name} 견적서.html`, kind: "deal", parent: "folder-deals", doc: "etc", glyph: null },
    { name: `${name} 제품 사진.png`, kind: "brand", parent: "folder-brands", doc: "etc", glyph: null },
    { name: `${name} 촬영 대본.html`, kind: "doc", parent: "folder-scripts", doc: "script", glyph: null },
    { name: `${name} 사업자등록증.html`, kind: "deal", parent: "folder-deals", doc: "license", glyph: "📋" },
    { name: `${name} 통장 사본.pdf`, kind: "deal", parent: "folder-deals", doc: "bank", glyph: "🏦" },
    { name: `${name} 브랜드 가이드.html`, kind: "brand", parent: "folder-brands", doc: "brief", glyph: null },
  ];
  // Goes by the order's own index and starts over after six kinds, so order 6 gets an estimate
  // like order 0.
  const paper = at(papers, index);
  // The ending of the name picks the content, so a new kind of paper needs a name whose ending
  // fits its bytes.
  const content = paper.name.endsWith(".png")
    ? picture(client.hue ?? 0)
    : paper.name.endsWith(".pdf")
      ? pdf("Example bank", "Account 000-000-000000", "Made up for the example company")
      : page(paper.name.replace(".html", ""), [client.bizName ?? "", product, "예시 문서입니다."]);
  return { paper, content };
}

/** The file box, confidential entries included, with files that open. */
export function fillFiles(company: Company, orders: readonly Order[], { day }: Days): void {
  const folders = FOLDERS.map(
    ([id, name, glyph, hue, parent]): Seed<"files"> => ({
      id,
      type: "folder",
      name,
      glyph,
      hue,
      parent,
      at: day(-200),
      by: "100003",
    }),
  );
  // Ids and dates follow the position in the list: file-001 is from yesterday, file-002 from three
  // days ago. The first of each three is tagged as final.
  const files = orders.map((order, index): Seed<"files"> => {
    const { paper, content } = paperOf(order);
    const id = numbered("file", index);
    const path = `documents/${id}`;
    store(company, path, content);
    return {
      id,
      type: "file",
      ...paper,
      path,
      size: content.size,
      crm: order.client.id,
      proj: order.project,
      at: day(-index * 2 - 1),
      by: order.maker,
      tags: index % 3 ? [] : ["최종"],
    };
  });
  const confidential = [
    ["출연료 지급 명세", "folder-office", page("출연료 지급 명세", ["PM만 볼 수 있는 예시 문서입니다."])],
    ["연봉 협의 기록", "folder-office", page("연봉 협의 기록", ["PM만 볼 수 있는 예시 문서입니다."])],
    ["출연 계약서", "folder-deals", pdf("Contract", "For PMs only", "Made up for the example company")],
  ] as const;
  const locked = confidential.map(([name, parent, content], index): Seed<"files"> => {
    const path = `documents/confidential-${index + 1}`;
    store(company, path, content, { by: "100001" });
    // The ending is added from the content type, so name and bytes can't disagree. Only the entry
    // in the deals folder is linked to a contract.
    return {
      id: numbered("file-pm", index),
      type: "file",
      name: name + (content.type.includes("pdf") ? ".pdf" : ".html"),
      parent,
      kind: "doc",
      path,
      size: content.size,
      pmOnly: true,
      at: day(-9),
      by: "100001",
      ...(parent === "folder-deals" ? { doc: "contract", contract: "contract-cast-6" } : {}),
    };
  });
  seed(company, "files", [...folders, ...files, ...locked]);
  // Attachments without a legacyPath are passed over, as there is no path to keep a page under.
  for (const { record } of company.collections.of("inquiries").living())
    for (const { legacyPath, name } of record.attachments as { legacyPath: string | null; name: string }[])
      if (legacyPath) store(company, legacyPath, page(name, [`${record.brand}`, "예시 사업자등록증입니다."]));
}

import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import type { Brand } from "./brands";
import { at, type Days, numbered } from "./days";
import { EDITORS, MAKERS } from "./people";

const FOLDERS = [
  ["folder-deals", "계약 · 견적", "📑", 150, null],
  ["folder-brands", "브랜드 자산", "🎨", 212, null],
  ["folder-scripts", "원고 · 대본", "📝", 330, null],
  ["folder-shoots", "촬영 원본", "📦", 262, null],
  ["folder-office", "경영지원", "📊", 28, null],
  ["folder-shoots-old", "지난 촬영", "📁", 262, "folder-shoots"],
] as const;

/** A document that opens: its text is kept as the server keeps every upload. */
function storeDocument(company: Company, path: string, title: string, lines: readonly string[]): void {
  const html = `<!doctype html><html lang="ko"><meta charset="utf-8"><title>${title}</title><h1>${title}</h1>${lines
    .map((line) => `<p>${line}</p>`)
    .join("")}</html>`;
  const type = "text/html; charset=utf-8";
  company.spaces.files.put(path, { id: path, name: path, visibility: "internal", type });
  company.store.putFile(path, new TextEncoder().encode(html));
}

function fillFiles(
  company: Company,
  brands: readonly Brand[],
  projects: readonly Seed<"projects">[],
  { day }: Days,
): void {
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
  const DOCUMENTS = [
    ["견적서", "deal", "folder-deals", "etc"],
    ["브랜드 가이드", "brand", "folder-brands", "brief"],
    ["촬영 대본", "doc", "folder-scripts", "script"],
    ["사업자등록증", "deal", "folder-deals", "license"],
  ] as const;
  const files = projects.map((project, index): Seed<"files"> => {
    const brand = brands.find(({ id }) => id === project.crm);
    const [word, kind, parent, doc] = at(DOCUMENTS, index);
    const id = numbered("file", index);
    const path = `documents/${id}`;
    storeDocument(company, path, `${project.brand} ${word}`, [
      brand?.bizName ?? "",
      project.title ?? "",
      "예시 문서입니다.",
    ]);
    return {
      id,
      type: "file",
      name: `${project.brand} ${word}.html`,
      parent,
      kind,
      doc,
      path,
      size: `${12 + index}KB`,
      crm: project.crm ?? null,
      proj: project.id,
      at: day(-index * 2 - 1),
      by: at(MAKERS, index),
      tags: index % 3 ? [] : ["최종"],
    };
  });
  const confidential = ["출연료 지급 명세", "연봉 협의 기록"].map((name, index): Seed<"files"> => {
    const path = `documents/confidential-${index + 1}`;
    storeDocument(company, path, name, ["PM만 볼 수 있는 예시 문서입니다."]);
    return {
      id: numbered("file-pm", index),
      type: "file",
      name: `${name}.html`,
      parent: "folder-office",
      kind: "doc",
      path,
      size: "8KB",
      pmOnly: true,
      at: day(-9),
      by: "100001",
    };
  });
  seed(company, "files", [...folders, ...files, ...confidential]);
  for (const { record } of company.collections.of("inquiries").living())
    for (const { legacyPath, name } of record.attachments as { legacyPath: string | null; name: string }[])
      if (legacyPath)
        storeDocument(company, legacyPath, name, [`${record.brand}`, "예시 사업자등록증입니다."]);
}

const CHANNELS = (
  [
    ["벤타 메인", "youtube", "youtube", "벤타"],
    ["벤타 뷰티", "instagram", "beauty", "벤타"],
    ["벤타 틱톡", "tiktok", "tiktok", "벤타"],
    ["벤타 매거진", "web", "magazine", "매거진"],
    ["매거진 스레드", "threads", "threads", "매거진"],
  ] as const
).map(
  ([name, plat, path, group], index): Seed<"channels"> => ({
    id: `chan-${index + 1}`,
    name,
    plat,
    url: `https://vantu.example/${path}`,
    group,
    kind: "own",
  }),
);

const GUIDES: Seed<"guides">[] = [
  {
    id: "guide-1",
    title: "처음 오신 분께",
    desc: "계정, 휴가, 장비 신청까지 한 장으로",
    group: "회사",
    guide: true,
    url: "https://docs.kovarin.example/welcome",
  },
  {
    id: "guide-2",
    title: "광고주 응대 순서",
    desc: "첫 연락부터 계약까지",
    group: "영업",
    feature: "crm",
    url: "https://docs.kovarin.example/sales",
  },
  {
    id: "guide-3",
    title: "촬영 전 점검표",
    desc: "배터리, 소품, 동의서",
    group: "제작",
    feature: "sched",
    url: "https://docs.kovarin.example/shoot",
  },
  {
    id: "guide-4",
    title: "단가 협의 기준",
    desc: "할인 폭과 예외",
    group: "영업",
    lock: "lead",
    url: "https://docs.kovarin.example/prices",
  },
  {
    id: "guide-5",
    title: "평가와 보상",
    desc: "반기 평가 방법",
    group: "회사",
    lock: "pm",
    url: "https://docs.kovarin.example/review",
  },
];

const LINKS: Seed<"publicLinks">[] = [
  {
    id: "link-1",
    title: "회사 소개서",
    path: "/deck",
    desc: "처음 만나는 광고주에게",
    group: "소개",
    ord: 1,
  },
  {
    id: "link-2",
    title: "판매 플랜",
    path: "/sales-plan",
    desc: "단가와 구성을 고르는 페이지",
    group: "소개",
    ord: 2,
  },
  {
    id: "link-3",
    title: "진행표",
    path: "/board",
    desc: "광고주마다 주소가 다릅니다",
    group: "진행",
    ord: 3,
    noLink: true,
  },
];

function issuesOf({ time }: Days): Seed<"magazineIssues">[] {
  return ["요즘 가방 속", "오래 남는 향기", "퇴근길 운동화"].map((title, index) => ({
    id: numbered("issue", index),
    state: "published",
    publishedAt: time(-index * 14 - 3, "11:00"),
    title,
    sub1: title,
    sub2: "에디터가 고른 세 가지",
    series: "celeb",
    category: "브랜드 행사",
    ratio: "4:5",
    orient: "vertical",
    targets: ["web"],
    slideSize: { w: 1080, h: 1350 },
    outro: { line1: "벤타 매거진을 팔로우하면", line2: "최신 트렌드 뉴스레터를 받아보실 수 있습니다" },
    items: [
      {
        img: null,
        logo: null,
        brand: "루담",
        name: "수분 장벽 크림",
        price: "32,000원",
        desc: "가볍게 스며드는 제형",
      },
    ],
    deck: [{ k: "cover" }, { k: "item", cols: 1, itemIdx: [0] }, { k: "outro" }],
  }));
}

function uploadsOf(projects: readonly Seed<"projects">[], { day }: Days): Seed<"uploads">[] {
  return projects.slice(6, 14).map((project, index) => ({
    id: numbered("upload", index),
    title: project.title ?? "",
    chan: project.channel ?? null,
    proj: project.id,
    body: `함께한 하루, ${project.brand} #광고 #벤타`,
    when: day(index - 3),
    state: index < 4 ? "published" : "review",
  }));
}

/** The file box, the channels, the guides, and what is published. */
export function fillContent(
  company: Company,
  brands: readonly Brand[],
  projects: readonly Seed<"projects">[],
  days: Days,
): void {
  fillFiles(company, brands, projects, days);
  const clients = projects.slice(0, 3).map(
    (project, index): Seed<"channels"> => ({
      id: `chan-client-${index + 1}`,
      name: `${project.brand} 공식`,
      plat: "instagram",
      group: "광고주",
      url: `https://client-${index + 1}.example`,
      kind: "client",
      crm: project.crm ?? null,
    }),
  );
  seed(company, "channels", [...CHANNELS, ...clients], { by: "100003" });
  seed(company, "guides", GUIDES);
  seed(company, "publicLinks", LINKS, { by: "100002" });
  seed(company, "uploads", uploadsOf(projects, days), { by: at(EDITORS, 0) });
  seed(company, "magazineIssues", issuesOf(days), { by: at(EDITORS, 0) });
}

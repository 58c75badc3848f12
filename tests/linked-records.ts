import type { Seed } from "../company-server/seed";
import type { CollectionName } from "../contracts";
import { DOYUN, HARIN, task } from "./small-company";

/** A colleague with the rights of a PM. */
export const SEOJUN = "100003";

const BRAND = { crm: "rudam", brand: "루담" };
const PAPER = { ...BRAND, owner: HARIN, at: "2026-08-01" };
const FILE = { type: "file", at: "2026-08-01", by: HARIN } as const;
const AT = "2026-08-01T00:00:00Z";
const subs = [
  { t: "소품 찾기", done: false },
  { t: "차 빌리기", done: true },
];

/** One or two of each kind that can be deleted, and each holds on to others. All of it was made by Harin. */
export const EVERYTHING: { [Name in CollectionName]?: readonly Seed<Name>[] } = {
  crm: [
    { id: "rudam", brand: "루담", email: "kim@rudam.example", owner: HARIN, memo: "첫 통화 좋았음" },
    { id: "gaon", brand: "가온", email: "lee@gaon.example", owner: HARIN },
  ],
  projects: [
    { id: "summer", title: "여름 화보", crm: "rudam", assignee: HARIN, pm: HARIN },
    { id: "winter", title: "겨울 화보", crm: "gaon", assignee: HARIN, pm: HARIN },
  ],
  tasks: [
    task("shoot", "촬영", { proj: "summer", subs }),
    task("cut", "편집", { proj: "summer" }),
    task("alone", "혼자 남은 일", { proj: "winter", subs }),
  ],
  sketches: [
    { id: "prop", t: "소품 찾기", used: "shoot", at: AT },
    { id: "car", t: "차 빌리기", used: "alone", at: AT },
  ],
  ctTemplates: [{ id: "own", name: "우리 틀", body: "<p>우리 회사만의 글</p>", status: "ready" }],
  contracts: [
    { id: "draft", ...BRAND, company: "루담", tpl: "own", proj: "summer" },
    { id: "paper", ...BRAND, company: "루담 본사", tpl: "own" },
  ],
  scripts: [{ id: "scenes", ...PAPER, proj: "summer" }],
  campaigns: [{ id: "round", crm: "gaon", brand: "가온", proj: "summer", round: "1차" }],
  proposals: [{ id: "offer", ...PAPER }],
  files: [
    { id: "still", name: "콘티.pdf", proj: "summer", task: "shoot", ...FILE },
    { id: "licence", name: "사업자등록증.pdf", crm: "rudam", doc: "biz", ...FILE },
  ],
  channels: [{ id: "tube", name: "루담 채널", kind: "client", group: "고객 채널", crm: "rudam" }],
  acts: [{ id: "call", type: "memo", crm: "rudam", title: "통화", at: AT }],
  uploads: [
    { id: "clip", title: "본편", state: "published", proj: "summer" },
    { id: "teaser", title: "예고편", state: "review" },
  ],
  guides: [{ id: "notion", title: "촬영 안내", url: "https://notion.example/a", group: "업무 가이드" }],
  publicLinks: [{ id: "form", title: "문의 폼", path: "/form/", group: "문의 폼", ord: 10 }],
  schedules: [{ id: "hours", staff: DOYUN, day: 3, start: "10:00", end: "19:00" }],
  org: [
    { id: "content", n: "콘텐츠", parent: null, perm: "member" },
    {
      ...{ id: "video", n: "영상", parent: "content", perm: "member", ranks: { [DOYUN]: "lead" } },
      jobs: [{ id: "edit", n: "편집", who: [DOYUN, SEOJUN], pm: DOYUN }],
    },
    { id: "short", n: "짧은 영상", parent: "video", perm: "member" },
  ],
  rates: [{ id: "look", bm: "channel", item: "포켓룩", price: 5_000_000, ord: 1 }],
  influencers: [{ id: "noah", name: "노아" }],
  inquiries: [{ id: "asked", brand: "새봄", at: AT, status: "done" }],
  templates: [{ id: "hello", name: "첫 인사", subject: "안녕하세요" }],
};

// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Brand } from "../../../../../contracts";
import { newBrand } from "./brands";
import { setReplied } from "./memory";
import { nlSearchCRM } from "./search";

const brand = (id: string, fields: Partial<Brand> = {}) =>
  newBrand({ id, brand: id, at: "2026-01-01", ...fields });
const staff = [
  { id: "111111", name: "김하늘" },
  { id: "222222", name: "Min" },
  { id: "333333", name: "" },
];

const BRANDS = [
  brand("달보늬", {
    tags: { industry: ["패션"], target: ["20대"] },
    instagram: "@dalboni",
    email: "a@a.example",
  }),
  brand("오롯담", {
    tags: { industry: ["패션", "뷰티"], target: ["여성"] },
    stage: "contacted",
    owner: "111111",
  }),
  brand("보람상점", {
    tags: { industry: ["리빙"], target: ["30대"] },
    stage: "nego",
    at: "2026-07-22",
    site: "b.example",
  }),
  brand("하루공방", {
    tags: { industry: ["리빙"], target: ["30대"] },
    stage: "nego",
    at: "2026-07-21",
    tier: "S",
  }),
  brand("새벽", { tags: { channel: ["인스타"] }, stage: "lost", at: null, memo: "계절 하는 기업 🎁 답례품" }),
  brand("모아", {
    tags: { channel: ["인스타"] },
    instagram: "@moa",
    stage: "live",
    collectedAt: "2026-08-01T09:00:00Z",
  }),
];
const find = (sentence: string) => nlSearchCRM(sentence, BRANDS, { staff, now: "2026-08-05" });

test.each<[string, string[], string]>([
  [
    "20대 여성 패션 브랜드 중 아직 연락 안 한 곳",
    ["업종: 패션", "타깃: 20대·여성", "아직 연락 전"],
    "달보늬",
  ],
  ["30대 리빙 협의 2주", ["업종: 리빙", "타깃: 30대", "단계: 협의", "최근 14일"], "보람상점"],
  ["가구 3개월", ["업종: 리빙", "최근 90일"], "보람상점 하루공방"],
  ["1달", ["최근 30일"], "보람상점 하루공방 모아"],
  ["인스타 있는 곳", ["채널: 인스타", "인스타 보유"], "모아"],
  ["홈페이지 있는 곳", ["업종: 리빙", "홈페이지 보유"], "보람상점"],
  ["이메일 있는 곳", ["이메일 보유"], "달보늬"],
  ["미접촉", ["아직 연락 전"], "달보늬"],
  ["접촉", ["단계: 접촉"], "오롯담"],
  ["무산", ["단계: 무산"], "새벽"],
  ["s 급", ["등급 S"], "하루공방"],
  ["답변 온 곳", ["답변 온 곳"], "오롯담"],
  ["김하늘 담당", ["담당 김하늘", "검색어: 담당"], ""],
  ["김하늘, MIN", ["담당 김하늘", "담당 Min"], ""],
  ["🎁 답례품·기업", ["검색어: 🎁 답례품 기업"], "새벽"],
  ["하는 인스타 기업", ["채널: 인스타", "검색어: 하는 기업"], "새벽"],
  ["협상", ["검색어: 협상"], ""],
  ["주요 고객 30일", ["최근 30일", "검색어: 주요 고객"], ""],
  ["DALBONI", ["검색어: dalboni"], "달보늬"],
])("%j is understood as %j", (sentence, hits, names) => {
  setReplied("오롯담", true);
  const found = find(sentence);
  expect(found.hits).toEqual(hits);
  expect(found.list.map(({ id }) => id).join(" ")).toBe(names);
});

test("a sentence that says nothing leaves the list as it is", () => {
  for (const sentence of ["", "  ", "브랜드", "그 곳"])
    expect(find(sentence)).toEqual({ list: BRANDS, hits: [] });
});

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
  { id: "444444", name: "김하늘" },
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
  brand("새벽", { tags: { channel: ["인스타"] }, stage: "lost", at: null, memo: "계절 기념 🎁 답례품" }),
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
  ["홈페이지 있는 곳", ["홈페이지 보유"], "보람상점"],
  ["이메일 있는 곳", ["이메일 보유"], "달보늬"],
  ["미접촉", ["아직 연락 전"], "달보늬"],
  ["접촉", ["단계: 접촉"], "오롯담"],
  ["무산", ["단계: 무산"], "새벽"],
  ["s 급", ["등급 S"], "하루공방"],
  ["답변 온 곳", ["답변 온 곳"], "오롯담"],
  ["김하늘 담당", ["담당 김하늘"], "오롯담"],
  ["김하늘, MIN", ["담당 김하늘", "담당 Min"], ""],
  ["🎁 답례품·기념", ["검색어: 🎁 답례품 기념"], "새벽"],
  ["인스타 하는 기업", ["채널: 인스타"], "새벽 모아"],
  ["협상 중인 곳", ["단계: 협상"], "보람상점 하루공방"],
  ["협상 단계가 아닌 리빙", ["업종: 리빙", "단계: 협상 제외"], ""],
  ["패션 중에 계약 안 한 곳", ["업종: 패션", "단계: 계약 제외"], "달보늬 오롯담"],
  ["미계약 패션", ["업종: 패션", "미계약"], "달보늬 오롯담"],
  ["내 담당 패션", ["업종: 패션", "내 담당"], "달보늬"],
  ["주요 고객 30일", ["최근 30일", "검색어: 주요 고객"], ""],
  ["DALBONI", ["검색어: dalboni"], "달보늬"],
  // Short words stand in many others, and of several for one thing the longest is taken.
  ["인스타그램 하는 곳", ["채널: 인스타"], "새벽 모아"],
  ["반려동물 브랜드", ["업종: 반려"], ""],
  ["홈 브랜드", ["업종: 리빙"], "보람상점 하루공방"],
  // The opposite of what was said just before.
  ["답변 안 온 곳", ["답변 안 온 곳"], "보람상점 하루공방 새벽 모아"],
  ["회신 못 받은 리빙 브랜드", ["업종: 리빙", "답변 안 온 곳"], "보람상점 하루공방"],
  ["회신 대기", ["답변 안 온 곳"], "보람상점 하루공방 새벽 모아"],
  ["김하늘 담당 아닌 패션", ["업종: 패션", "담당 김하늘 제외"], "달보늬"],
  ["연락 못 한 곳", ["아직 연락 전"], "달보늬"],
  ["홈페이지가 없는 리빙 업체", ["업종: 리빙", "홈페이지 없음"], "하루공방"],
  ["리빙 말고 30대", ["업종: 리빙 제외", "타깃: 30대"], ""],
  ["인스타 안 하는 패션 브랜드들", ["업종: 패션", "채널: 인스타 제외"], "달보늬 오롯담"],
  ["협의 중인 곳", ["단계: 협의"], "보람상점 하루공방"],
  ["진행이 안 된 패션", ["업종: 패션", "단계: 진행 제외"], "달보늬 오롯담"],
  ["김하늘이 담당하는 곳", ["담당 김하늘"], "오롯담"],
  ["협상 단계인 리빙", ["업종: 리빙", "단계: 협상"], "보람상점 하루공방"],
])("%j is understood as %j", (sentence, hits, names) => {
  setReplied("오롯담", true);
  const found = find(sentence);
  expect(found.hits).toEqual(hits);
  expect(found.list.map(({ id }) => id).join(" ")).toBe(names);
});

test("whoever is called what was typed is found, whatever it means as a sentence", () => {
  const names =
    "윤슬 코스메틱, 올리브영, 노을안 키친, 홈앤쇼핑, 펫프렌즈, 앱스토리, 맨즈헬스, 걸스데이, 영실업, 못난이농산물, 진행마케팅, 신규식당, 답변왕, 3일의약속, 하는사람들, S급정비";
  const brands = names.split(", ").map((name) => brand(name));
  const people = [
    brand("가", { contact: "박영희", phone: "010-1234-5678" }),
    brand("나", { email: "it.team@home.example", instagram: "@teen_official" }),
  ];
  const find = (typed: string) =>
    nlSearchCRM(typed, [...brands, ...people], { staff, now: "2026-08-05" }).list.map(({ id }) => id);
  for (const { id } of brands) expect(find(id), id).toContain(id);
  expect(find("윤슬코스메틱")).toEqual(["윤슬 코스메틱"]);
  expect(find("주식회사 올리브영")).toEqual(["올리브영"]);
  for (const typed of ["박영희", "01012345678", "1234-5678"]) expect(find(typed), typed).toEqual(["가"]);
  for (const typed of ["it.team@home", "@teen_official", "https://www.instagram.com/teen_official?igsh=1"])
    expect(find(typed), typed).toEqual(["나"]);
});

test("a sentence that says nothing leaves the list as it is", () => {
  for (const sentence of ["", "  ", "브랜드", "그 곳"])
    expect(find(sentence)).toEqual({ list: BRANDS, hits: [] });
});

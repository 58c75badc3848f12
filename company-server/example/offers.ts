/*
 * Supplies the fixed sales material: mail templates as literal rows, and a price list derived from
 * the shared program presets when the module loads. Placeholders in double braces stay unfilled
 * here. fillSales stores both lists.
 */
import { PP_BM, PP_PRESETS, PROGRAM_KEYS } from "../../contracts";
import type { Seed } from "../seed";

/** The four standard mail templates. */
export const TEMPLATES: Seed<"templates">[] = [
  {
    id: "t-cold",
    name: "첫 제안",
    when: "답변 이력이 없는 곳",
    prices: false,
    followUpDays: 7,
    att: ["proposal"],
    subject: "{{brand}} 담당자님께 — 코바리 콘텐츠 제안",
    body: "안녕하세요, {{brand}} 담당자님.\n콘텐츠 마케팅 회사 코바리입니다.\n\n{{brand}}에 어울리는 구성을 골라 보았습니다.\n\n{{programs}}\n\n{{links}}\n\n{{signature}}",
  },
  {
    id: "t-warm",
    name: "후속 제안",
    when: "대화가 오간 곳",
    prices: true,
    followUpDays: 5,
    att: ["proposal"],
    subject: "{{brand}} 콘텐츠 제안서와 견적을 보내드립니다",
    body: "안녕하세요, {{brand}} 담당자님.\n말씀 나눈 방향으로 {{month}} 기준 견적을 정리했습니다.\n\n{{programs}}\n\n{{links}}\n\n{{signature}}",
  },
  {
    id: "t-followup",
    name: "후속 안내",
    when: "제안 뒤 일주일이 지난 곳",
    prices: false,
    followUpDays: 7,
    att: [],
    subject: "{{brand}} 담당자님, 지난번 제안 다시 전합니다",
    body: "안녕하세요, {{brand}} 담당자님.\n지난번에 보내드린 제안을 살펴보셨는지 여쭙습니다.\n\n{{links}}\n\n{{signature}}",
  },
  {
    id: "t-processA-inf",
    name: "인플루언서 라인업",
    when: "출연자를 함께 제안할 때",
    prices: false,
    followUpDays: 7,
    att: ["lineup"],
    subject: "{{brand}}에 어울리는 인플루언서를 골랐습니다",
    body: "안녕하세요, {{brand}} 담당자님.\n이번 제품과 결이 맞는 분들을 추렸습니다.\n\n{{lineup}}\n\n{{programs}}\n\n{{signature}}",
  },
];

/** The price list, as the product master has it. */
export const RATES: Seed<"rates">[] = PROGRAM_KEYS.map((key, index) => {
  // The id and the parent use the same `rate-` prefix, so a child row points at its parent's row;
  // change both together. The group name comes from the preset's own bm, while the stored bm is
  // narrowed to three values, with the cardnews key tested first. A missing priceNote becomes an
  // empty string, and ord counts from 1 in the order of PROGRAM_KEYS.
  const { n, d, price, priceNote, bm, kind, parent } = PP_PRESETS[key];
  return {
    id: `rate-${key}`,
    group: PP_BM[bm].n,
    item: n,
    spec: d,
    price,
    note: priceNote ?? "",
    kind,
    ord: index + 1,
    bm: key === "cardnews" ? "cardnews" : bm === "seeding" ? "seeding" : "channel",
    parent: parent ? `rate-${parent}` : null,
  };
});

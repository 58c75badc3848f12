/*
 * Pins down by example which texts count as general rules, which kind a question is, and the exact
 * string that a bundle of rules becomes, since digest and signature cover that string.
 */
import { expect, it } from "vitest";
import { classifyIntent } from "./intents";
import { canonicalGenome, isGeneralizedPattern } from "./rules";

// Rows sit at the limits: 180 characters pass and 181 fail, and the seven of the second row are
// one short. A year alone passes because the date pattern wants a digit after 년; 16 digits pass
// because no word boundary follows the 13th.
it.each([
  ["제안서는 짧게 쓴다", true],
  ["짧게 쓴 규칙", false],
  ["가".repeat(180), true],
  ["가".repeat(181), false],
  ["2026년에는 숏폼을 먼저 제안한다", true],
  ["마감은 2026년 3월로 잡는다", false],
  ["예산은 1,500,000원 아래로 잡는다", false],
  ["사번: 100001 담당자에게 묻는다", false],
  ["사원번호 12 담당자에게 묻는다", false],
  ["문의는 garam@kovarin.example 로 보낸다", false],
  ["자료는 HTTPS://kovarin.example 에 있다", false],
  ["API key 는 설정에 적는다", false],
  ["연락은 010-1234-5678 로 한다", false],
  ["번호 9901012345678999 는 무시한다", true],
  ["주민번호 900101-1234567 을 적는다", false],
  ["사업자 123-45-67890 을 확인한다", false],
])("%s: general %s", (text, general) => {
  expect(isGeneralizedPattern(text)).toBe(general);
});

it.each([
  ["오늘 일정 알려줘", "briefing"],
  ["할  일 적어줘", "task"],
  ["캠페인 문구 세 개", "project"],
  ["CRM 정리", "crm"],
  ["캡션 써줘", "writing"],
  ["세 명만 골라줘", "selection"],
  ["전략을 세워줘", "planning"],
  ["안녕", "general"],
])("%s counts as %s", (question, intent) => {
  expect(classifyIntent(question)).toBe(intent);
});

it("writes rules in one way only, whatever order and form they come in", () => {
  const gene = (id: string) => ({
    id,
    kind: "rule",
    scope: "task",
    text: 'a/"b"\n가',
    confidence: 0.85,
    uses: 3,
  });
  const text = (id: string) =>
    `{"id":"${id}","kind":"rule","scope":"task","text":"a/\\"b\\"\\n가","confidence":0.85,"uses":3,"acceptedAt":""}`;
  // The revision comes as a string and must leave as the number 12; acceptedAt is left out and
  // must leave as empty text.
  const bundle = { revision: "12", genes: [gene("b"), gene("a")] };
  expect(canonicalGenome(bundle as never)).toBe(
    `{"version":1,"revision":12,"issuedAt":"","genes":[${text("a")},${text("b")}]}`,
  );
});

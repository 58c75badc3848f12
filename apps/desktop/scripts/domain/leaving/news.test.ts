import { expect, test } from "vitest";
import { newsOf } from "./news";

const OFFER = [
  "① 포켓룩",
  "· 비용 : 500만원",
  "· 모델 : 50만원",
  "[ 패키지 ] 1편 500만원",
  "■ 총액 : 5,500,000원",
];

test.each([
  [
    "a piece that a colleague has added hides no total",
    [
      ...OFFER.slice(0, 3),
      "② 매거진",
      "· 구성 : 5장",
      "· 비용 : 400만원",
      "[ 패키지 ] 2편 900만원",
      "■ 총액 : 9,900,000원",
    ],
    [
      "[ 패키지 ] 1편 500만원 → [ 패키지 ] 2편 900만원",
      "■ 총액 : 5,500,000원 → ■ 총액 : 9,900,000원",
      " → ② 매거진",
      " → 외 2줄",
    ],
  ],
  [
    "nor do prices that have changed above it",
    OFFER.map((line) => line.replaceAll("5", "4")),
    [
      "· 모델 : 50만원 → · 모델 : 40만원",
      "[ 패키지 ] 1편 500만원 → [ 패키지 ] 1편 400만원",
      "■ 총액 : 5,500,000원 → ■ 총액 : 4,400,000원",
      " → 외 1줄",
    ],
  ],
  [
    "nor do other words above one that is agreed later by now",
    ["① 매거진", "· 구성 : 5장", "· 비용 : 협의", "[ 패키지 ] 1편 협의", "■ 총액 : 협의"],
    [
      "· 비용 : 500만원 → · 비용 : 협의",
      "[ 패키지 ] 1편 500만원 → [ 패키지 ] 1편 협의",
      "■ 총액 : 5,500,000원 → ■ 총액 : 협의",
      " → 외 2줄",
    ],
  ],
  [
    "another wording stands beside the old one",
    ["① 가방 속 이야기", ...OFFER.slice(1)],
    ["① 포켓룩 → ① 가방 속 이야기"],
  ],
  ["what is gone stands alone", OFFER.slice(1), ["① 포켓룩 → "]],
])("%s", (_, now, shown) => {
  const piece = { id: "a", name: "제안서" };
  const news = newsOf([{ ...piece, text: OFFER.join("\n") }], [{ ...piece, text: now.join("\n") }]);
  expect(news.shown[0]?.lines?.map((line) => `${line.was ?? ""} → ${line.now}`)).toEqual(shown);
});

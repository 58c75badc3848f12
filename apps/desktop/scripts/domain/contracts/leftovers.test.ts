import { expect, test } from "vitest";
import { ctLeftovers } from "./leftovers";

test.each([
  [
    "번호 123-45-67890",
    [
      ["사업자등록번호", "123-45-67890"],
      ["계좌번호 같은 것", "123-45-67890"],
    ],
  ],
  ["<b>010</b>-1234-5678 또는 010-1234-5678", [["계좌번호 같은 것", "010-1234-5678"]]],
  ["2026-08-21", [["계좌번호 같은 것", "026-08-21"]]],
  ["<td>㈜ 한빛상사</td><td>주식회사</td><td>{{company}}</td>", [["회사 이름", "㈜ 한빛상사"]]],
  ["주식회사 다솜, 주식회사 다솜", [["회사 이름", "주식회사 다솜"]]],
])("%s still carries %j", (body, left) => {
  expect(ctLeftovers(body).map(({ what, v }) => [what, v])).toEqual(left);
});

import { expect, test } from "vitest";
import { CT_CAST_PAY_BIZ, CT_CAST_SEED, CT_SEED, ctCastBizBody, ctCastWithAddress } from ".";

const keysOf = (body: string) => new Set(Array.from(body.matchAll(/\{\{(\w+)\}\}/g), ([, key]) => key));

test("the advertiser's contract has a place for everything that is known", () => {
  expect(keysOf(CT_SEED).size).toBe(25);
  expect(CT_SEED.match(/제\d+조/g)?.at(-1)).toBe("제12조");
  expect(CT_CAST_SEED.match(/제\d+조 \[/g)).toHaveLength(9);
});

test("performers with a business send an invoice, and get the tax on top", () => {
  const { body, found } = ctCastBizBody("");
  expect(found).toBe(true);
  expect(body).toContain(CT_CAST_PAY_BIZ);
  expect(body).toContain("<td>{{amount}} (부가세 별도)</td>");
  expect(body).not.toContain("원천세");
  expect(ctCastBizBody("<p>출연료는 협의합니다.</p>")).toEqual({
    body: "<p>출연료는 협의합니다.</p>",
    found: false,
  });
});

test("an older template gets the line for the address, and only that", () => {
  const line = '<p class="ct-p">주소 : {{usp}}</p>';
  const older = CT_CAST_SEED.replace(line, "");
  expect(older).not.toBe(CT_CAST_SEED);
  expect(ctCastWithAddress(older)).toBe(CT_CAST_SEED);
  expect(ctCastWithAddress(CT_CAST_SEED)).toBe(CT_CAST_SEED);
  expect(ctCastWithAddress("<p>출연</p>")).toBe("<p>출연</p>");
});

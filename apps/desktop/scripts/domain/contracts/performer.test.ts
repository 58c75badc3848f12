import { expect, test } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { newInfluencer } from "../influencers/influencer";
import { ctCastInf, ctSwapMasks } from "./performer";

const people = [
  newInfluencer({ id: "sori", name: "한소리", rrnMask: "900101-2******" }),
  newInfluencer({ id: "shop", name: "한소리", payeeType: "business", bizNum: "1234567890" }),
  newInfluencer({ id: "twin-1", name: "김하나", rrnMask: "950505-2******" }),
  newInfluencer({ id: "twin-2", name: "김하나", rrnMask: "950505-2******" }),
];

test.each([
  ["한소리", "900101-2******", "sori"],
  ["한소리", "해당 없음 (사업자 · 123-45-67890)", "shop"],
  ["한소리", "해당 없음 (사업자 · 1234567890)", "shop"],
  ["한소리", "", undefined],
  ["김하나", "950505-2******", undefined],
  ["한소리", "800101-1******", undefined],
])("%s with the number %j is %s", (company, bizNum, id) =>
  expect(ctCastInf({ company, bizNum }, people)?.id).toBe(id),
);

const contract = newRecord("contracts", { bizNum: "900101-2******", ceo: "010", guide: "옛은행 110-**" });
const numbers = { rrn: "900101-2345678", bank: "110-22", bankName: "새은행", phone: "010-1234-5678" };
test.each([
  ["a person", {}, {}, { bizNum: "900101-2345678", ceo: "010-1234-5678", guide: "새은행 110-22" }],
  ["a business", { bizNum: "해당 없음 (사업자 · 1)" }, {}, { bizNum: "해당 없음 (사업자 · 1)" }],
  ["somebody without a number", {}, { rrn: "" }, { bizNum: "900101-2******", guide: "새은행 110-22" }],
  ["somebody without an account", {}, { bank: "", phone: "" }, { ceo: "010", guide: "옛은행 110-**" }],
])("the paper of %s", (_, fields, answer, shown) => {
  expect(ctSwapMasks({ ...contract, ...fields }, { ...numbers, ...answer })).toMatchObject(shown);
  expect(contract.guide).toBe("옛은행 110-**");
});

import { expect, test } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { DB, S } from "../../core/store";
import { newInfluencer } from "../influencers/influencer";
import { nameInText, picked, reach, unpick } from "./text-recipients";

test("everybody chosen who can be written to, in the order chosen, a number once for each who has it", () => {
  const shared = "+82 10-2345-6789";
  DB.crm = [
    newRecord("crm", { id: "first", brand: "루안", phone: shared }),
    newRecord("crm", { id: "office", brand: "이든안", phone: "02-345-6789" }),
    newRecord("crm", { id: "last", brand: "", phone: "010 222 3333" }),
  ];
  DB.influencers = [
    newInfluencer({ id: "refuses", name: "해미르", phone: "01011112222", proposalOk: false }),
    newInfluencer({ id: "asked", name: "유리온", phone: "01033334444" }),
  ];
  Object.assign(picked(), {
    crm: new Set(["last", "office", "gone", "first"]),
    inf: new Set(["refuses", "asked"]),
  });
  S.smsDirect = [{ id: "d_01023456789", phone: "01023456789", name: "직접", sub: "직접 입력" }];
  const names = () => reach().targets.map(({ name }) => name);
  expect(names()).toEqual(["이름 없음", "루안", "해미르", "유리온", "직접"]);
  expect(reach().targets.map(nameInText)).toEqual(["귀사", "루안", "해미르", "유리온", "직접"]);
  expect(nameInText({ name: "010-2345-6789" })).toBe("귀사");
  expect(reach().noPhone).toBe(1);

  S.smsAd = true;
  expect([names().includes("해미르"), reach().noPhone, picked().inf.size]).toEqual([false, 1, 2]);

  unpick(reach().targets);
  S.smsAd = false;
  expect(names()).toEqual(["해미르"]);
});

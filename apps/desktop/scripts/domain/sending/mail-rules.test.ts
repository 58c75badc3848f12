// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Brand } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { BRANDING } from "../../core/settings";
import { DB, S } from "../../core/store";
import { setReplied } from "../brands/memory";
import { BRAND } from "../company";
import { hasReplied, mailIsFor } from "./recipients";
import { mailCcList, mailCcNames, mailSignature } from "./sender";
import { applyTemplatePriceMode, recommendedMailTemplate, templateShowsPrices } from "./templates";

const brand = (stage: Brand["stage"], kind: Brand["kind"] = "lead", id?: string) =>
  newRecord("crm", { stage, kind, ...(id ? { id } : {}) });

beforeEach(() => void Object.assign(BRAND, BRANDING));

test("negotiations and contracts tell of an answer, unless staff have marked otherwise", () => {
  setReplied("silent client", false);
  setReplied("lead who wrote", true);
  const cases: [Parameters<typeof hasReplied>[0], boolean][] = [
    [brand("new"), false],
    [brand("contacted"), false],
    [brand("nego"), true],
    [brand("live"), true],
    [brand("lost", "client"), true],
    [brand("live", "client", "silent client"), false],
    [brand("new", "lead", "lead who wrote"), true],
    [{ brand: "달보늬 펫", email: "hi@dalbo.example" }, false],
    [undefined, false],
  ];
  expect(cases.map(([recipient]) => hasReplied(recipient))).toEqual(cases.map(([, replied]) => replied));
});

test.each([
  ["nobody chosen", [], "t-warm t1 t-cold", "t-cold"],
  ["nobody chosen, older texts: the first in their order", [], "t2 t1", "t1"],
  ["all have answered", ["nego", "live"], "t-cold t2 t-warm", "t-warm"],
  ["all have answered, older texts", ["nego"], "t1 t2", "t2"],
  ["all have answered, own texts alone", ["nego"], "t-a t-b", "t-a"],
  ["one stranger among them", ["nego", "new"], "t-warm t-cold", "t-cold"],
  ["strangers, older texts", ["new"], "t2 t1", "t1"],
  ["no texts", ["new"], "", undefined],
] as const)("%s: the fitting text", (_, stages, ids, chosen) => {
  const templates = ids.split(" ").flatMap((id) => (id ? newRecord("templates", { id }) : []));
  const recipients = stages.map((stage) => brand(stage));
  expect(recommendedMailTemplate(recipients, templates)?.id).toBe(chosen);
});

test("prices show in the text for those who answered, and where a text always shows them", () => {
  const templates = [
    newRecord("templates", { id: "t-warm" }),
    newRecord("templates", { id: "t-own", prices: true }),
    newRecord("templates", { id: "t-cold" }),
    undefined,
  ];
  expect(templates.map(templateShowsPrices)).toEqual([true, true, false, false]);
  applyTemplatePriceMode(templates[0]);
  expect(S.prodPrice).toBe(true);
  applyTemplatePriceMode(undefined);
  expect(S.prodPrice).toBe(false);
});

test("an advertiser's mails are found by address and by name", () => {
  const mail = (id: string, to: string, name: string) => newRecord("mails", { id, to, brand: name });
  const mails = [
    mail("old address", "old@luan.example", "루안"),
    mail("both", "HI@luan.example", "루안"),
    mail("other name", "hi@Luan.example", "hi@luan.example"),
    mail("nobody", "", ""),
    mail("lower case", "x@ev.example", "evian"),
  ];
  const cases: [name: string, email: string, ids: string[]][] = [
    ["루안", "hi@luan.example", ["old address", "both", "other name"]],
    ["루안", "", ["old address", "both"]],
    ["Evian", "", []],
    ["", "", []],
  ];
  for (const [name, email, ids] of cases) {
    const recipient = { brand: name, email };
    expect(mails.filter((one) => mailIsFor(one, recipient)).map(({ id }) => id)).toEqual(ids);
  }
  expect([mailIsFor(undefined, brand("new")), mailIsFor(mails[0], undefined)]).toEqual([false, false]);
});

test("copies go to the archive as it is named now, and to each chosen colleague once", () => {
  DB.staff = [
    newStaff({ id: "kim", name: "김하린", workEmail: "Harin@Kovarin.example" }),
    newStaff({ id: "lee", name: "이든", googleEmail: "eden@kovarin.example" }),
    newStaff({ id: "new", name: "" }),
  ];
  delete S.mailCcStaff;
  expect([mailCcList(), mailCcNames()]).toEqual([BRANDING.mailCC, ""]);
  BRAND.mailCC = "archive@kovarin.example";
  S.mailCcStaff = ["lee", "kim", "lee", "gone", "new"];
  expect(mailCcList()).toBe("archive@kovarin.example,eden@kovarin.example,harin@kovarin.example");
  expect(mailCcNames()).toBe("이든, 김하린");
});

test("the signature is the company's own, without lines that have nothing to say", () => {
  const told = {
    ceoName: "한서준",
    ceoEnName: "Han Seojun",
    ceoMobile: "+82 10-1234-5678",
    address: "서울 성동구",
  };
  Object.assign(BRAND, told, { links: ["vantu.example", "mag.example"] });
  expect(mailSignature()).toBe(
    `한서준 Han Seojun
KOVARIN | 대표
MOBILE  +82 10-1234-5678
ADDRESS  서울 성동구
WEBSITE  kovarin.example
vantu.example
mag.example`,
  );
  Object.assign(BRAND, BRANDING);
  expect(mailSignature()).toBe("KOVARIN | 대표\nWEBSITE  kovarin.example");
});

import { afterEach, describe, expect, test } from "vitest";
import { PP_PRESETS, type ProgramKey, type Proposal } from "../../../../../contracts";
import { newStaff } from "../../core/people";
import { server } from "../../core/server";
import { DB, S } from "../../core/store";
import { newBlock, newProposal } from "../proposals/proposal";
import {
  amountWith,
  bundleOf,
  type ContractProgramme,
  ctPrograms,
  dropProgramme,
  joinProgrammes,
  keepProgrammes,
  programmeNames,
} from "./programmes";

afterEach(() => {
  server.client = undefined;
  delete DB.meta;
  DB.staff = [];
  DB.proposals = [];
});

test("a kept programme takes the place of the company's own, with what it does not say itself", () => {
  const all = ctPrograms([
    { n: "V·MAGAZINE 캐러셀", ch: "", price: 0 },
    { n: "팝업 행사" },
    { n: " " },
    null,
    { n: "팝업 행사", price: 700_000 },
  ]);
  expect(all.find(({ n }) => n.startsWith("V·"))).toMatchObject({
    ch: "V·MAGAZINE",
    price: 3_500_000,
    saved: true,
  });
  expect(all.length).toBe(ctPrograms([]).length + 1);
  expect(all.at(-1)).toEqual({
    k: "my:팝업 행사",
    n: "팝업 행사",
    ch: "우리가 저장한 것",
    price: 700_000,
    saved: true,
  });
});

test.each([
  [[3_000_000, 2_000_000], { dis: 500_000, sup: 4_500_000, percent: 10 }],
  [[3_000_000, 690_000, 0], { dis: 550_000, sup: 3_140_000, percent: 15 }],
  [[0, 0], { dis: 0, sup: 0, percent: 0 }],
])("%j cost together %j", (prices, sum) =>
  expect(bundleOf(prices.map((price) => ({ price })))).toMatchObject(sum),
);

describe("an agreed amount", () => {
  const list = (prices: Partial<Record<ProgramKey, number>>): ContractProgramme[] =>
    Object.entries(prices).map(([k, price]) => ({
      ...{ k, price, ch: "", saved: false },
      n: PP_PRESETS[k as ProgramKey].n,
    }));
  const today = list({ pklook: 6_500_000, magazine: 3_850_000, complan: 2_200_000, street: 5_000_000 });
  /** By their keys, and one outside the list. */
  const named = (keys: string): string[] =>
    keys
      .split(" ")
      .flatMap((key) => (key === "popup" ? "팝업 행사" : (today.find(({ k }) => k === key)?.n ?? [])));
  const sold = (prices: Partial<Record<ProgramKey, number>>, more: Partial<Proposal> = {}): Proposal =>
    newProposal({
      blocks: list(prices).map(({ k, n, price }) => newBlock({ preset: k, title: n, price })),
      ...more,
    });

  test.each<[what: string, before: string, amount: number, now: string, won: number, offer?: Proposal]>([
    ["stays with what it is for", "pklook", 5_000_000, "pklook", 5_000_000],
    ["grows by what comes, at today's price", "pklook", 5_000_000, "pklook magazine", 7_810_000],
    ["loses what goes again", "pklook magazine", 7_810_000, "pklook", 5_000_000],
    ["ends with all that it was for", "pklook", 5_000_000, "magazine", 3_850_000],
    ["is none for nothing", "pklook", 5_000_000, "", 0],
    ["is none yet", "pklook", 0, "pklook", 6_500_000],
    ["stays for something outside the list", "pklook popup", 8_000_000, "street popup", 6_500_000],
    ["stays for that alone", "pklook popup", 8_000_000, "popup", 1_500_000],
    ["stays for what is put into own words", "pklook", 5_000_000, "popup", 5_000_000],
    ["stays for what had own words beside it before", "pklook popup", 5_000_000, "popup", 5_000_000],
    ["ends with that too", "pklook popup", 8_000_000, "street", 5_000_000],
    [
      "ends with what was offered",
      "pklook magazine",
      7_810_000,
      "magazine",
      3_850_000,
      sold({ pklook: 5_000_000 }),
    ],
    [
      "loses what goes at the price that it was offered for",
      ...(["pklook magazine", 7_650_000, "magazine", 3_500_000] as const),
      sold({ pklook: 5_000_000, magazine: 3_500_000 }),
    ],
    [
      "loses the same where something else that was offered has gone before",
      ...(["pklook street", 9_000_000, "pklook", 5_000_000] as const),
      sold({ pklook: 5_000_000, street: 5_000_000, magazine: 5_000_000 }),
    ],
    [
      "loses an option, which no discount was for",
      ...(["pklook complan", 7_000_000, "pklook", 5_000_000] as const),
      sold({ pklook: 5_000_000 }, { commerce: ["basic"] }),
    ],
    [
      "grows by what the proposal has got since, at its price",
      ...(["pklook", 5_000_000, "pklook magazine", 7_650_000] as const),
      sold({ pklook: 5_000_000, magazine: 3_500_000 }),
    ],
    [
      "is what was agreed where the contract was there first",
      ...(["", 0, "pklook street", 8_000_000] as const),
      sold({ pklook: 5_000_000, street: 5_000_000 }, { pkgOn: true, pkgDis: 2_000_000 }),
    ],
    [
      "is not for what was offered outside the list, unless the contract names it",
      ...(["", 0, "street", 5_000_000] as const),
      newProposal({ blocks: [newBlock({ title: "길거리 인터뷰 2편 패키지", price: 9_000_000 })] }),
    ],
  ])("%s", (_, before, amount, now, won, offer) => {
    DB.proposals = offer ? [offer] : [];
    const contract = { program: joinProgrammes(named(before)), amount, prop: offer?.id ?? null };
    expect(amountWith(named(now), contract, today)).toBe(won);
  });
});

test("whoever does not get the price list sees no price, and not that of the catalogue", () => {
  DB.staff = [newStaff({ id: "100002", menus: ["contract"] })];
  S.me = "100002";
  expect(ctPrograms([]).filter(({ price }) => price)).toEqual([]);
});

const KNOWN = ["PR · 퍼스널 브랜딩", "V·MAGAZINE 캐러셀", "인플루언서 지정"];
test.each([
  ["PR · 퍼스널 브랜딩 · 인플루언서 지정", " · ", ["PR · 퍼스널 브랜딩", "인플루언서 지정"]],
  ["PR · 팝업 · 팝업", " · ", ["PR", "팝업"]],
  ["팝업·전단 · V·MAGAZINE 캐러셀", "·", ["팝업", "전단", "V·MAGAZINE 캐러셀"]],
  [" · ", "·", []],
])("%j holds the programmes %j %j", (text, between, names) =>
  expect(programmeNames(text, KNOWN, between)).toEqual(names),
);

test("what a colleague has kept meanwhile stays, and a server out of reach changes nothing", async () => {
  let tenant: object = { modules: ["sales"], ctPrograms: [{ n: "전단", ch: "", price: 0 }] };
  server.client = {
    connected: true,
    getMeta: async () => tenant,
    setMeta: async () => {},
    updateTenant: async (patch: object) => {
      tenant = { ...tenant, ...patch };
    },
  };
  await keepProgrammes(["팝업", "전단"]);
  await dropProgramme("전단");
  expect(tenant).toEqual({ modules: ["sales"], ctPrograms: [{ n: "팝업", ch: "", price: 0 }] });
  server.client.getMeta = () => Promise.reject(new Error("503"));
  await expect(dropProgramme("팝업")).rejects.toThrow("503");
  expect(ctPrograms().at(-1)?.n).toBe("팝업");
});

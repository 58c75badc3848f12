import { beforeEach, describe, expect, test } from "vitest";
import type { Campaign, Contract, Inquiry, Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays } from "../../base/dates";
import { DB, emptyRecords, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { roundWantDate } from "../campaigns/round";
import type { Sources } from "../papers";
import { newProposal } from "../proposals/proposal";
import { newContract } from "./advertiser";
import { ctFilming, ctFilmingMoved } from "./filming";

beforeEach(() => {
  S.me = "100001";
});

const contract = (fields: Partial<Contract>) => newRecord("contracts", fields);
const round = (fields: Partial<Campaign>) =>
  newRecord("campaigns", { crm: "b1", planSent: "2026-08-10", ...fields });
const records = (campaigns: Campaign[] = []) => ({
  ...emptyRecords(),
  crm: [newBrand({ id: "b1", brand: "루담" })],
  inquiries: [newRecord("inquiries", { crmId: "b1", at: "" })],
  campaigns,
});

describe("a new contract", () => {
  test.each<[string, Partial<Contract>, Contract[], string | null]>([
    ["is about the proposal that was won, not about a newer one", {}, [], "won"],
    [
      "is about it once more when the first was void",
      {},
      [contract({ crm: "b1", prop: "won", status: "void" })],
      "won",
    ],
    [
      "is about it also where others were signed before it was offered",
      {},
      [{ signDate: "2026-07-01", proj: "j1" }, { at: "2026-07-01" }].map((signed) =>
        contract({ crm: "b1", amount: 3_000_000, status: "signed", ...signed }),
      ),
      "won",
    ],
    ["is about the next deal once that has its contract", {}, [contract({ crm: "b1", prop: "won" })], "next"],
    [
      "leaves earlier orders their prices",
      { proj: "j3" },
      [contract({ crm: "b1", prop: "won" }), contract({ crm: "b1", prop: "next" })],
      null,
    ],
  ])("%s", (_, order, contracts, prop) => {
    const proposals = (["won", "next", "lost"] as const).map((id, at) =>
      newProposal({
        id,
        crm: "b1",
        at: `2026-08-0${at + 1}`,
        updated: "",
        status: id === "next" ? "sent" : id,
      }),
    );
    expect(
      newContract({ crm: "b1", ...order }, { records: { ...records(), proposals, contracts } }).prop,
    ).toBe(prop);
  });

  test.each<[string, Campaign[], string]>([
    [
      "of the round that is uploaded next",
      [round({ upload: "2026-09-20", shootFrom: "2026-09-02" }), round({ upload: "2026-09-05" })],
      "2026-08-12",
    ],
    [
      "that comes next, not of one that is over",
      [round({ upload: "2026-09-05", shootFrom: "2026-08-01" }), round({ upload: "2026-09-20" })],
      "2026-08-12",
    ],
    [
      "fixed by hand",
      [round({ upload: "2026-09-20", shootFrom: "2026-09-01", shootTo: "2026-09-10" })],
      "2026-09-01",
    ],
    [
      "of the first round once all are over",
      [
        round({ upload: "" }),
        round({ upload: "2026-09-05", status: "live", shootFrom: "2026-08-20" }),
        round({ upload: "2026-09-01", status: "hold" }),
      ],
      "2026-08-20",
    ],
    ["open while nothing is planned", [round({ upload: "" })], ""],
  ])("names the day of filming %s", (_, campaigns, day) =>
    expect(newContract({ crm: "b1" }, { records: records(campaigns), now: "2026-08-10" }).shootDate).toBe(
      day,
    ),
  );

  test("for another order does not name the first one's filming", () => {
    const earlier = round({ upload: "2026-09-05", status: "live", proj: "j1" });
    expect(newContract({ crm: "b1", proj: "j2" }, { records: records([earlier]) }).shootDate).toBe("");
  });

  describe("for an advertiser who comes again", () => {
    const ask = (id: string, day: string, product: string): Inquiry =>
      newRecord("inquiries", { id, crmId: "b1", at: `${day}T01:00:00.000Z`, product, scriptId: `s-${id}` });
    const [cream, ampoule] = [ask("q1", "2026-01-05", "크림"), ask("q2", "2026-08-10", "앰플")];
    const offer = (id: string, at: string, status: Proposal["status"]) =>
      newProposal({ id, crm: "b1", at, updated: "", status });
    const was = {
      ...records(),
      proposals: [offer("p1", "2026-01-08", "won")],
      contracts: [contract({ crm: "b1", proj: "j1", at: "2026-01-05" })],
      campaigns: [
        round({ proj: "j1", at: "2026-01-05", planSent: "2026-01-10", upload: "2026-02-20", status: "live" }),
      ],
    };
    const again = { ...was, inquiries: [cream, ampoule] };
    const next = offer("p2", "2026-08-09", "review");
    const filled = [contract({ crm: "b1", proj: "j1", at: "2026-01-05", amount: 1, signDate: "2026-01-12" })];
    const done = { ...was, inquiries: [cream], contracts: filled };

    test.each<[string, Partial<Contract>, Sources, Partial<Contract>]>([
      [
        "has nothing of the first order",
        { proj: "j2" },
        { inquiry: ampoule, records: again },
        { prop: null },
      ],
      [
        "says what was offered before they ordered",
        { proj: "j2" },
        { inquiry: ampoule, records: { ...again, proposals: [...was.proposals, next] } },
        { prop: "p2" },
      ],
      [
        "says what was won before, also where the first order's contract was signed elsewhere",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: { ...again, proposals: [...was.proposals, { ...next, status: "won" }] },
        },
        { prop: "p2" },
      ],
      [
        "leaves alone what the first order was signed for after another offer had fallen through",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: {
            ...again,
            contracts: [contract({ crm: "b1", prop: "p0", status: "signed", signDate: "2026-01-12" })],
            proposals: [offer("p0", "2026-01-04", "lost"), ...was.proposals],
          },
        },
        { prop: null },
      ],
      [
        "says so from their card as well",
        {},
        { records: { ...again, proposals: [...was.proposals, next] } },
        { prop: "p2", product: "앰플" },
      ],
      ["waits for its own offer there, too", {}, { records: again }, { prop: null }],
      [
        "waits for it, too, where the papers of the first order were begun on the card",
        {},
        { records: { ...again, inquiries: [{ ...cream, scriptId: null }, ampoule] } },
        { prop: null },
      ],
      [
        "leaves an earlier version of the first offer alone, which nobody has answered",
        {},
        { records: { ...again, proposals: [offer("old", "2026-01-07", "sent"), ...was.proposals] } },
        { prop: null },
      ],
      [
        "leaves it alone, too, while the first order is filmed",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: {
            ...again,
            campaigns: [],
            contracts: [contract({ crm: "b1", proj: "j1", prop: "p1", at: "2026-01-05" })],
            proposals: [offer("old", "2026-01-07", "sent"), ...was.proposals],
          },
        },
        { prop: null },
      ],
      [
        "leaves alone what the first order was offered besides",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: {
            ...again,
            contracts: [contract({ crm: "b1", prop: "p1", at: "2026-01-12" })],
            proposals: [...was.proposals, offer("extra", "2026-01-10", "sent")],
          },
        },
        { prop: null },
      ],
      [
        "leaves alone what has been filmed, whose contract nobody has entered",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: {
            ...again,
            inquiries: [ampoule],
            contracts: [],
            campaigns: [round({ at: "2026-01-09", planSent: "2026-01-20", upload: "2026-09-20" })],
          },
        },
        { prop: null },
      ],
      [
        "takes its own deal where the first contract was written without an offer",
        {},
        { records: { ...again, contracts: filled, proposals: [offer("p2", "2026-08-12", "won")] } },
        { prop: "p2" },
      ],
      [
        "takes its own deal where the first order came to nothing, and left an empty contract",
        {},
        { records: { ...again, campaigns: [], proposals: [offer("p2", "2026-08-12", "won")] } },
        { prop: "p2" },
      ],
      [
        "says what was won before it, also where the first order has an empty contract beside its own",
        { proj: "j2" },
        {
          inquiry: ampoule,
          records: {
            ...again,
            contracts: [
              contract({ crm: "b1", prop: "p1", at: "2026-01-09" }),
              contract({ crm: "b1", proj: "j1", at: "2026-01-12" }),
            ],
            proposals: [...was.proposals, { ...next, status: "won" }],
          },
        },
        { prop: "p2" },
      ],
      [
        "says what is offered now where nobody has sent a form",
        {},
        { records: { ...done, proposals: [...was.proposals, next] } },
        { prop: "p2" },
      ],
    ])("%s", (_, order, sources, fields) =>
      expect(newContract({ crm: "b1", ...order }, sources)).toMatchObject({ shootDate: "", ...fields }),
    );

    // By telephone in January, by a form in February, by telephone again in March: each film is made while the next is ordered.
    const films = [
      { at: "2026-01-05", filming: "2026-03-12", upload: "2026-06-20" },
      { at: "2026-02-05", filming: "2026-03-22", upload: "2026-05-20" },
      { at: "2026-03-05", filming: "2026-04-12", upload: "2026-07-20" },
    ].map((film, order) => ({ ...film, order, planSent: addDays(film.filming, -2) }));

    // A regular customer often orders again what they were offered before.
    test.each(
      ["offer", "project", "nothing"].flatMap((named) => [0, 1, 3].map((offers) => ({ named, offers }))),
    )(
      "has its own film's day, or none: rounds name their $named, and there are $offers offers",
      ({ named, offers }) => {
        Object.assign(DB, records(), {
          inquiries: [{ ...cream, at: "2026-02-05T01:00:00.000Z", wantDate: "2026-04-30" }],
          scripts: [newRecord("scripts", { id: "s-q1", crm: "b1", proj: "j1", inq: "q1" })],
          projects: films.map(({ order }) =>
            newRecord("projects", { id: `j${order}`, fromProp: `o${order}` }),
          ),
        });
        for (const { order, at, filming, ...days } of films) {
          const draft = () => newContract({ crm: "b1" }, { now: at });
          // The registration has brought one that nobody fills in.
          if (order === 1) DB.contracts = [...DB.contracts, contract({ crm: "b1", proj: "j1", at })];
          if (order < offers) DB.proposals = [...DB.proposals, offer(`o${order}`, at, "won")];
          expect(draft().shootDate).toBe("");
          const links = { offer: { prop: `o${order}` }, project: { proj: `j${order}` } }[named];
          DB.campaigns = [...DB.campaigns, round({ at, ...days, ...links })];
          expect(draft().shootDate).toBe(filming);
          DB.contracts = [...DB.contracts, { ...draft(), amount: 1, at: `${at}T03:00:00.000Z` }];
        }
        const own = DB.contracts.filter(({ amount }) => amount > 0);
        expect(own.map(ctFilming)).toEqual(films.map(({ filming }) => `${filming} ~`));
        expect(DB.campaigns.map(roundWantDate)).toEqual(["", "2026-04-30", "2026-04-30"]);
        expect(own.map(ctFilmingMoved)).toEqual(["", "", ""]);
        const [, putOff] = DB.campaigns;
        Object.assign(putOff ?? {}, { shootFrom: "2026-04-01" });
        expect(own.map(ctFilmingMoved)).toEqual(["", "2026-04-01 ~", ""]);
      },
    );

    test.each([
      ["the offer that it names", { prop: "o0" }, 0],
      ["that of its project", { proj: "won" }, 0],
      ["the contract in its project", { proj: "registered" }, 0],
      ["the offer in its project", { proj: "hung" }, 0],
      ["the last deal where it names none", {}, 1],
    ])("a round that is cut late is filmed for %s", (_, named, deal) => {
      const contracts = ["2026-01-05", "2026-02-05"].map((at, order) =>
        contract({ crm: "b1", at, prop: `o${order}`, proj: order ? null : "registered" }),
      );
      const proposals = [
        { ...offer("o0", "2026-01-05", "won"), proj: "hung" },
        offer("o1", "2026-02-05", "won"),
        offer("nobody has taken it", "2026-03-01", "sent"),
      ];
      const projects = [newRecord("projects", { id: "won", fromProp: "o0" })];
      const campaigns = [round({ at: "2026-03-05", upload: "2026-06-20", ...named })];
      Object.assign(DB, emptyRecords(), { contracts, proposals, projects, campaigns });
      expect(contracts.findIndex(ctFilming)).toBe(deal);
    });

    test("is about what was won by telephone, also where a form follows with what a contract needs", () => {
      const proposals = [...was.proposals, offer("p2", "2026-08-08", "won")];
      const campaigns = [
        ...was.campaigns,
        round({ at: "2026-08-09", prop: "p2", product: "앰플", upload: "2026-09-20" }),
      ];
      const contracts = [...was.contracts, contract({ crm: "b1", prop: "p1", at: "2026-01-10" })];
      const called = { ...was, proposals, campaigns, contracts, inquiries: [cream] };
      const sources = { records: called, now: "2026-08-10" };
      const registered = newContract({ crm: "b1", proj: "j2" }, { ...sources, inquiry: ampoule });
      const records = { ...called, inquiries: [cream, ampoule], contracts: [...contracts, registered] };
      const fromCard = newContract({ crm: "b1" }, { ...sources, records });
      expect([registered, fromCard]).toMatchObject(Array(2).fill({ prop: "p2", product: "앰플" }));
      expect(fromCard.shootDate).toBe("2026-08-12");
    });

    test("is the first one's while that says nothing", () =>
      expect(newContract({ crm: "b1" }, { records: { ...was, inquiries: [cream] } })).toMatchObject({
        prop: "p1",
        shootDate: "2026-01-12",
      }));
  });
});

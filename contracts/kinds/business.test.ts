import { describe, expect, it } from "vitest";
import type { Codec, WireRecord } from "../entity";
import { deriveCreateSchema } from "../wire";
import { campaignsCodec } from "./campaigns";
import { contractsCodec, contractsEntity } from "./contracts";
import { crmCodec } from "./crm";
import { type Proposal, proposalsCodec, scriptsCodec } from "./documents";
import { CONTRACT_URL_RE, influencersCodec, publicInfluencersCodec, referencesCodec } from "./influencers";
import { mailsCodec, ratesCodec, templatesCodec } from "./sending";

/** Page records hold whatever older screens and imports left in them, so the types are set aside here. */
const toWire = (codec: Codec, page: object): WireRecord => codec.fromLegacy({ id: "a", ...page });
const toPage = (codec: Codec, wire: object) => codec.toLegacy({ id: "a", ...wire });

describe("page to server", () => {
  it.each<[Codec, object, object]>([
    [crmCodec, {}, { kind: "lead", stage: "new", tier: "key", stageAuto: true, hue: 0, tags: {} }],
    [
      crmCodec,
      { stageAuto: null, bizOk: "true", hue: "120", owner: "" },
      { stageAuto: true, bizOk: false, hue: 0, ownerId: null },
    ],
    [crmCodec, { stageAuto: false, hue: 120, budget: -1 }, { stageAuto: false, hue: 120, budget: -1 }],
    [influencersCodec, { manager: "", payoutAt: "", contacted: 1 }, { managerId: null, contacted: false }],
    [influencersCodec, { proposalOk: "true", contractUrl: 7 }, { proposalOk: null, contractUrl: "" }],
    [influencersCodec, { proposalOk: false, followers: 120 }, { proposalOk: false, followers: 120 }],
    [publicInfluencersCodec, { status: "", focusY: "40" }, { status: "approved", focusY: null }],
    [publicInfluencersCodec, { status: "pending", focusY: 40 }, { status: "pending", focusY: 40 }],
    [referencesCodec, { categories: "뷰티" }, { categories: [] }],
    [proposalsCodec, { pkgOn: "true", crm: "" }, { status: "draft", pkgOn: false, pkgDis: 0, crmId: null }],
    [scriptsCodec, {}, { status: "draft", scenes: {}, projectId: null }],
    [campaignsCodec, { shareProp: "true", shootFrom: "" }, { shareProp: false, shootFromManual: null }],
    [campaignsCodec, { ship: { co: "한진", no: "" } }, { shipCarrier: "한진", shipTrackingNo: null }],
    [campaignsCodec, { ship: "한진" }, { shipCarrier: null, shipTrackingNo: null, shipSentOn: null }],
    [
      contractsCodec,
      { shootDate: "", tpl: "" },
      { status: "draft", amount: 0, shootDate: null, templateId: null },
    ],
    [ratesCodec, { bm: 3, ord: "3", parent: "" }, { bm: "", ord: 3, parentId: null }],
    [ratesCodec, { ord: "x" }, { ord: 0 }],
    [templatesCodec, { prices: "true" }, { prices: false, followUpDays: 0, att: [] }],
  ])("$name, case %#", (codec, page, wire) => {
    expect(toWire(codec, page)).toMatchObject(wire);
  });
});

describe("server to page", () => {
  it("shows what is missing or kept back as an empty text, where screens ask for one", () => {
    const texts = (codec: Codec) =>
      Object.entries(toPage(codec, {})).flatMap(([key, value]) => (value === "" ? key : []));
    expect(texts(influencersCodec).join(" ")).toBe(
      "manager followers price phone address rrnMask bankMask bankName payeeType bizNum bizName payoutAt " +
        "contractUrl payoutDoneAt payoutDoneFor contactedAt",
    );
    expect(texts(campaignsCodec).join(" ")).toBe(
      "planSent upload shootFrom shootTo cutSentFix cutOkFix gotAt",
    );
    expect(texts(contractsCodec).join(" ")).toBe("shootDate len fmt");
  });

  it("joins a shipment, and says so when there is none", () => {
    const none = { shipCarrier: null, shipTrackingNo: null, shipSentOn: null };
    expect(toPage(campaignsCodec, none)).toHaveProperty("ship", null);
    expect(toPage(campaignsCodec, {})).toHaveProperty("ship", null);
    expect(toPage(campaignsCodec, { ...none, shipTrackingNo: "12-3" })).toHaveProperty("ship", {
      co: "",
      no: "12-3",
      at: "",
    });
  });

  it("keeps from the page what only the server knows about a mail", () => {
    const page = toPage(mailsCodec, { crmId: "c1", providerMessageId: "m1", cc: null });
    expect(page).toMatchObject({ cc: [] });
    expect(page).not.toHaveProperty("crmId");
    expect(page).not.toHaveProperty("providerMessageId");
  });

  it("tells pieces of a proposal apart that share an id or have none", () => {
    const blocks = [{ id: "a" }, { id: "a" }, {}, { id: "b" }];
    const shown = proposalsCodec.shown?.({ blocks }) as Proposal;
    expect(new Set(shown.blocks.map(({ id }) => id)).size).toBe(4);
  });
});

describe("a contract's own wording, signing date and confirmation", () => {
  const page = {
    body: "<p>갑과 을</p>",
    signDate: "2026-08-12",
    confirmedBy: "100001",
    confirmedAt: "2026-08-11",
  };
  const wire = {
    body: "<p>갑과 을</p>",
    signOn: "2026-08-12",
    confirmedById: "100001",
    confirmedAt: "2026-08-11",
  };

  it("outlive a reload", () => {
    const stored = deriveCreateSchema(contractsEntity.schema).strip().parse(toWire(contractsCodec, page));
    expect(stored).toMatchObject(wire);
    expect(toPage(contractsCodec, stored)).toMatchObject(page);
  });

  it("can be taken back", () => {
    expect(toWire(contractsCodec, { ...page, body: null, signDate: "" })).toMatchObject({
      body: null,
      signOn: null,
    });
  });

  it("are left out both ways by a contract that has none", () => {
    for (const key of Object.keys(wire)) expect(toWire(contractsCodec, {})).not.toHaveProperty(key);
    for (const key of Object.keys(page)) expect(toPage(contractsCodec, {})).not.toHaveProperty(key);
  });
});

describe("fields that few records have", () => {
  it.each<[Codec, string, unknown, string]>([
    [proposalsCodec, "proj", "p1", "projectId"],
    [campaignsCodec, "video", "https://youtu.be/abcdef", "videoUrl"],
    [campaignsCodec, "castFee", 140_000, "castFee"],
  ])("$name: %s travels only where it is set, and can be taken back", (codec, key, value, field) => {
    expect(toWire(codec, { [key]: value })).toHaveProperty(field, value);
    expect(toPage(codec, { [field]: value })).toHaveProperty(key, value);
    expect(toWire(codec, { [key]: "" })).toHaveProperty(field, null);
    expect(toWire(codec, {})).not.toHaveProperty(field);
    expect(toPage(codec, { [field]: null })).not.toHaveProperty(key);
  });
});

it.each([
  ["", true],
  ["https://docs.google.com/document/d/1/edit?usp=sharing#h", true],
  ["https://drive.google.com/", true],
  ["http://docs.google.com/document", false],
  ["https://docs.google.com", false],
  ["https://docs.google.com.evil.example/a", false],
  ["https://docs.google.com@evil.example/a", false],
  ["https://docsXgoogle.com/a", false],
  ['https://docs.google.com/a" onclick="x', false],
  ["https://docs.google.com/a\n", false],
  [" https://docs.google.com/a", false],
])("contract link %j: %s", (url, accepted) => {
  expect(CONTRACT_URL_RE.test(url)).toBe(accepted);
});

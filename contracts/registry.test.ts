import { describe, expect, it } from "vitest";
import { z } from "zod";
import { NEEDED } from "../tests/needed-fields";
import type { WireRecord } from "./entity";
import { codecByName, ENTITIES, entityByName } from "./registry";
import { deriveCreateSchema, derivePatchSchema, SERVER_MANAGED_KEYS } from "./wire";

const row = { k: "촬영", v: "하루" };
/** What screens write where the wire leaves the form open. */
const OPEN: Record<string, unknown> = {
  subs: { t: "장소 예약", done: true },
  minutes: { body: "정리", by: "100001", at: "2026-08-11" },
  comments: { by: "100001", text: "확인", at: "2026-08-11" },
  log: { at: "2026-08-11", state: "in" },
  tags: { industry: ["뷰티"] },
  bullets: "요약",
  blocks: {
    ...{
      id: "b1",
      preset: "street",
      title: "거리",
      rows: [row],
      optional: true,
      price: 5,
      priceNote: "편당",
    },
    ...{ shots: [null, "/a.png"], links: ["/deck"], note: "메모" },
  },
  scenes: { "b1:0": { act: "걷는다" }, __head: { title: "제목" } },
  cc: ["a@rudam.example"],
  att: "소개서",
  meta: { time: "18:30", pages: 4, items: ["크림"] },
  slideSize: { w: 1080, h: 1350 },
  media: { video: "/a.mp4", posterT: 1.5 },
  slides: "/1.png",
  shots: "/a.png",
  outro: { line1: "끝", line2: "" },
  items: { img: null, logo: null, brand: "루담", name: "크림", price: "1만원", desc: "" },
  deck: { k: "grid", cols: 2, lay: { x: 1 }, itemIdx: [0] },
  channels: "벤타 뷰티",
  reuseScope: "광고",
  bizInfo: { name: "루담" },
  marketing: { hook: "하루", recommend: [{ name: "거리", why: "어울려서" }] },
};

/**
 * A valid record with every field filled and no two values alike where the schema allows it, so that a field
 * taken for its neighbour shows. An even and an odd seed turn each yes into a no.
 */
function sampleOf(schema: z.ZodType, seed: number): unknown {
  let count = seed;

  const make = (type: z.core.$ZodType, name: string): unknown => {
    count += 1;
    if (type instanceof z.ZodDefault || type instanceof z.ZodNullable || type instanceof z.ZodOptional)
      return make(type.unwrap(), name);
    if (type instanceof z.ZodObject)
      return Object.fromEntries(Object.entries(type.shape).map(([key, field]) => [key, make(field, key)]));
    if (type instanceof z.ZodArray) return [make(type.element, name)];
    if (type instanceof z.ZodRecord) return { [name]: make(type.valueType, name) };
    if (type instanceof z.ZodBoolean) return count % 2 === 0;
    if (type instanceof z.ZodUnknown) return OPEN[name] ?? { [name]: count };
    if (type instanceof z.ZodEnum) {
      const values = type.options.filter((value) => value !== "");
      return values[count % values.length];
    }
    const day = `2026-08-${String((count % 28) + 1).padStart(2, "0")}`;
    const texts = [
      `${name} ${count}`,
      `${day}T01:00:00.000Z`,
      day,
      "https://docs.google.com/document/d/1",
      "/deck",
    ];
    const fit = [...texts, count, count % 10].find((value) => z.safeParse(type, value).success);
    if (fit === undefined) throw new Error(`No sample value for ${name}`);
    return fit;
  };

  return make(schema, "record");
}

const sent = (wire: WireRecord): WireRecord =>
  Object.fromEntries(Object.entries(wire).filter(([key]) => !SERVER_MANAGED_KEYS.includes(key as never)));

/** What the page does not keep comes back as these fixed values. */
const NOT_KEPT: Record<string, WireRecord> = {
  mails: { crmId: null, providerMessageId: null },
  files: { objectId: null, onAt: null, proposalId: null },
  uploads: { onAt: null },
  inquiries: {
    attachments: [expect.objectContaining({ objectId: null, kind: expect.stringContaining("kind") })],
  },
};

const isNullableText = (field: z.core.$ZodType | undefined): boolean => {
  const type = field instanceof z.ZodDefault ? field.unwrap() : field;
  return type instanceof z.ZodNullable && type.unwrap() instanceof z.ZodString;
};

describe.each(ENTITIES.map((entity) => [entity.name, entity] as const))("%s", (name, { schema }) => {
  it.each([0, 1])("comes back from the page as it went there (seed %i)", (seed) => {
    const wire = sampleOf(schema, seed) as WireRecord;
    // With every menu open the list of menus says nothing.
    if (wire.menusFull) wire.menus = [];
    const codec = codecByName.get(name);
    const page = codec?.toLegacy(Object.freeze(wire));
    const back = sent(codec?.fromLegacy(Object.freeze(page ?? { id: "" })) ?? {});

    expect(deriveCreateSchema(schema).safeParse(back).error).toBeUndefined();
    expect(back).toEqual({ ...sent(wire), ...NOT_KEPT[name] });
  });

  it("may be made with nothing but what it needs", () => {
    // The parcel of a round is shown and never sent.
    const ship = { co: "한진", no: "12-3", at: "어제" };
    const page = { id: "a", updated: "2026-08-11", by: "100001", ship, ...NEEDED[name] };
    const body = sent(codecByName.get(name)?.fromLegacy(page) ?? {});
    const { error } = deriveCreateSchema(schema).safeParse(body);
    expect(error, "a field without a default stands in tests/needed-fields.ts").toBeUndefined();
  });

  it("sends a link or date that was emptied as nothing", () => {
    const codec = codecByName.get(name);
    const page = codec?.toLegacy(sampleOf(schema, 0) as WireRecord) ?? { id: "" };
    const emptied = Object.entries(page).map(([key, value]) => [key, typeof value === "string" ? "" : value]);
    const before = codec?.fromLegacy(page) ?? {};
    const after = codec?.fromLegacy(Object.fromEntries(emptied)) ?? {};
    for (const key of Object.keys(after))
      if (isNullableText(schema.shape[key])) expect([null, before[key]], key).toContain(after[key]);
  });
});

it("has a codec for each kind, in the same order", () => {
  expect([...codecByName.keys()]).toEqual([...entityByName.keys()]);
  expect(entityByName.get("constructor")).toBeUndefined();
});

describe("what a client may send", () => {
  const accepts = (name: string, derive: typeof derivePatchSchema, body: WireRecord): boolean => {
    const entity = entityByName.get(name);
    return entity !== undefined && derive(entity.schema).safeParse(body).success;
  };

  it("is exactly what a patch names: no default fills itself in", () => {
    const entity = entityByName.get("influencers");
    expect(entity && derivePatchSchema(entity.schema).parse({ note: "x" })).toEqual({ note: "x" });
  });

  it.each<[string, WireRecord, boolean]>([
    ["influencers", { id: "a" }, false],
    ["influencers", { version: 2 }, false],
    ["influencers", { payoutAt: null }, true],
    ["campaigns", { shipTrackingNo: null }, false],
    ["presence", { staffId: "100001" }, true],
    ["tasks", { prog: 100 }, true],
    ["tasks", { prog: 101 }, false],
    ["tasks", { prog: -1 }, false],
    ["tasks", { prog: 0.5 }, false],
    ["crm", { budget: 0 }, true],
    ["crm", { budget: -1 }, false],
    ["crm", { budget: 1.5 }, false],
    ["tasks", { kind: "" }, true],
    ["tasks", { prio: "Normal" }, false],
    ["tasks", { dueOn: "2026-8-1" }, false],
    ["tasks", { dueSetAt: "2026-08-11" }, true],
    ["tasks", { dueSetAt: "2026-08-11T10:00:00+09:00" }, true],
    ["tasks", { dueSetAt: "foo 1" }, false],
    ["tasks", { dueSetAt: "2026-08-11T99:00:00Z" }, false],
  ])("patch of %s with %j: %s", (name, body, accepted) => {
    expect(accepts(name, derivePatchSchema, body)).toBe(accepted);
  });

  it("may leave out fields that came later, not those that were always there", () => {
    const { phone, ...older } = sent(
      sampleOf(entityByName.get("influencers")?.schema ?? z.never(), 0) as WireRecord,
    );
    expect(phone).toBeTypeOf("string");
    expect(accepts("influencers", deriveCreateSchema, older)).toBe(true);
    const { managerId, ...broken } = older;
    expect(managerId).toBeTypeOf("string");
    expect(accepts("influencers", deriveCreateSchema, broken)).toBe(false);
  });
});

it.each<[string, WireRecord, string | undefined]>([
  ["tasks", { private: true, coOwnerIds: [] }, undefined],
  ["tasks", { private: false, coOwnerIds: ["100002"] }, undefined],
  ["tasks", { private: true, coOwnerIds: ["100002"] }, "private task 는 공동 담당을 가질 수 없습니다"],
  ["leaves", { fromOn: "2026-08-09", toOn: "2026-08-09" }, undefined],
  ["leaves", { fromOn: "2026-08-10", toOn: "2026-08-09" }, "휴가 시작일이 종료일보다 늦습니다"],
])("%s with %j as a whole: %s", (name, record, message) => {
  expect(entityByName.get(name)?.crossField?.(record)).toBe(message);
});

it("reads a task as older screens left it", () => {
  const page = {
    id: "t1",
    text: "촬영 준비",
    owner: "100001",
    owners: ["100001", "100002", "100001"],
    created: "2026-08-11",
    due: "",
    kind: "",
    done: false,
    rx: "12",
  };
  expect(codecByName.get("tasks")?.fromLegacy(page)).toMatchObject({
    ownerId: "100001",
    coOwnerIds: ["100002"],
    dueOn: null,
    doneOn: null,
    kind: null,
    boardX: null,
    prio: "normal",
    shared: true,
    private: false,
  });
});

it.each<[string, string, unknown, unknown]>([
  ["tasks", "subs", [null, 5, [null], { later: 1 }], [{ later: 1, t: "", done: false }]],
  ["projects", "comments", [null, { text: 5 }], [{ by: "", text: "5", at: "" }]],
  ["presence", "log", "안", []],
  ["proposals", "bullets", ["가", null, {}], ["가"]],
  ["proposals", "blocks", [null, { price: "50000", rows: [null] }], [{ price: 50_000, rows: [], shots: [] }]],
  ["scripts", "blocks", [[], { rows: {} }], [{ rows: [], preset: null }]],
  ["scripts", "scenes", { "b:0": null, "b:1": { act: 5 }, __head: "가" }, { "b:1": { act: "5" } }],
  ["crm", "tags", { industry: "뷰티" }, { industry: [] }],
  ["mails", "cc", { a: 1 }, ""],
])("reads of what %s hold as %s only what a screen can draw: %j", (name, field, stored, read) => {
  expect(codecByName.get(name)?.forScreens({ id: "x", [field]: stored })).toMatchObject({ [field]: read });
});

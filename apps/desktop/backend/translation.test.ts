import { expect, it } from "vitest";
import type { WireRecord } from "../../../contracts/entity";
import { newRecord } from "../../../contracts/new-record";
import { type CollectionName, codecByName, ENTITIES } from "../../../contracts/registry";
import { type AnyRecord, Translation } from "./translation";

const DAY = "2026-08-11";
/** What records cannot do without, whatever their kind, and the files of an inquiry. */
const NEEDED = {
  ...{ at: DAY, created: DAY, from: DAY, to: DAY, start: "09:00", end: "18:00" },
  ...{ url: "https://a.example", files: [{ name: "제품.png", path: "a.png", kind: "제품" }] },
};

/** Missing, nothing, unknown, and of other types. */
const ODD = [undefined, null, "다음 버전의 값", -5, 0.5, true, [null, 5, [], {}], { more: null }];

it.each(ENTITIES.map(({ name, schema }) => [name, Object.keys(schema.shape)] as const))(
  "reads %s with any one field odd, and saves the others without that one",
  (name, fields) => {
    const form = new Translation(name);
    /** The fields that the server hears of when one text after the other changes. */
    const heard = (wire: WireRecord): [string, string[]][] => {
      const known = form.pageForm(Object.freeze(wire), undefined);
      expect(form.patchOf(known, structuredClone(known))).toEqual({});
      return Object.entries(known).flatMap(([key, text]) =>
        typeof text === "string" && key !== "id"
          ? [[key, Object.keys(form.patchOf(known, { ...known, [key]: `${text} 더` }))]]
          : [],
      );
    };
    const sound: WireRecord = {
      ...codecByName
        .get(name)
        ?.fromLegacy(newRecord(name as CollectionName, { id: "a", ...NEEDED } as object)),
      createdAt: `${DAY}T01:00:00.000Z`,
    };
    const usual = new Map(heard(sound));
    expect(usual.size).toBeGreaterThan(0);
    for (const field of fields.filter((one) => form.idOf({ [one]: "a" }) !== "a"))
      for (const odd of ODD) {
        const { [field]: _, ...rest } = sound;
        const wrong = heard(odd === undefined ? rest : { ...rest, [field]: odd }).filter(
          ([key, sent]) => sent.includes(field) && usual.has(key) && !usual.get(key)?.includes(field),
        );
        expect(wrong, `${field} as ${JSON.stringify(odd)}`).toEqual([]);
      }
  },
);

it("sends fields that came later only where they say something", () => {
  const form = new Translation("campaigns");
  const round = newRecord("campaigns", { id: "r1", brand: "루담" });
  expect(form.newBodyOf(round)).not.toHaveProperty("videoUrl");
  expect(form.newBodyOf({ ...round, video: "https://v.example" } as never)).toHaveProperty("videoUrl");
  // An older server does not show them either.
  const { videoUrl, ...older } = form.bodyOf(round);
  const known = form.pageForm(older, undefined);
  expect(form.patchOf(known, { ...known, note: "메모" } as AnyRecord)).toEqual({ note: "메모" });
});

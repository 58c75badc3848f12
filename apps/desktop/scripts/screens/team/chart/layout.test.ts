import { afterEach, expect, test } from "vitest";
import { newRecord } from "../../../../../../contracts/new-record";
import { S } from "../../../core/store";
import { chartPlaces, type Place } from "./layout";

const BOXES = [232, 208, 190, 176];

/** Departments as "name above". */
const places = (...units: string[]) =>
  chartPlaces(
    units.map((text) => {
      const [id = "", parent = null] = text.split(" ");
      return newRecord("org", { id, parent });
    }),
  );

/** The middle of each box, with the width that it has on its level. */
function boxes(row: readonly Place[], from = 0, level = 0): { id: string; x: number; level: number }[] {
  let left = from;
  return row.flatMap((place) => {
    const middle = left + place.width / 2;
    left += place.width;
    const below = place.kids.reduce((wide, kid) => wide + kid.width, 0);
    return [
      { id: place.unit.id, x: middle + place.shift, level },
      ...boxes(place.kids, middle - below / 2, level + 1),
    ];
  });
}

afterEach(() => {
  delete S.orgShut;
});

const COMPANY = ["a", "b a", "c a", "d a", "e b", "f b", "g b", "h e", "i e", "j g", "k d", "l"];

test("each department stands over the middle of those below it, and none covers another", () => {
  const found = boxes(places(...COMPANY));
  const at = (id: string) => found.find((box) => box.id === id)?.x ?? Number.NaN;
  for (const [above, first, last] of ["abd", "beg", "ehi", "gjj", "dkk"])
    expect(at(above ?? "")).toBeCloseTo((at(first ?? "") + at(last ?? "")) / 2);
  for (const [level, width] of BOXES.entries()) {
    const row = found.filter((box) => box.level === level).map(({ x }) => x);
    for (const [place, x] of row.slice(1).entries()) expect(x - (row[place] ?? 0)).toBeGreaterThan(width);
  }
});

test("a folded department takes the room of its own box, and counts what it hides", () => {
  S.orgShut = ["b"];
  const [company] = places(...COMPANY);
  expect(company?.kids.map(({ kids, below, width }) => [kids.length, below, width])).toEqual([
    [0, 3, 226],
    [0, 0, 226],
    [1, 1, 226],
  ]);
});

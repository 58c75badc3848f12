// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Proposal } from "../../../../../contracts";
import { dotted } from "../../base/korean";
import { newStaff } from "../../core/people";
import { DB, S } from "../../core/store";
import { lightCopy, wholeCopy } from "../../core/trash/light";
import { newBrand } from "../brands/brands";
import { isUntouched, ppPresetGroups, removePiece } from "./pieces";
import { ppSet, shownAt } from "./places";
import { besideTotal } from "./pricing";
import { newBlock, newProposal, ppBlock } from "./proposal";
import { workOf } from "./won";

beforeEach(() => {
  S.me = "111111";
  DB.staff = [newStaff({ id: "222222" })];
});

const offer = (): Proposal =>
  newProposal({
    id: "p",
    brand: "다솜하우스",
    owner: "222222",
    blocks: [
      { ...ppBlock("pklook"), id: "a" },
      { ...ppBlock("magazine"), id: "b" },
      newBlock({ id: "c", title: "카드", price: 1_234_567 }),
    ],
  });

test.each([
  ["lead", "두 줄\n글", "두 줄\n글"],
  ["bullets.1", "둘째", "둘째"],
  ["blocks.b.title", "매거진", "매거진"],
  ["blocks.b.rows.0.v", "내용", "내용"],
  ["blocks.a.price", "1,200", "1,200"],
  ["blocks.a.price", "없음", ""],
  ["blocks.gone.price", "450", ""],
  ["blocks.a.price", "500만원", "500"],
  ["blocks.a.price", "3,500,000", "350"],
  ["blocks.a.price", "35,000원", "35,000원"],
  ["blocks.a.price", "10,000", "10,000"],
  ["blocks.a.price", "3,512,000원", "500"],
  ["pkgDis", "50만", "500,000"],
  ["pkgDis", "50", "1,460,000"],
])("at %s, %s is written and %s shown", (place, typed, shown) => {
  const proposal = offer();
  ppSet(proposal, place, typed);
  expect(shownAt(proposal, place)).toBe(shown);
});

test("a piece is free once its price says so, and agreed later without one", () => {
  const proposal = offer();
  const read = ["무료", "", "0", "0원", "450", "서비스", "협의"].map((typed) => {
    ppSet(proposal, "blocks.a.price", typed);
    return dotted(shownAt(proposal, "blocks.a.price"), besideTotal(proposal));
  });
  const [free, later] = ["무료 · VAT 포함", "VAT 포함 · 협의 항목 별도"];
  expect(read).toEqual([free, later, later, free, "450 · VAT 포함", free, later]);
});

test("what is written into a piece stays there when another one goes, and the discount follows", () => {
  const proposal = offer();
  expect(shownAt(proposal, "blocks.c.price")).toBe("123");
  removePiece(proposal, "a");
  ppSet(proposal, "blocks.b.price", "450");
  expect(proposal).toMatchObject({
    blocks: [
      { id: "b", price: 4_500_000 },
      { id: "c", price: 1_234_567 },
    ],
    pkgDis: 470_000,
  });
});

test.each([
  [{}, true],
  [{ title: "다른 이름" }, false],
  [{ price: 1 }, false],
  [{ shots: [null, "data:image/png;base64,AAAA"] }, false],
  [{ preset: null }, false],
])("a piece with %j is as its programme made it: %s", (more, expected) =>
  expect(isUntouched({ ...ppBlock("street"), ...more })).toBe(expected),
);

test("programmes stand under what they are, products first", () => {
  expect(ppPresetGroups().map(({ label, hint, sub, items }) => [label, hint, sub, items.length])).toEqual([
    ["본 상품", "이것만으로 팔린다", false, 9],
    ["붙는 것", "본 상품에 더한다", true, 3],
    ["진행 방식", "본 상품의 조건을 바꾼다", true, 1],
  ]);
});

test("each piece becomes a project with its steps, a week after the one before", () => {
  const work = workOf(offer(), "2026-08-10");
  expect(work.map(({ project }) => [project.title, project.bm, project.channel, project.due])).toEqual([
    ["다솜하우스 · 포켓룩 메인 콘텐츠", "vantu", "yt-shorts", "2026-08-24"],
    ["다솜하우스 · V·MAGAZINE 캐러셀", "magazine", "mag-web", "2026-08-31"],
    ["다솜하우스 · 카드", "vantu", "yt-main", "2026-09-07"],
  ]);
  const [, second] = work;
  expect(second?.project).toMatchObject({ assignee: "222222", pm: "111111", fromProp: "p", start: null });
  expect(second?.tasks.map(({ due, prio }) => [due, prio])).toEqual([
    ["2026-08-21", "high"],
    ["2026-08-23", "normal"],
    ["2026-08-25", "normal"],
    ["2026-08-27", "normal"],
    ["2026-08-29", "normal"],
  ]);
  expect(second?.tasks[0]).toMatchObject({
    text: "다솜하우스 V·MAGAZINE 캐러셀 · 기획안 확정",
    owner: "222222",
    by: "111111",
    proj: second?.project.id,
    start: "2026-08-10",
    shared: true,
  });
  // The owner has left: it falls to whoever has the advertiser now, else to whoever told that the proposal was won.
  DB.staff = [newStaff({ id: "333333" })];
  DB.crm = [newBrand({ id: "b", owner: "333333" })];
  const workers = ["b", null].flatMap((crm) => {
    const [first] = workOf({ ...offer(), crm });
    return [first?.project.assignee, first?.tasks[0]?.owner];
  });
  expect(workers).toEqual(["333333", "333333", "111111", "111111"]);
});

test("a copy without pictures takes them from what came back, and none of what was never there", () => {
  const picture = "data:image/jpeg;base64,AAAA";
  const shots = (...of: (string | null)[]) => ({ id: "a", shots: of });
  const copy = lightCopy({ lead: "새 글", blocks: [shots(picture, null)] });
  expect(JSON.stringify(copy)).not.toContain("base64");
  const found = { lead: "글", blocks: [{ id: "b", shots: [] }, shots(picture, picture)] };
  expect(wholeCopy(copy, found)).toEqual({ lead: "새 글", blocks: [shots(picture, null)] });
  expect(wholeCopy(copy)).toEqual({ lead: "새 글", blocks: [shots(null, null)] });
});

// @vitest-environment happy-dom
import { beforeEach, expect, it, test } from "vitest";
import { newPage } from "../../../../../tests/new-page";
import { nothing } from "../../base/html";
import { VIEWS } from "../../core/render";
import { S } from "../../core/store";
import { DASH_DEFAULT, dashLayout, normLayout, saveDash } from "./layout";

beforeEach(() => {
  localStorage.clear();
  newPage();
  S.me = "100001";
  VIEWS.crm = () => nothing;
});

test.each([
  [undefined, []],
  ["cal", []],
  [["cal", "nope", null], [{ k: "cal", s: 0 }]],
  [
    [{ k: "focus", s: 5 }, { k: "gone", s: 0 }, { k: "act" }, { k: "toString" }],
    [
      { k: "focus", s: 1 },
      { k: "act", s: 0 },
    ],
  ],
])("%j is read as a layout", (stored, layout) => expect(normLayout(stored)).toEqual(layout));

it("begins with the standard layout once, and keeps what the person makes of it", () => {
  localStorage.setItem("kovi8-dash-100001", `["cal"]`);
  expect(dashLayout()).toEqual(DASH_DEFAULT);
  expect(localStorage.getItem("kovi8-dashv2-100001")).toBe("1");
  saveDash([{ k: "cal", s: 1 }]);
  delete S.dashCache;
  expect(dashLayout()).toEqual([{ k: "cal", s: 1 }]);
});

it("is nobody else's, whoever the page took the person for at first", () => {
  S.me = "";
  dashLayout();
  S.me = "100002";
  saveDash([{ k: "act", s: 0 }]);
  S.me = "100001";
  expect(dashLayout()).toEqual(DASH_DEFAULT);
  expect(Object.keys(localStorage)).not.toContain("kovi8-dash-");
});

it("gives the standard widgets back to whom it would show none", () => {
  dashLayout();
  saveDash([]);
  expect(dashLayout()).toEqual(DASH_DEFAULT);
  expect(localStorage.getItem("kovi8-dash-100001")).toBe("[]");
  saveDash([{ k: "crmw", s: 0 }]);
  expect(dashLayout()).toHaveLength(1);
  delete VIEWS.crm;
  expect(dashLayout()).toEqual(DASH_DEFAULT);
});

// @vitest-environment happy-dom
import { beforeEach, expect, it } from "vitest";
import { newPage } from "../../../../tests/new-page";
import { applyPrefs, DB, S, savePrefs } from "./store";

const KEY = "kovi8-prefs";
const DEFAULTS = {
  theme: "light",
  accent: "#0071e3",
  me: "",
  seen: 0,
  ret: { notes: "1w", acts: "1m", mails: "1m", uploads: "1m", presence: "1w" },
  navHide: {},
  lockMin: undefined,
  notifyKinds: undefined,
};

beforeEach(() => {
  localStorage.clear();
  newPage();
});

it.each<[string, string | null, object]>([
  ["nothing", null, {}],
  ["what no longer reads", "{theme", {}],
  ["another form", "[1]", {}],
  ["one log's choice", `{"ret":{"acts":"3m"}}`, { ret: { ...DEFAULTS.ret, acts: "3m" } }],
  ["values of the wrong type", `{"lockMin":"30","notifyKinds":"inq","navHide":[],"accent":7,"seen":"2"}`, {}],
  [
    "a person, who is only a hint",
    `{"me":"100002","theme":"dark","lockMin":0}`,
    { theme: "dark", lockMin: 0 },
  ],
])("starts from the defaults when the device keeps %s", (_, kept, differs) => {
  if (kept !== null) localStorage.setItem(KEY, kept);
  applyPrefs();
  expect(S).toMatchObject({ ...DEFAULTS, ...differs });
});

it("brings this device's tastes into a new page, and nothing else", () => {
  Object.assign(S, { me: "100001", theme: "dark", navHide: { "100001": ["crm"] }, crm: "c1" });
  DB.meta = { teamOpen: true };
  DB.crm.push({ id: "c1" } as never);
  savePrefs();
  newPage();
  expect(S).toMatchObject({ me: "", theme: "dark", navHide: { "100001": ["crm"] } });
  expect([S.crm, DB.meta, DB.crm.length]).toEqual([undefined, undefined, 0]);
});

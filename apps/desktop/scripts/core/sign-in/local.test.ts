// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { nothing } from "../../base/html";
import { hooks } from "../hooks";
import { VIEWS } from "../render";
import { DB, S } from "../store";
import { devLocalMode, enterDevLocal } from "./local";

const serve = (src: string) =>
  vi.spyOn(document, "scripts", "get").mockReturnValue([{ getAttribute: () => src }] as never);
const open = (hostname: string, search = "") => vi.stubGlobal("location", { hostname, search, hash: "" });

beforeEach(() => {
  serve("/@vite/client");
  open("localhost");
});
afterEach(() => vi.unstubAllGlobals());

const NOBODY = { connected: false, signedIn: false };

it.each(["localhost", "127.0.0.1", "10.0.0.7", "192.168.0.7", "172.16.0.7", "172.31.0.7"])(
  "opens on example data when a development server serves the page from %s",
  (host) => {
    open(host);
    expect(devLocalMode(NOBODY)).toBe(true);
  },
);

it.each<[string, () => void, Partial<typeof NOBODY>?]>([
  ["an address outside the office", () => open("172.32.0.7")],
  ["a name that only begins like one of its addresses", () => open("10.example.com")],
  ["the installed application", () => vi.stubGlobal("kvosUpdate", {})],
  ["the installed application's assistant", () => vi.stubGlobal("kvosPyxi", {})],
  ["a page that no development server serves", () => serve("/scripts/main.js")],
  ["whoever asks for the sign-in screen", () => open("localhost", "?login")],
  ["a page with a server", () => {}, { connected: true }],
  ["somebody who has signed in", () => {}, { signedIn: true }],
])("never shows example data to %s", (_, arrange, state) => {
  arrange();
  expect(devLocalMode({ ...NOBODY, ...state })).toBe(false);
});

it("enters as the example PM, with one badge", async () => {
  VIEWS.dash = () => nothing;
  hooks.exampleRecords = async () => ({ crm: [newRecord("crm", { brand: "보람상점" })] });
  await enterDevLocal();
  await enterDevLocal();
  expect(S.me).toBe("100001");
  expect(document.querySelectorAll("#devbadge")).toHaveLength(1);
  expect(DB.crm.map(({ brand }) => brand)).toEqual(["보람상점"]);
});

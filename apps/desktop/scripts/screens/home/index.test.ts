// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { DB, S } from "../../core/store";
import { publishing } from "./widgets/publishing";
import "./index";

it("asks for today's state until it is chosen, and offers the choice", () => {
  document.body.innerHTML = `<main id="view"></main><div id="pres-pop"></div>`;
  S.me = "100001";
  render();
  const face = $("#dash-me");
  expect([$("#dash-pe")?.textContent, face?.title]).toEqual([
    "👋",
    "오늘 근무 상태를 정해주세요 · 눌러서 바꾸기",
  ]);
  face?.click();
  expect($("#pres-pop.on [data-pres=in]")).not.toBeNull();
});

it("says of an issue on the web that it is out", () => {
  DB.uploads = [newRecord("uploads", { kind: "magazine", target: "web", state: "live" })];
  expect(publishing(1, 3).text).toContain("발행됨");
});

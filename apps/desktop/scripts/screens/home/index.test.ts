// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { S } from "../../core/store";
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

// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { $ } from "../../base/dom";
import "./double-click";

it("leaves the row that moves up to a third press, as people clear a list", () => {
  document.body.innerHTML = ["a", "b", "c", "d"]
    .map((id) => `<p data-id="${id}"><button data-a="delete">✕</button></p>`)
    .join("");
  document.body.addEventListener("click", ({ target }) => (target as Element).parentElement?.remove());
  const left = [1, 2, 3, 4].map((detail) => {
    $("button")?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
    return document.body.childElementCount;
  });
  expect(left).toEqual([3, 3, 2, 1]);
});

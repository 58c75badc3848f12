// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { $ } from "../../base/dom";
import { html } from "../../base/html";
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

it.each([
  ["makes one thing", html`<button data-a="add">추가</button>`, 1],
  ["ticks a box once", html`<label>오늘 다시 보지 않기<input type="checkbox"></label>`, 1],
  ["goes on by two weeks", html`<button data-a="week" data-by="1">다음 주</button>`, 2],
])("two clicks, one right after the other: %s", (_, markup, times) => {
  let count = 0;
  document.body.innerHTML = markup.text;
  const place = document.body.firstElementChild;
  place?.addEventListener("click", (event) => {
    event.stopPropagation();
    if (event.target === place) count++;
  });
  for (const detail of [1, 2])
    place?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
  expect(count).toBe(times);
  // A moment later, it is meant.
  place?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1 }));
  expect(count).toBe(times + 1);
});

// @vitest-environment happy-dom
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { $$ } from "../../base/dom";
import { fillIcons } from "./icons";

test("every icon that the page's frame names has a drawing", () => {
  document.body.innerHTML = readFileSync("apps/desktop/index.html", "utf8").replace(
    /[\s\S]*<body>|<script[\s\S]*/g,
    "",
  );
  fillIcons(document);
  const icons = $$<SVGSVGElement>("svg.ic");
  // Without a floor on the count, a pattern that cut away the whole page would leave nothing to
  // check, and the test would still pass.
  expect(icons.length).toBeGreaterThan(20);
  expect(icons.filter((svg) => !svg.firstChild).map((svg) => svg.dataset.icon)).toEqual([]);
});

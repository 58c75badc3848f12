import { readFileSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { importInPage, type OpenPage } from "../tools/page";
import { openSources } from "./page";

let opened: OpenPage;
let page: Page;
beforeAll(async () => {
  opened = await openSources("/controls.html", ".shelf");
  page = opened.page;
  // Colours are read where they end, not on their way there.
  await page.addStyleTag({ content: "* { transition: none !important; animation: none !important; }" });
});

afterAll(() => opened?.close());

/** Text that reads worse than 4.5:1 on what lies behind it, with its ratio. Faded and switched-off parts may. */
function faintText(): string[] {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 1;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return ["no canvas"];
  const luminance = (layers: string[]): number => {
    for (const layer of layers) {
      context.fillStyle = layer;
      context.fillRect(0, 0, 1, 1);
    }
    const [r = 0, g = 0, b = 0] = [...context.getImageData(0, 0, 1, 1).data].map((part) => {
      const share = part / 255;
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  };
  const faint = new Set<string>();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim() ?? "";
    const element = texts.currentNode.parentElement;
    if (!element || !/[\p{L}\p{N}]/u.test(text) || !element.checkVisibility({ visibilityProperty: true }))
      continue;
    const around: Element[] = [];
    for (let at: Element | null = element; at; at = at.parentElement) around.unshift(at);
    const styles = around.map((at) => getComputedStyle(at));
    if (element.closest(":disabled, option") || styles.some(({ opacity }) => Number(opacity) < 1)) continue;
    const grounds = ["#fff", ...styles.map(({ backgroundColor }) => backgroundColor)];
    const behind = luminance(grounds);
    const ink = luminance([...grounds, getComputedStyle(element).color]);
    const ratio = (Math.max(behind, ink) + 0.05) / (Math.min(behind, ink) + 0.05);
    if (ratio < 4.5) faint.add(`${element.className || element.tagName}: ${text} ${ratio.toFixed(2)}`);
  }
  return [...faint];
}

test.each(["light", "dark"])(
  "text reads well on every ground in the %s theme, whatever the accent",
  async (theme) => {
    const accents = await page.$$eval("[data-accent]", (all) =>
      all.map((at) => at.getAttribute("data-accent")),
    );
    expect(accents).toHaveLength(6);
    const faint: Record<string, string[]> = {};
    for (const accent of accents) {
      await page.evaluate(
        ([to, color]) => {
          document.documentElement.dataset.theme = to ?? "";
          document.documentElement.style.setProperty("--accent", color ?? "");
        },
        [theme, accent],
      );
      const found = await page.evaluate(faintText);
      if (found.length) faint[accent ?? ""] = found;
    }
    expect(faint).toEqual({});
  },
);

interface Rule {
  sheet: string;
  selector: string;
  text: string;
}

/** Every rule of our sheets, those within others too. */
function styleRules(): Rule[] {
  const found: Rule[] = [];
  const read = (rules: CSSRuleList, sheet: string): void => {
    for (const rule of rules) {
      const selector = rule instanceof CSSStyleRule ? rule.selectorText : "";
      found.push({ sheet, selector, text: rule.cssText });
      if ("cssRules" in rule && !(rule instanceof CSSKeyframesRule))
        read(rule.cssRules as CSSRuleList, sheet);
    }
  };
  for (const { href, cssRules } of document.styleSheets)
    if (href?.includes("/styles/")) read(cssRules, href.split("/").pop() ?? "");
  return found;
}

test("the style sheets may travel in documents: no addresses, and after the reset no elements and no ids", async () => {
  const rules = await page.evaluate(styleRules);
  expect(rules.map(({ sheet }) => sheet)).toContain("02-base.css");
  expect(rules.filter(({ text }) => /url\(/.test(text))).toEqual([]);
  const wrong = rules.filter(({ sheet, selector }) => {
    const elements = selector.replace(/::?[\w-]+(\(select\)|\(\d+ of \.[\w-]+\))?|\[[^\]]*\]|\.[\w-]+/g, "");
    return /#/.test(selector) || (/[a-z]/i.test(elements) && sheet !== "02-base.css");
  });
  expect(wrong.map(({ sheet, selector }) => `${sheet}: ${selector}`)).toEqual([]);
  // There, a rule within another goes by the & that is written. The browser adds those that are left out.
  const marks = (text: string): number => text.split("&").length;
  const unmarked = [...new Set(rules.map(({ sheet }) => sheet))].filter((name) => {
    const read = rules.map(({ sheet, selector }) => (sheet === name ? selector : "")).join();
    return marks(read) > marks(readFileSync(`apps/desktop/public/styles/${name}`, "utf8"));
  });
  expect(unmarked).toEqual([]);
});

test("every class can be found: on the page of controls, or in the page's frame", async () => {
  const told = await page.$$eval(".sample-n", (all) => all.map(({ textContent }) => textContent).join(" "));
  const frame = readFileSync("apps/desktop/index.html", "utf8")
    .match(/class="[^"]*"/g)
    ?.join(" ");
  const known = new Set(`${told} ${frame}`.split(/[^\w-]+/));
  const rules = await page.evaluate(styleRules);
  const classes = rules.flatMap(({ selector }) => selector.match(/(?<=\.)[a-z][\w-]*/gi) ?? []);
  expect([...new Set(classes)].filter((name) => !known.has(name))).toEqual([]);
});

test("a panel with many rows stands above its opener, not over it", async () => {
  const panel = importInPage<typeof import("./in-page/panel")>(page, "tests/in-page/panel.ts");
  expect(await panel.gapAbove()).toBe(8);
});

test("a contrast theme of the system takes no ground from under the text", async () => {
  const groundWith = async (forcedColors: "active" | "none") => {
    await page.emulateMedia({ forcedColors });
    await page.reload();
    return page.screenshot({ clip: { x: 0, y: 0, width: 8, height: 8 } });
  };
  expect(await groundWith("active")).toEqual(await groundWith("none"));
});

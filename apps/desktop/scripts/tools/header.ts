import { $ } from "../base/dom";
import { hooks } from "../core/hooks";
import { ACCENTS, S, savePrefs } from "../core/store";

/** Light or dark, and the one colour the person chose with the ink that reads on it. */
export function applyTheme(): void {
  const { dataset, style } = document.documentElement;
  dataset.theme = S.theme;
  const accent = ACCENTS.find(({ color }) => color === S.accent) ?? ACCENTS[0];
  style.setProperty("--accent", accent.color);
  style.setProperty("--accent-ink", accent.ink);
}
hooks.applyTheme = applyTheme;

$("#theme-btn")?.addEventListener("click", () => {
  S.theme = S.theme === "dark" ? "light" : "dark";
  applyTheme();
  savePrefs();
});

/** The buttons people seldom need stand folded behind "more", which takes the focus of a button that goes. */
function unfold(open: boolean): void {
  const [group, more] = [$("#more-grp"), $("#more-btn")];
  if (!open && group?.contains(document.activeElement)) more?.focus();
  group?.classList.toggle("on", open);
  more?.setAttribute("aria-expanded", String(open));
}

$("#more-btn")?.addEventListener("click", () => unfold(!$("#more-grp")?.classList.contains("on")));
document.addEventListener("click", ({ target }) => {
  if (target instanceof Node && !$("#bar-r")?.contains(target)) unfold(false);
});

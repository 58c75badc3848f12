import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { ACCENTS, S, savePrefs } from "../../core/store";
import { chips, wireOneChip } from "../../ui/fields/chips";
import { confetti } from "../../ui/layers/confetti";
import { applyTheme } from "../header";
import { type SettingsPart, settingCaption, settingTitle } from "./part";

export const accentPart: SettingsPart = {
  view: () => html`
    ${settingTitle("강조 색")}${settingCaption("인터페이스는 무채색을 유지하고, 강조 요소에만 이 색을 씁니다")}
    ${chips(
      "accent",
      ACCENTS.map(({ color, name }) => ({
        value: color,
        label: html`<span class="dot" style="--k:${color}"></span>${name}`,
        title: name,
      })),
      S.accent,
    )}`,
  wire: (box) =>
    wireOneChip(box, "accent", (color) => {
      S.accent = color;
      applyTheme();
      savePrefs();
      confetti($(`[data-v="${color}"]`, box)?.getBoundingClientRect(), 10, 45);
    }),
};

const THEMES = [
  { value: "light", label: "라이트" },
  { value: "dark", label: "다크" },
];

export const themePart: SettingsPart = {
  view: () => html`${settingTitle("테마")}${chips("theme", THEMES, S.theme)}`,
  wire: (box) =>
    wireOneChip(box, "theme", (value) => {
      S.theme = value === "dark" ? "dark" : "light";
      applyTheme();
      savePrefs();
    }),
};

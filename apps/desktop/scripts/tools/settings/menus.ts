import { $, $$, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { 조사 } from "../../base/korean";
import { ALWAYS_ON, canSee, MENU_LABEL, PICKABLE_MENUS, routeHidden } from "../../core/access";
import { menuGroups, navIsHidden, renderNav, setNavHidden, staffMenuName } from "../../core/frame/sidebar";
import { type SettingsPart, settingCaption, settingTitle } from "./part";

type Menu = (typeof PICKABLE_MENUS)[number];

const candidates = (): Menu[] => PICKABLE_MENUS.filter((route) => canSee(route) && !routeHidden(route));

const alwaysOn = (): string =>
  ALWAYS_ON.map((route) => (route === "staff" ? staffMenuName() : MENU_LABEL[route as Menu])).join(" · ");

const menuSwitch = (route: Menu): Markup => html`
  <label class="ck"><input type="checkbox" class="ck-i" data-menu="${route}" ${!navIsHidden(route) && "checked"}>${MENU_LABEL[route]}</label>`;

const myMenuHTML = (): Markup => html`<div class="col">
  <div class="kv">${menuGroups(candidates()).map(
    ({ name, menus }) =>
      html`<span class="kv-k">${name}</span><div class="picks" role="group" aria-label="${name}">${menus.map(menuSwitch)}</div>`,
  )}</div>
  <div class="row"><span class="note" data-count></span><button type="button" class="btn sm" data-all>전부 켜기</button></div>
  <p class="note">${조사(alwaysOn(), "은")} 없으면 앱을 쓸 수 없어 늘 보입니다.<br>접은 메뉴도 권한은 그대로예요 — 주소로 들어가면 열립니다.</p></div>`;

export const menusPart: SettingsPart = {
  view: () => html`
    ${settingTitle("내 메뉴")}${settingCaption("안 쓰는 메뉴는 접어 둘 수 있어요 · 권한은 그대로라 언제든 다시 켤 수 있습니다")}
    ${myMenuHTML()}`,
  wire(box) {
    const switches = $$<HTMLInputElement>("[data-menu]", box);
    const all = $("[data-all]", box);
    /** The list is made anew from the switches, so a menu the person may no longer open leaves it. */
    const apply = (): void => {
      const hidden = switches.filter(({ checked }) => !checked).map(({ dataset }) => dataset.menu ?? "");
      setNavHidden(hidden);
      all?.toggleAttribute("hidden", !hidden.length);
      write($("[data-count]", box), hidden.length ? `${hidden.length}개 접어 둠` : "모두 보임");
      renderNav();
    };
    for (const one of switches) one.addEventListener("change", apply);
    all?.addEventListener("click", () => {
      for (const one of switches) one.checked = true;
      apply();
    });
    apply();
  },
};

import type { Staff } from "../../../../../contracts";
import { $, $$, fill, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { 조사 } from "../../base/korean";
import { ALWAYS_ON, MENU_LABEL, type Perm, PICKABLE_MENUS } from "../../core/access";
import { menuGroups } from "../../core/frame/sidebar";
import { chosenMenus, type Menu, menuNeeds } from "../../domain/team/menus";

type Rights = Pick<Staff, "perm" | "menus" | "menusFull">;

const LEVEL: Record<Perm, string> = { pm: "PM", lead: "팀장", member: "팀원" };

function menuSwitch(menu: Menu, perm: Perm, on: boolean): Markup {
  const needs = menuNeeds(menu, perm);
  const locked =
    perm === "pm" ? "PM 은 모든 화면이 열립니다" : needs && `${LEVEL[needs]} 이상만 열 수 있어요`;
  return html`<label class="ck"${locked && html` title="${locked}"`}><input type="checkbox" class="ck-i" data-menu="${menu}" ${(on || perm === "pm") && "checked"} ${locked && "disabled"}>${MENU_LABEL[menu]}</label>`;
}

function menuPickHTML(rights: Rights): Markup {
  const chosen = chosenMenus(rights);
  return html`${menuGroups(PICKABLE_MENUS).map(
    ({ name, menus }) =>
      html`<span class="kv-k">${name}</span><div class="picks" role="group" aria-label="${name}">${menus.map((menu) => menuSwitch(menu, rights.perm, chosen.includes(menu)))}</div>`,
  )}`;
}

function menuPickNote({ perm }: Pick<Rights, "perm">): Markup {
  const always = ALWAYS_ON.map((route) => MENU_LABEL[route as keyof typeof MENU_LABEL]).join(" · ");
  const more =
    perm === "pm"
      ? "PM 은 자기 화면을 스스로 잠그지 않아요."
      : "흐린 칸은 이 역할로는 열 수 없는 화면이에요 — 역할을 올리면 켜집니다.";
  return html`${조사(always, "은")} 없으면 앱을 쓸 수 없어 늘 열려 있습니다.<br>${more}`;
}

export const menuPicker = (): Markup => html`<div class="col">
  <div class="kv" data-menus></div>
  <div class="row"><span class="note" data-menu-count></span><button type="button" class="btn sm" data-menu-all="on">전부 켜기</button><button type="button" class="btn sm" data-menu-all="off">전부 끄기</button></div>
  <p class="note" data-menu-note></p></div>`;

/** The switches of a person's menus. They follow the role; what it closes is switched off. */
export function wireMenuPicker(sheet: HTMLElement, person: Rights) {
  let { perm } = person;
  // The choice below a PM's switches, which are locked and all on: it counts again when the person gets
  // another role.
  let chosen = chosenMenus(person);
  const box = $("[data-menus]", sheet);
  const switches = (): HTMLInputElement[] => (box ? $$<HTMLInputElement>("[data-menu]", box) : []);

  const count = (): void => {
    const free = switches().filter(({ disabled }) => !disabled);
    const on = free.filter(({ checked }) => checked);
    if (free.length) chosen = on.map(({ dataset }) => dataset.menu as Menu);
    write(
      $("[data-menu-count]", sheet),
      free.length ? `${on.length} / ${free.length}개 켜짐` : "전부 열려 있어요",
    );
    for (const button of $$("[data-menu-all]", sheet)) button.hidden = !free.length;
  };
  const draw = (): void => {
    const rights = { perm, menus: chosen, menusFull: true };
    fill(box, menuPickHTML(rights));
    fill($("[data-menu-note]", sheet), menuPickNote(rights));
    count();
  };
  box?.addEventListener("change", count);
  for (const button of $$("[data-menu-all]", sheet))
    button.addEventListener("click", () => {
      for (const one of switches()) if (!one.disabled) one.checked = button.dataset.menuAll === "on";
      count();
    });
  draw();
  return {
    follow(next: Perm): void {
      perm = next;
      draw();
    },
    /**
     * As they are stored: those that nobody can switch off come first, and those that only a newer version knows stay.
     * Without a list, so does every menu, as long as nobody has switched one off.
     */
    menus(): string[] | null {
      const all = switches();
      const isUsual = ({ checked, disabled, dataset }: HTMLInputElement) =>
        disabled || checked === (dataset.menu !== "contract");
      if (!person.menus && all.every(isUsual)) return null;
      const on = all.flatMap(({ checked, dataset }) => (checked && dataset.menu) || []);
      const known: readonly string[] = [...ALWAYS_ON, ...PICKABLE_MENUS];
      return [...ALWAYS_ON, ...on, ...(person.menus ?? []).filter((menu) => !known.includes(menu))];
    },
  };
}

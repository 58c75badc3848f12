import type { Staff } from "../../../../../contracts";
import { NEW_ROUTES, PAGE_PERM, type Perm, PICKABLE_MENUS, permRank } from "../../core/access";

export type Menu = (typeof PICKABLE_MENUS)[number];

/** The level that a menu asks for, where a person's own is too low. Contracts are opened person by person. */
export function menuNeeds(menu: Menu, perm: Perm): Perm | undefined {
  const need = PAGE_PERM[menu] ?? "pm";
  const isClosed = menu !== "contract" && need !== "all" && permRank(perm) < permRank(need);
  return isClosed ? need : undefined;
}

/** The menus that are switched on for a person. A PM finds all of them open, whatever the list says. */
export function chosenMenus({ perm, menus, menusFull }: Pick<Staff, "perm" | "menus" | "menusFull">): Menu[] {
  const isListed = (menu: Menu): boolean =>
    !menus || menus.includes(menu) || (!menusFull && NEW_ROUTES.includes(menu));
  return PICKABLE_MENUS.filter(
    (menu) => !menuNeeds(menu, perm) && (menu === "contract" ? !!menus?.includes(menu) : isListed(menu)),
  );
}

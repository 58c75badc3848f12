import { expect, test } from "vitest";
import { NEW_ROUTES, type Perm } from "../../core/access";
import { chosenMenus, type Menu, menuNeeds } from "./menus";

test.each([
  ["member", { capacity: "lead", master: "pm", contract: undefined, crm: undefined }],
  ["lead", { capacity: undefined, master: "pm", contract: undefined, crm: undefined }],
  ["pm", { capacity: undefined, master: undefined, contract: undefined, crm: undefined }],
] as [Perm, Partial<Record<Menu, Perm>>][])("a %s may be given what their level opens", (perm, needs) => {
  for (const [menu, need] of Object.entries(needs)) expect(menuNeeds(menu as Menu, perm)).toBe(need);
});

test("everything but contracts is on until somebody chooses, and a complete list is taken at its word", () => {
  const chosen = (menus: string[] | null, menusFull = true) =>
    chosenMenus({ perm: "member", menus, menusFull });
  expect(chosen(null)).toEqual(expect.arrayContaining(["crm", "mail", "sms"]));
  expect(chosen(null)).not.toContain("contract");
  expect(chosen(["tasks", "crm", "contract", "master"])).toEqual(["contract", "crm"]);
  expect(chosen(["crm"], false)).toEqual(
    expect.arrayContaining(["crm", ...NEW_ROUTES.filter((one) => one !== "script")]),
  );
  expect(chosen([])).toEqual([]);
});

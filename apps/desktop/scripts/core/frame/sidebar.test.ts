// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import type { Project, Staff, Task, TaskRequest } from "../../../../../contracts";
import { nothing } from "../../base/html";
import { setCompanyModules } from "../access";
import { render, VIEWS } from "../render";
import { ROUTE_LIST } from "../routes";
import { applyPrefs, COLLECTIONS, DB, S } from "../store";
import { inboxItems, menuItems, renderNav, setNavHidden } from "./sidebar";

beforeEach(() => {
  document.body.innerHTML = `<nav id="nav"></nav><main id="view"></main>`;
  for (const { key } of ROUTE_LIST) VIEWS[key] = () => nothing;
  const staff = [
    { id: "a", perm: "member" },
    { id: "b", perm: "pm" },
  ];
  DB.staff.push(...(staff as Staff[]));
  Object.assign(S, { me: "a", route: "dash", navHide: {} });
});

afterEach(() => {
  for (const name of COLLECTIONS) DB[name].length = 0;
  setCompanyModules([]);
  localStorage.clear();
});

function menu(): string[] {
  renderNav();
  return [...document.querySelectorAll("#nav > *")].map((item) => item.textContent?.trim() ?? "");
}

describe("the menu", () => {
  it("lists each group with what the person may open, and no empty group", () => {
    const leads = ["팀원 현황", "마스터 데이터"];
    expect(menu()).toEqual(expect.arrayContaining(["관리", "근무 · 연차", "내 프로필"]));
    expect(menu().filter((name) => ["스케치", ...leads].includes(name))).toEqual([]);
    S.me = "b";
    expect(menu()).toEqual(expect.arrayContaining([...leads, "팀 / 권한"]));
    setCompanyModules(["core"]);
    const company = menu().slice(menu().indexOf("우리 회사"), menu().indexOf("관리"));
    expect(company).toContain("채널");
    expect(company).not.toContain("캠페인");
    setNavHidden(menuItems.filter(({ label }) => company.includes(label)).map(({ key }) => key));
    expect(menu()).not.toContain("우리 회사");
  });

  it("folds entries for one person only, and shows a folded screen while it is open", () => {
    setNavHidden(["mail"]);
    expect(menu()).not.toContain("메일");
    S.route = "mail";
    expect(menu()).toContain("메일");
    expect(document.querySelector("[aria-current=page]")?.getAttribute("data-route")).toBe("mail");
    Object.assign(S, { me: "b", route: "dash" });
    expect(menu()).toContain("메일");
    S.navHide = {};
    applyPrefs();
    expect(S.navHide).toEqual({ a: ["mail"] });
    S.me = "a";
    setNavHidden([]);
    expect(S.navHide).toEqual({});
  });

  it("counts shared open tasks and waiting requests, and follows them at each draw", () => {
    DB.tasks.push(
      { id: "1", owner: "b", owners: ["b", "a"], done: null } as Task,
      { id: "2", owner: "a", owners: ["a"], done: "2026-01-02" } as Task,
      { id: "3", owner: "b", owners: ["b"], done: null } as Task,
    );
    DB.taskreqs.push(
      { id: "4", to: "a", status: "wait" } as TaskRequest,
      { id: "5", to: "a", status: "ok" } as TaskRequest,
    );
    const count = () => document.querySelector("[data-route=tasks] .count")?.textContent;
    menu();
    expect(count()).toBe("2");
    DB.tasks.length = DB.taskreqs.length = 0;
    render();
    expect(count()).toBeUndefined();
  });

  it("keeps the focus on the entry that was pressed", () => {
    menu();
    document.querySelector<HTMLElement>("[data-route=crm]")?.focus();
    S.route = "crm";
    menu();
    expect(document.activeElement?.getAttribute("aria-current")).toBe("page");
  });
});

it("sorts open work by its date, projects without one last", () => {
  DB.projects.push(
    { id: "open-ended", assignee: "a", status: "plan", due: null } as Project,
    { id: "finished", assignee: "a", status: "done", due: "2020-01-01" } as Project,
    { id: "dated", assignee: "a", status: "plan", due: "2020-01-01" } as Project,
  );
  DB.tasks.push({ id: "shared", owner: "b", owners: ["b", "a"], due: "2019-01-01", done: null } as Task);
  expect(inboxItems().map(({ record }) => record.id)).toEqual(["shared", "dated", "open-ended"]);
});

// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createServer } from "../../../../company-server/server";
import { newRecord } from "../../../../contracts/new-record";
import { ApiBackend } from "../../backend/api-adapter";
import { addDays, today } from "../base/dates";
import { newStaff } from "../core/people";
import { changeAll, readAnew } from "../core/save";
import { server } from "../core/server";
import { find, S } from "../core/store";
import { newRound } from "./campaigns/round";
import { newContract } from "./contracts/contract";
import { newProject } from "./projects/projects";
import { newScript } from "./scripts/script";

const ME = "100001";
const DRAFT = "씬 1. 오프닝\n(옷장을 연다)\n오늘 뭐 입지?\n씬 2. 착용\n가볍다!\n씬 3. 마무리\n또 만나요!";

test("an inquiry becomes project, script, contract and round in one step, and the company has all four", async () => {
  const company = createServer({ example: false });
  company.controls.seed("staff", [
    newStaff({ id: ME, name: "김하나", perm: "pm", workEmail: "hana@kovarin.example" }),
  ]);
  company.controls.seed("crm", [newRecord("crm", { id: "b1", brand: "다솜하우스" })]);
  const wantDate = addDays(today(), 30);
  company.controls.seed("inquiries", [
    newRecord("inquiries", {
      id: "q1",
      crmId: "b1",
      at: new Date().toISOString(),
      brand: "다솜하우스",
      product: "썸머 세트업",
      channels: ["벤타 뷰티"],
      script: DRAFT,
      wantDate,
    }),
  ]);
  const { token } = company.controls.openSession(ME);
  const api = new ApiBackend({
    config: { baseUrl: "http://company.example", workspace: "kovarin" },
    getToken: () => token,
    fetchImpl: (async (url: string, init: RequestInit) =>
      company.app.fetch(new Request(url, init))) as typeof fetch,
  });
  server.client = {
    connected: true,
    identity: { staffId: ME },
    records: api.records,
    getMeta: async () => null,
    setMeta: async () => {},
  };
  S.me = ME;
  const made = ["projects", "scripts", "contracts", "campaigns"] as const;
  await Promise.all((["staff", "crm", "inquiries", ...made] as const).map(readAnew));

  const inquiry = find("inquiries", "q1");
  const project = newProject({ title: "다솜하우스 1차 썸머 세트업", crm: "b1", due: inquiry?.wantDate });
  const order = { crm: "b1", proj: project.id };
  const script = newScript(order, { inquiry });
  const outcome = await changeAll((step) => {
    step.add("projects", project);
    step.add("scripts", script);
    step.add("contracts", newContract(order, { inquiry }));
    step.add("campaigns", newRound({ ...order, script: script.id }, { inquiry }));
  });

  expect(outcome).toBe("taken");
  const stored = made.map((name) =>
    company.company.collections
      .of(name)
      .living()
      .map(({ record }) => record),
  );
  const projectId = project.id;
  expect(stored).toMatchObject([
    [{ id: projectId, brand: "다솜하우스", dueOn: wantDate }],
    [{ projectId, product: "썸머 세트업", inquiryId: "q1" }],
    [{ projectId, product: "썸머 세트업", company: "다솜하우스" }],
    [{ projectId, product: "썸머 세트업", upload: wantDate, scriptId: script.id }],
  ]);
  const lines = Object.values(stored[1]?.[0]?.scenes ?? {}).map(({ line }) => line);
  expect(lines).toEqual(["오늘 뭐 입지?", "가볍다!", "또 만나요!"]);
});

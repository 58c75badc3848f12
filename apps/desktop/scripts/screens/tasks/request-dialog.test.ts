// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { createServer } from "../../../../../company-server/server";
import { sitDown } from "../../../../../tests/sit-down";
import { $ } from "../../base/dom";
import { newStaff } from "../../core/people";
import { DB } from "../../core/store";
import { taskReqAccept } from "./request-changes";
import { taskReqModal } from "./request-dialog";

const [ME, FIRST, SECOND] = ["100001", "100002", "100003"];
let company: ReturnType<typeof createServer>;

beforeEach(async () => {
  document.body.innerHTML = `<div id="modal"><div id="modal-in"></div></div><div id="toast"></div>`;
  company = createServer({ example: false });
  company.controls.seed(
    "staff",
    [ME, FIRST, SECOND].map((id) => newStaff({ id, name: id, workEmail: `${id}@x.kr` })),
  );
  const at = "2026-08-06T00:00:00.000Z";
  company.controls.seed("taskreqs", [{ id: "r1", by: ME, to: FIRST, text: "배너", at }], ME);
  await sitDown(company, ME);
});

const notices = async (person: string): Promise<string[]> => {
  const { body } = await company.controls.requestAs(person, "GET", "/records/notes?limit=100");
  return body.items.map(({ title }: { title: string }) => title);
};

test("whoever a request is handed to hears of it, and nobody hears of another change", async () => {
  const change = async (edit: () => void) => {
    taskReqModal({}, "r1");
    edit();
    $("#modal-in .pri")?.click();
    await expect.poll(() => $("#toast")?.textContent).toBe("고쳤어요");
    $("#toast")?.replaceChildren();
  };
  await change(() => {
    ($("#modal-in [name=text]") as HTMLInputElement).value = "배너 2종";
  });
  await change(() => $(`#modal-in [data-v="${SECOND}"]`)?.click());
  await expect.poll(() => notices(SECOND)).toEqual(["업무 요청 · 배너 2종"]);
  expect(await notices(FIRST)).toEqual([]);
});

test("an accepted request stands with the advertiser that it names", async () => {
  const asked = { by: FIRST, to: ME, text: "초롱원 커피 자막 검수", at: "2026-08-06T00:00:00.000Z" };
  company.controls.seed("crm", [{ id: "coffee", brand: "초롱원 커피" }]);
  company.controls.seed("taskreqs", [{ id: "r2", ...asked }], FIRST);
  await sitDown(company, ME);
  await taskReqAccept("r2");
  expect(DB.tasks).toMatchObject([{ text: asked.text, crm: "coffee", fromReq: "r2" }]);
});

// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { createServer } from "../../../../../company-server/server";
import { ERROR_CODES, errorEnvelope } from "../../../../../contracts";
import { signIn } from "../../../../../tests/sit-down";
import { DB } from "../store";
import { readAnew } from "./save";
import { changeMany, manyText } from "./save-many";

const PM = "100001";
let company: ReturnType<typeof createServer>;

beforeEach(async () => {
  company = createServer({ example: false });
  const { controls } = company;
  controls.seed("staff", [{ id: PM, perm: "pm", name: PM, color: "#888", menusFull: true }]);
  controls.seed(
    "crm",
    ["a", "b", "c"].map((id) => ({ id, brand: id, stage: "new" as const })),
  );
  await signIn(company, PM);
  await readAnew("crm");
});

const gone = async (id: string) => {
  await deleted(id);
  await readAnew("crm");
};
const deleted = (id: string) => company.controls.requestAs(PM, "DELETE", `/records/crm/${id}`);
const refuse = (id: string) =>
  company.controls.disturb({
    path: `/records/crm/${id}`,
    method: "PATCH",
    status: 403,
    body: errorEnvelope(ERROR_CODES.FORBIDDEN, ""),
  });

test.each([
  ["all are taken", async () => {}, "3곳을 바꿨어요"],
  [
    "a colleague has deleted one, and this page does not know",
    () => deleted("a"),
    "3곳 중 2곳을 바꿨어요 · 1곳은 그 사이 삭제됐어요",
  ],
  ["one is gone from this page, too", () => gone("a"), "3곳 중 2곳을 바꿨어요 · 1곳은 그 사이 삭제됐어요"],
  ["one is refused", async () => refuse("b"), "3곳 중 2곳을 바꿨어요 · 1곳은 서버가 받지 않았어요"],
  ["none is taken", async () => ["a", "b", "c"].forEach(refuse), "못 바꿨어요"],
])("a step over many says what holds: %s", async (_, happens, said) => {
  const ids = DB.crm.map(({ id }) => id);
  await happens();
  const each = await changeMany((step) =>
    step.change("crm", ids, (brand) => {
      brand.stage = "nego";
    }),
  );
  expect(manyText(each, { unit: "곳", refused: "못 바꿨어요" }, (count) => `${count}을 바꿨어요`)).toBe(said);
  const taken = company.company.collections
    .of("crm")
    .living()
    .filter(({ record }) => record.stage === "nego");
  expect(taken.length).toBe([...each.values()].filter((outcome) => outcome === "taken").length);
});

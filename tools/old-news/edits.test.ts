import { expect, test } from "vitest";
import { faultsIn } from "./edits";

const edit = `change("crm", id, (one) => { one.stage = stage; })`;

test.each([
  [`if (brand.stage === "new") ${edit}`, 1],
  [`const isNew = find("crm", id)?.stage === "new"; if (isNew) ${edit}`, 1],
  [`const { stage: now } = brand; if (now !== "new") return; ${edit}`, 1],
  [`const stage = stageAfter(status, brand.stage); ${edit}`, 1],
  [
    `changeAll((step) => { if (!brand.stage) step.change("crm", id, (one) => void Object.assign(one, { stage })); })`,
    1,
  ],
  [`const rise = (one) => { one.stage = "live"; }; if (brand.stage === "nego") change("crm", id, rise)`, 1],
  // Nothing to do, something else, asked of the record itself, shown in a question, or read again just before.
  [`if (brand.stage === stage) return; ${edit}`, 0],
  [`if (brand.owner === "me") ${edit}`, 0],
  [`conclude("crm", id, (one) => { if (one.stage === "new") one.stage = stage; })`, 0],
  [`const stage = await askText("단계", brand.stage); ${edit}`, 0],
  [`await readAgain({ crm: [id] }); if (brand.stage === "new") ${edit}`, 0],
])("%s", (code, faults) => {
  expect(faultsIn(`async function press() { ${code} }`)).toHaveLength(faults);
});

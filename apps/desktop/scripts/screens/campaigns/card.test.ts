// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createServer } from "../../../../../company-server/server";
import { CAMP_STATUS, CAMP_STEPS } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { campCard } from "./card";

test("a status or step that gets another name has it for staff and on the advertiser's board", async () => {
  Object.assign(CAMP_STATUS.review, ["꼼꼼히 보는 중"]);
  Object.assign(CAMP_STEPS.cutSent, { label: "고친 영상" });
  const days = { planSent: "2026-08-10", upload: "2026-09-10", cutSentFix: "2026-08-20" };
  const round = newRecord("campaigns", { id: "r1", crm: "b1", round: "1차", status: "review", ...days });

  const { app, controls } = createServer({ example: false });
  controls.seed("staff", [newStaff({ id: "100001", perm: "pm" })]);
  controls.seed("crm", [newRecord("crm", { id: "b1", brand: "루담" })]);
  controls.seed("campaigns", [round]);
  const row = { campaignId: "r1", round: "1차", status: "review", ...days };
  const shared = await controls.requestAs("100001", "PUT", "/crm/b1/board", {
    brand: "루담",
    contact: "",
    rows: [row],
  });
  const board = await (await app.request(new URL(shared.body.board.url).pathname)).text();

  const shown = ["꼼꼼히 보는 중", "고친 영상", "2026-08-12 ~", "2026-08-20", "2026-08-22"];
  for (const page of [board, String(campCard(round))])
    expect(shown.filter((text) => !page.includes(text))).toEqual([]);
});

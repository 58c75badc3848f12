// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { newRecord } from "../../../../../../contracts/new-record";
import { $ } from "../../../base/dom";
import { DB, type RecordOf, S } from "../../../core/store";
import { newBrand } from "../../../domain/brands/brands";
import { deleteBrand } from "./remove";

test("the question before an advertiser goes names their rounds, what is due next first", async () => {
  vi.useFakeTimers({ now: new Date(2026, 7, 7, 10), toFake: ["Date"] });
  S.me = "1";
  DB.staff = [{ id: "1", name: "윤하린", perm: "pm" } as RecordOf<"staff">];
  DB.crm = [newBrand({ id: "b1", brand: "루담" })];
  const round = (name: string, upload: string, crm = "b1") =>
    newRecord("campaigns", { crm, round: name, upload });
  DB.campaigns = [
    round("1차", "2026-07-01"),
    round("2차", "2026-09-10"),
    round("3차", ""),
    round("4차", "2026-08-10"),
    round("5차", "2026-08-10", "b2"),
  ];
  const done = deleteBrand("b1");
  await vi.waitFor(() =>
    expect($(".ask.on")?.textContent).toContain(
      "진행표 4건도 캠페인 목록에서 함께 사라집니다: 4차(8.10 업로드), 2차(9.10 업로드), 3차 외 1건",
    ),
  );
  $(".ask.on [data-no]")?.click();
  await done;
  expect(DB.crm).toHaveLength(1);
  vi.useRealTimers();
});

import { changeMany, manyText } from "../../../core/records/save-many";
import { DB } from "../../../core/store";
import { trashChanges, trashHasRoom } from "../../../core/trash/list";
import { CRM_IG_SUFFIX, crmSplitBrand } from "../../../domain/brands/names";
import { askOk, FOR_GOOD } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

const NAMED = 3;

/** Takes the channel off the names to which people once wrote it. */
export async function tidyNames(): Promise<void> {
  const marked = DB.crm.filter(({ brand }) => CRM_IG_SUFFIX.test(brand));
  if (!marked.length) return;
  const lines = marked.slice(0, NAMED).map(({ brand }) => `${brand} → ${crmSplitBrand(brand)}`);
  if (marked.length > NAMED) lines.push(`외 ${marked.length - NAMED}건`);
  const sure = await askOk(`이름 뒤에 붙은 INSTAGRAM 표시를 ${marked.length}건 정리할까요?`, {
    desc: [
      ...lines,
      "",
      "인스타 계정 칸은 비워 둡니다 — 실제 계정은 직접 적어 주세요.",
      trashHasRoom({ crm: marked })
        ? "되돌리기 전 상태는 이 컴퓨터에 30일간 보관합니다."
        : `이 컴퓨터의 저장 공간이 모자라 ${FOR_GOOD}`,
    ].join("\n"),
    ok: "정리",
  });
  if (!sure) return;
  const now = DB.crm.filter(({ brand }) => CRM_IG_SUFFIX.test(brand));
  const tidied = now.map((one) => ({ ...one, brand: crmSplitBrand(one.brand) }));
  trashChanges(
    "crm",
    `INSTAGRAM 표기 정리 ${now.length}건`,
    now.map((one, at) => [one, tidied[at] ?? one]),
  );
  const ids = now.map(({ id }) => id);
  const each = await changeMany((step) =>
    step.change("crm", ids, (one) => {
      one.brand = crmSplitBrand(one.brand);
    }),
  );
  const words = { unit: "건", refused: "서버가 받지 않아 정리하지 못했어요" };
  toast(manyText(each, words, (count) => `${count} 정리했어요 · 인스타 계정을 채워 주세요`));
}

import type { Brand } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { firstOf } from "../../../base/korean";
import { parseTable, unreadColumns } from "../../../base/table";
import { canMoney } from "../../../core/access";
import { stands } from "../../../core/records/save";
import { changeMany, manyText } from "../../../core/records/save-many";
import { DB, find, S } from "../../../core/store";
import { trashChanges } from "../../../core/trash/list";
import { logAct } from "../../../domain/acts";
import { newBrand, writeStage } from "../../../domain/brands/brands";
import { exportedColumns } from "../../../domain/brands/columns";
import { readSheet, type SheetLine } from "../../../domain/brands/sheet";
import { STAGES } from "../../../domain/words";
import { SHEETS } from "../../../tools/export";
import { askWithoutCopy, readPresent } from "../../../tools/import";
import { differences, TURNS_BACK, triedOn } from "../../../tools/import/differences";
import { pickTableFile } from "../../../tools/import/pick-file";
import { lostText, MOST_SKIPPED, unknownNames, unreadText } from "../../../tools/import/unread";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

function apply(brand: Brand, patch: Partial<Brand>): void {
  if (patch.stage && patch.stage !== brand.stage) writeStage(brand, patch.stage);
  Object.assign(brand, patch);
}

/** Several lines may speak of one advertiser: the last one holds. */
function changesOf(lines: readonly SheetLine[]): Map<string, Partial<Brand>> {
  const changes = new Map<string, Partial<Brand>>();
  for (const { id, patch } of lines)
    if (id && find("crm", id)) changes.set(id, { ...changes.get(id), ...patch });
  return changes;
}

/** Each advertiser that changes, with what it becomes. */
const pairsOf = (changes: ReadonlyMap<string, Partial<Brand>>) =>
  [...changes].flatMap(([id, patch]) => {
    const brand = find("crm", id);
    return brand ? [triedOn(brand, (one) => apply(one, patch))] : [];
  });

function question(
  { lines, skipped, lost }: NonNullable<ReturnType<typeof readSheet>>,
  unread: readonly string[],
  unknown: readonly string[],
): Promise<boolean> {
  const named = lines.flatMap(({ id, brand }) => (id ? [] : brand));
  const fresh = named.length;
  const setting = { staff: DB.staff, money: canMoney() };
  const differing = differences(pairsOf(changesOf(lines)), exportedColumns(setting), "곳");
  const desc = [
    `새로 추가 ${fresh}곳 · 기존 수정 ${lines.length - fresh}곳${skipped.length ? ` · 건너뜀 ${skipped.length}줄` : ""}`,
    fresh > 0 && `새로: ${firstOf(named, "곳", MOST_SKIPPED)}`,
    skipped.length > 0 && `건너뜀: ${firstOf(skipped, "줄", MOST_SKIPPED)}`,
    lostText(lost),
    ...unknown,
    unread.length > 0 &&
      `${unreadText(unread)} — 내려받은 파일이 아니면 표의 「CSV 파일로 올리기」로 넣어 주세요`,
    "파일에 없는 광고주는 그대로 둡니다 (지우지 않아요)",
    differing.changes.length > 0 && TURNS_BACK,
    !setting.money && "※ 등급·집행 규모는 권한이 없어 건너뜁니다",
  ];
  return askOk(`${lines.length}곳을 반영할까요?`, {
    desc: desc.filter(Boolean).join("\n"),
    ...differing,
    ok: "반영하기",
  });
}

async function takeIn(lines: readonly SheetLine[]): Promise<void> {
  const changes = changesOf(lines);
  const fresh = lines
    .filter(({ id }) => !id)
    .map(({ brand, patch }) => newBrand({ brand, owner: null, by: S.me, updated: today(), ...patch }));
  const isKept = trashChanges("crm", "광고주 목록 올리기 직전", pairsOf(changes));
  if (!isKept && !(await askWithoutCopy())) return;
  const each = await changeMany((step) => {
    step.change("crm", [...changes.keys()], (brand) => {
      apply(brand, changes.get(brand.id) ?? {});
      brand.updated = today();
    });
    step.add("crm", fresh);
  });
  const standing = (ids: readonly string[]): number =>
    ids.filter((id) => stands(each.get(id) ?? "gone")).length;
  const [added, changed] = [standing(fresh.map(({ id }) => id)), standing([...changes.keys()])];
  if (added + changed)
    void logAct("memo", { title: "광고주 목록 올림", desc: `추가 ${added} · 수정 ${changed}` });
  toast(manyText(each, { unit: "곳" }, () => `${added}곳 추가 · ${changed}곳 수정했어요`));
}

/** Takes the exported table back after it was corrected in a spreadsheet. */
export async function uploadSheet(): Promise<void> {
  const file = await pickTableFile();
  if (!file || !(await readPresent("crm"))) return;
  const rows = parseTable(file.text);
  if (rows.length < 2) return toast("내용이 없는 파일이에요");
  const header = rows[0]?.map((name) => name.trim()) ?? [];
  const exported = SHEETS.crm?.build().h ?? [];
  const unread = unreadColumns(rows, new Map(exported.map((name) => [name, header.indexOf(name)])));
  const under = (name: string) => rows.slice(1).map((row) => row[header.indexOf(name)]);
  const unknown = [
    unknownNames(
      "진행 단계",
      under("진행 단계"),
      Object.values(STAGES).map(([name]) => name),
    ),
    unknownNames(
      "내부 담당",
      under("내부 담당"),
      DB.staff.map(({ name }) => name),
    ),
  ];
  for (let seen = Number.POSITIVE_INFINITY; ; ) {
    const sheet = readSheet(rows, { brands: DB.crm, staff: DB.staff, money: canMoney() });
    if (!sheet) return toast("브랜드 칸을 찾지 못했어요 — 내보낸 파일을 고쳐서 올려주세요");
    const { lines, skipped } = sheet;
    if (!lines.length)
      return toast(`반영할 줄이 없었어요${skipped.length ? ` · 건너뜀 ${skipped.length}줄` : ""}`);
    const fresh = lines.filter(({ id }) => !id).length;
    if (fresh >= seen) return takeIn(lines);
    if (!(await question(sheet, unread, unknown)) || !(await readPresent("crm"))) return;
    seen = fresh;
  }
}

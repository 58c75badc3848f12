import type { Brand, Campaign } from "../../../../../../contracts";
import { bySigns, isDay, shortDay, today } from "../../../base/dates";
import { firstOf } from "../../../base/korean";
import { may } from "../../../core/access";
import { findOrTell } from "../../../core/records/missing";
import { manyDeleted } from "../../../core/records/save-many";
import { DB, find, S } from "../../../core/store";
import { trashWarning } from "../../../core/trash/list";
import { boardWarning } from "../../../domain/campaigns/closing";
import { askDelete, delCrm, mayGo } from "../../../domain/deletes";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { crmSelSet } from "../state";

const NOT_THIS = "이 광고주는 지울 수 없어요 · 담당자나 PM 만 지울 수 있어요";
const NONE_OF_THEM = "고른 광고주를 지울 수 없어요 · 담당자나 PM 만 지울 수 있어요";

const mayDelete = (brand: Brand): boolean => may("delete", "crm", brand);

const ROUNDS_NAMED = 3;

/** The campaigns are listed by their advertisers: without them, no screen shows a round. What is due next stands first. */
function roundsNote(ids: ReadonlySet<string>): string {
  const now = today();
  const isAhead = ({ upload }: Campaign): boolean => isDay(upload) && upload >= now;
  const rounds = DB.campaigns
    .filter(({ crm }) => crm && ids.has(crm))
    .sort((a, b) => Number(isAhead(b)) - Number(isAhead(a)) || bySigns(a.upload, b.upload));
  const named = rounds.map((round) => {
    const name = [ids.size > 1 && round.brand, round.round || "회차"].filter(Boolean).join(" ");
    return isAhead(round) ? `${name}(${shortDay(round.upload)} 업로드)` : name;
  });
  return rounds.length
    ? `진행표 ${rounds.length}건도 캠페인 목록에서 함께 사라집니다: ${firstOf(named, "건", ROUNDS_NAMED)}`
    : "";
}

/** What goes on without the advertiser, and what ends with them. */
function linksNote(brands: readonly Brand[]): string {
  const ids = new Set(brands.map(({ id }) => id));
  const links = [...DB.projects, ...DB.proposals].filter(({ crm }) => crm && ids.has(crm)).length;
  const notes = [
    links && `연결된 프로젝트·제안서 ${links}건은 지우지 않고 광고주 연결만 풉니다.`,
    roundsNote(ids),
    boardWarning([...ids]),
  ];
  return notes.filter(Boolean).join("\n");
}

/** `done` is told how many projects, proposals and files go on without the advertiser, and how many those were. */
type Done = (links: number, count: string) => string;

async function remove(brands: readonly Brand[], label: string, done: Done): Promise<void> {
  // Lines without a word would push what somebody may want back out of the trash.
  const copies = brands.filter(({ brand, contact, email, phone, instagram, site, budget, memo }) =>
    [brand, contact, email, phone, instagram, site, budget, memo].some(Boolean),
  );
  const deleted = await delCrm(
    brands,
    copies.length ? { kind: "crm", label, contents: { crm: copies } } : undefined,
  );
  if (!deleted) return;
  const { why, fail, proj, prop, file } = deleted;
  const ids = brands.map(({ id }) => id);
  toast(why ?? manyDeleted("crm", ids, "곳", fail, (count) => done(proj + prop + file, count)));
}

/** A line added by accident. */
const isEmpty = ({ brand, contact, email }: Brand): boolean => !brand && !contact && !email;

/** `sure` runs between the answer and the delete: a card that shows the advertiser closes then. */
export async function deleteBrand(
  id: string,
  done: Done = () => "삭제했어요",
  sure: () => void = () => {},
): Promise<void> {
  const shown = findOrTell("crm", id);
  if (!shown) return;
  if (!mayDelete(shown)) return toast(NOT_THIS);
  const what = shown.brand ? `「${shown.brand}」` : "「이 곳」";
  const copy = { crm: [shown] };
  const isSure = isEmpty(shown)
    ? await mayGo(what, copy)
    : await askDelete(what, copy, { note: linksNote([shown]) });
  if (!isSure) return;
  const brand = find("crm", id);
  if (!brand) return;
  sure();
  await remove([brand], brand.brand || "무제", done);
}

const NAMED = 8;

function question(brands: readonly Brand[], blocked: number): string {
  const lines = brands.slice(0, NAMED).map(({ brand }) => `· ${brand || "무제"}`);
  if (brands.length > NAMED) lines.push(`외 ${brands.length - NAMED}곳`);
  if (blocked) lines.push("", `담당이 다른 ${blocked}곳은 빼고 지웁니다 — 담당자나 PM 만 지울 수 있어요.`);
  const links = linksNote(brands);
  if (links) lines.push("", links);
  lines.push(trashWarning({ crm: brands }) || "되돌리기 전 상태는 이 컴퓨터에 30일간 보관합니다.");
  return lines.join("\n");
}

export async function deleteChosenBrands(): Promise<void> {
  const selected = crmSelSet();
  const chosen = DB.crm.filter(({ id }) => selected.has(id));
  const ids = chosen.filter(mayDelete).map(({ id }) => id);
  if (!chosen.length) return;
  if (!ids.length) return toast(chosen.length === 1 ? NOT_THIS : NONE_OF_THEM);
  const shown = chosen.filter(mayDelete);
  const sure = await askOk(`${ids.length}곳을 삭제할까요?`, {
    desc: question(shown, chosen.length - ids.length),
    ok: "삭제",
    danger: true,
  });
  if (!sure) return;
  const brands = ids.flatMap((id) => find("crm", id) ?? []).filter(mayDelete);
  S.crmSel = [];
  await remove(brands, `광고주 ${brands.length}곳 삭제`, (_, count) => `${count}을 삭제했어요`);
}

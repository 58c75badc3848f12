import type { Activity, Brand } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { staffOf } from "../../../core/people";
import { findOrTell, missingText } from "../../../core/records/missing";
import { change, claim, type Outcome, saveText } from "../../../core/records/save";
import { find, S } from "../../../core/store";
import { logAct, stageMoved } from "../../../domain/acts";
import { chooseStage } from "../../../domain/brands/brands";
import { LICENCE } from "../../../domain/inquiries";
import { STAGES, TIERS } from "../../../domain/words";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import type { BrandCard } from "./parts";

const REFUSED = "서버가 받지 않아 바꾸지 못했어요";

/** What became of a change to the advertiser. Of one that is gone there is nothing else to say. */
export const brandText = (outcome: Outcome | "gone", done: string, refused = REFUSED): string =>
  outcome === "gone" ? missingText("crm") : saveText(outcome, done, refused);

interface Entry {
  type: Activity["type"];
  title: string;
  desc?: string;
}

/** Enters a change into the advertiser's log once the server has it, and tells the person. */
function tell(id: string, outcome: Outcome, { type, ...entry }: Entry, done: string): void {
  const isThere = !!find("crm", id);
  if (outcome !== "refused" && isThere) void logAct(type, { crm: id, ...entry });
  toast(brandText(isThere ? outcome : "gone", done));
}

async function changeBrand(
  { id, fold }: BrandCard,
  edit: (brand: Brand) => void,
  entry: Entry,
  done: string,
): Promise<void> {
  fold();
  tell(id, await change("crm", id, edit), entry, done);
}

export function setStage(card: BrandCard, stage: Brand["stage"]): void {
  const brand = findOrTell("crm", card.id);
  if (!brand || brand.stage === stage) return;
  const [label] = STAGES[stage];
  const edit = (one: Brand) => chooseStage(one, stage);
  void changeBrand(card, edit, { type: "deal", title: stageMoved(stage) }, `${label} 단계로 변경했어요`);
}

export function setOwner(card: BrandCard, owner: string): void {
  const brand = findOrTell("crm", card.id);
  if (!brand || brand.owner === owner) return;
  const { name } = staffOf(owner);
  const before = find("staff", brand.owner);
  const entry = { title: `내부 담당 → ${name}`, desc: before ? `${before.name}님에서 넘김` : "" };
  const edit = (one: Brand) => {
    one.owner = owner;
  };
  void changeBrand(card, edit, { type: "assign", ...entry }, `${name}님이 맡습니다`);
}

export function setGrade(card: BrandCard, tier: keyof typeof TIERS): void {
  const brand = findOrTell("crm", card.id);
  if (!brand || brand.tier === tier) return;
  const { n, d } = TIERS[tier];
  const edit = (one: Brand) => {
    one.tier = tier;
  };
  void changeBrand(card, edit, { type: "memo", title: `중요도 → ${n}`, desc: d }, `${n}으로 바꿨어요`);
}

const comparedIn = (brand: Brand): string =>
  LICENCE.map(({ to, label }) => `${label} : ${brand[to] || "(비어 있음)"}`).join("\n");

/** Somebody has held what a machine read against the licence. What a colleague has changed since, nobody has compared. */
export async function confirmBusiness(card: BrandCard): Promise<void> {
  const brand = findOrTell("crm", card.id);
  if (!brand) return;
  const { bizName, bizNum } = brand;
  const shown = comparedIn(brand);
  const sure = await askOk("사업자등록증 원본과 대조하셨나요?", { desc: shown, ok: "대조했습니다" });
  if (!sure || !findOrTell("crm", card.id)) return;
  card.fold();
  const outcome = await claim("crm", card.id, (one) => {
    const isSame = comparedIn(one) === shown;
    if (isSame) Object.assign(one, { bizOk: true, bizOkBy: S.me, bizOkAt: today() });
    return isSame;
  });
  if (outcome === "late") return confirmBusiness(card);
  const entry = { title: "사업자 정보 확인", desc: `${bizName} · ${bizNum} — 원본과 대조 완료` };
  tell(card.id, outcome, { type: "memo", ...entry }, "확인했어요");
}

import type { Brand, BrandTags } from "../../../../../../contracts";
import { addressIn } from "../../../base/addresses";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { feeNum, nf } from "../../../base/numbers";
import { canMoney } from "../../../core/access";
import { findOrTell } from "../../../core/records/missing";
import { DB } from "../../../core/store";
import { logAct, stageMoved } from "../../../domain/acts";
import { aboutNumber, chooseStage, newBrand } from "../../../domain/brands/brands";
import { crmIgNorm } from "../../../domain/brands/names";
import { CRM_TAGS, STAGES, TIERS } from "../../../domain/words";
import { mayAddBrand } from "../../../pieces/new-brand";
import { saveForm, typedSince } from "../../../pieces/record-form";
import { amountOf, wireAmounts } from "../../../ui/fields/amounts";
import { chips, chosenChips, wireManyChips } from "../../../ui/fields/chips";
import { fieldText, onSubmit } from "../../../ui/fields/form";
import { option } from "../../../ui/fields/options";
import { closeButton, openModal } from "../../../ui/layers/sheet";
import { backToCard } from "../card/back";

type Choice = readonly [value: string, label: string];
const GROUPS = Object.entries(CRM_TAGS) as [keyof BrandTags, (typeof CRM_TAGS)["industry"]][];
const LETTERS: readonly Choice[] = ["S", "A", "B", "C"].map((letter) => [letter, letter]);
const stages: readonly Choice[] = Object.entries(STAGES).map(([key, [label]]) => [key, label]);

/** A grade that is no letter stays as long as nobody chooses one. */
const grades = ({ tier }: Brand, isNew: boolean): readonly Choice[] =>
  !isNew && Object.hasOwn(TIERS, tier) ? [[tier, TIERS[tier as keyof typeof TIERS].n], ...LETTERS] : LETTERS;

/** Somebody who has left the company, or nobody, stays in charge until somebody else is chosen. */
function owners({ owner }: Brand): readonly Choice[] {
  const staff = DB.staff.map(({ id, name }): Choice => [id, name]);
  return staff.some(([id]) => id === owner) ? staff : [[owner ?? "", "—"], ...staff];
}

const input = (label: string, name: string, value: string, more: Markup = html``): Markup =>
  html`<label><span class="lbl">${label}</span><input class="field" name="${name}" value="${value}" autocomplete="off"${more}></label>`;
const select = (label: string, name: string, value: string | null, choices: readonly Choice[]): Markup =>
  html`<label><span class="lbl">${label}</span><select class="field pick" name="${name}">${choices.map(([key, text]) => option(key, text, value))}</select></label>`;

function view(brand: Brand, isNew: boolean): Markup {
  const { budget, tags } = brand;
  return html`<form><h2 class="mdl-t">${isNew ? "고객관리 추가" : "정보 수정"}</h2>
    <p class="mdl-s">계약 단계가 되면 실고객으로 자동 이동합니다</p>
    <div class="two fields">
      ${input("브랜드 / 광고주", "brand", brand.brand, html` data-focus`)}${select("단계", "stage", brand.stage, stages)}
      ${input("담당자명", "contact", brand.contact)}${input("이메일", "email", brand.email, html` inputmode="email" spellcheck="false"`)}
      ${
        canMoney() &&
        html`${select("등급", "tier", brand.tier, grades(brand, isNew))}${input("집행 규모 (원)", "budget", nf(budget), html` inputmode="numeric"`)}`
      }
      ${select("내부 담당", "owner", brand.owner, owners(brand))}
    </div>
    <div class="two fields">
      ${input("홈페이지", "site", brand.site, html` placeholder="brand.example" spellcheck="false"`)}
      ${input("인스타그램", "instagram", brand.instagram, html` placeholder="@brand 또는 주소" spellcheck="false"`)}
    </div>
    ${GROUPS.map(
      ([group, { n, items }]) =>
        html`<div class="lbl">${n}</div>${chips(
          group,
          items.map((item) => ({ value: item, label: item })),
          tags?.[group] ?? [],
        )}`,
    )}
    <label><span class="lbl">메모</span><textarea class="field area" name="memo">${brand.memo}</textarea></label>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;
}

const BUDGET = "[name=budget]";

/** What is chosen, and what the dialog offers no chip for. */
const tagsIn = (sheet: HTMLElement, tags: BrandTags = {}): BrandTags => ({
  ...tags,
  ...Object.fromEntries(
    GROUPS.map(([group, { items }]) => [
      group,
      [...chosenChips(sheet, group), ...(tags[group] ?? []).filter((tag) => !items.includes(tag))],
    ]),
  ),
});

/** Enters an advertiser by hand with all that sorts it, or changes one. */
export function crmModal(id?: string): void {
  const found = id ? findOrTell("crm", id) : newBrand({ at: null });
  if (!found) return;
  const seen = structuredClone(found);
  const sheet = openModal(view(seen, !id), true);
  for (const [group] of GROUPS) wireManyChips(sheet, group);

  wireAmounts(sheet, BUDGET);
  const text = (name: string): string => fieldText(sheet, name);
  const typed = typedSince(!id, () => ({
    brand: text("brand") || "무제",
    contact: text("contact"),
    email: addressIn(text("email")),
    site: text("site"),
    instagram: crmIgNorm(text("instagram")),
    memo: text("memo"),
    owner: text("owner") || null,
    tags: tagsIn(sheet, seen.tags),
    ...(canMoney() && { tier: text("tier") as Brand["tier"], budget: feeNum(text("budget")) }),
  }));
  onSubmit(sheet, async (field) => {
    if (amountOf($(BUDGET, sheet)) === undefined) return;
    if (!id && !(await mayAddBrand(field("brand")))) return;
    const name = field("brand") || "무제";
    const stage = field("stage") as Brand["stage"];
    const fields = typed();
    const edit = (brand: Brand): void => {
      Object.assign(brand, fields);
      // Only a stage that was chosen here says who is a client.
      if (!id || stage !== seen.stage) chooseStage(brand, stage);
    };
    const refused = id ? "서버가 받지 않아 저장하지 못했어요" : "서버가 받지 않아 만들지 못했어요";
    const number = !!id && aboutNumber(seen.phone, seen.contact, fields.contact ?? "");
    const words = [dotted("저장했습니다", number), refused] as const;
    const close = id ? () => backToCard(sheet, id) : undefined;
    const outcome = await saveForm(sheet, "crm", { seen, isNew: !id }, edit, words, close);
    if (outcome === "refused") return;
    if (!id) void logAct("memo", { crm: seen.id, title: "고객관리 등록", desc: name });
    else if (stage !== seen.stage) void logAct("deal", { crm: id, title: stageMoved(stage) });
  });
}

import { PP_BUNDLE, PP_PRESETS, PROGRAM_KEYS } from "../../../../../contracts/programs";
import { feeNum } from "../../base/numbers";
import { priceOf } from "../proposals/rates";

/** What the sales plan knows of prices: whole units of 10,000 won, without VAT. What has no amount is absent. */
export interface SalesPlanPricing {
  /** `vantu` is what a street interview costs. The brand's other formats stand beside it where they cost something else. */
  base: { vantu: number; morent: number; pklook?: number; beforeafter?: number };
  bundleTiers?: { count: number; percent: number }[];
  creatorMin?: number;
  creatorMax?: number;
  commerceShop?: number;
  commerceCreator?: number;
}

type Priced = Partial<Record<string, { price?: number; priceHint?: number; priceNote?: string }>>;
interface Master {
  presets?: Priced;
  bundle?: { tiers?: readonly { count: number; percent: number }[] };
}

const inMan = (won = 0): number => Math.round(won / 10_000);
/** "최대 1,500만 원 선" tells 1500. */
const noted = (note = ""): number => inMan(feeNum(note));

const presetsNow = (): Priced =>
  Object.fromEntries(PROGRAM_KEYS.map((key) => [key, { ...PP_PRESETS[key], price: priceOf(key) }]));

/** The prices as they are now. None while a base price is missing: no amount is ever made up. */
export function salesPlanPricing(
  { presets = {}, bundle = {} }: Master = { presets: presetsNow(), bundle: PP_BUNDLE },
): SalesPlanPricing | null {
  const { street, morent, pklook, beforeafter, creator, complan, comfull } = presets;
  const missing = Object.entries({ street, morent }).flatMap(([key, program]) =>
    inMan(program?.price) ? [] : key,
  );
  if (missing.length) {
    console.warn("[발행] 판매 플랜 기본 단가 누락:", missing);
    return null;
  }
  const vantu = inMan(street?.price);
  const others = Object.entries({ pklook, beforeafter }).flatMap(([key, program]) => {
    const amount = inMan(program?.price);
    return amount && amount !== vantu ? [[key, amount]] : [];
  });
  const creatorMin = inMan(creator?.price || creator?.priceHint);
  const tiers = (bundle.tiers ?? []).map(({ count, percent }) => ({ count, percent }));
  const optional = {
    creatorMin,
    // The remark is the catalogue's: it may name less than the price that somebody has entered since.
    creatorMax: Math.max(noted(creator?.priceNote), creatorMin),
    commerceShop: inMan(complan?.price),
    commerceCreator: inMan(comfull?.price || comfull?.priceHint),
  };
  return {
    base: { vantu, morent: inMan(morent?.price), ...Object.fromEntries(others) },
    ...(tiers.length && { bundleTiers: tiers }),
    ...Object.fromEntries(Object.entries(optional).filter(([, amount]) => amount > 0)),
  };
}

const TITLE = "VANTU 판매 플랜 · 단가 포함";

/** The copy for advertisers in talks: the same page with the prices in its head. */
export function withSalesPlanPricing(page: string, pricing = salesPlanPricing()): string {
  if (!pricing || !/<\/head>/i.test(page)) return page;
  const script = `<script>globalThis.__SALES_PLAN_PRICING__=${JSON.stringify(pricing)};</script>`;
  return page
    .replace(/<\/head>/i, (end) => script + end)
    .replace(/<title>[^<]*<\/title>/i, `<title>${TITLE}</title>`);
}

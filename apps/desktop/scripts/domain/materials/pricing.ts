import { PP_BUNDLE, PP_PRESETS } from "../../../../../contracts/programs";
import { feeNum } from "../../base/numbers";

/** What the sales plan knows of prices: whole units of 10,000 won, without VAT. What has no amount is absent. */
export interface SalesPlanPricing {
  base: { vantu: number; morent: number };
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

/** The prices as they are now. None while a base price is missing: no amount is ever made up. */
export function salesPlanPricing(
  { presets = {}, bundle = {} }: Master = { presets: PP_PRESETS, bundle: PP_BUNDLE },
): SalesPlanPricing | null {
  const { street, morent, creator, complan, comfull } = presets;
  const missing = Object.entries({ street, morent }).flatMap(([key, program]) => (program?.price ? [] : key));
  if (missing.length) {
    console.warn("[발행] 판매 플랜 기본 단가 누락:", missing);
    return null;
  }
  const creatorMin = inMan(creator?.price || creator?.priceHint);
  const tiers = (bundle.tiers ?? []).map(({ count, percent }) => ({ count, percent }));
  const optional = {
    creatorMin,
    creatorMax: noted(creator?.priceNote) || creatorMin,
    commerceShop: inMan(complan?.price),
    commerceCreator: inMan(comfull?.price || comfull?.priceHint),
  };
  return {
    base: { vantu: inMan(street?.price), morent: inMan(morent?.price) },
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

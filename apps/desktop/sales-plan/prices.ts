import type { SalesPlanPricing } from "../scripts/domain/materials/pricing";
import { type Choice, type IndustryKey, industries } from "./choices";

declare global {
  /** Stands in the head of the copy with prices alone. */
  var __SALES_PLAN_PRICING__: SalesPlanPricing | undefined;
}

export type Pricing = SalesPlanPricing | null;
/** What a price depends on. Amounts are whole units of 10,000 won. */
export type Priced = Omit<Choice, "goal">;

const grouped = new Intl.NumberFormat("ko-KR");
export const priceWon = (amount: number): string => `${grouped.format(amount)}만원`;

const ASK = "상담 후 안내";
export const AGREED = "별도 협의";

const basePrice = (pricing: Pricing, industry: IndustryKey): number =>
  pricing?.base[industries[industry].priceKey] ?? pricing?.base.vantu ?? 0;

/** From the least of these amounts to the most. */
const priceSpan = (...amounts: number[]): string =>
  [...new Set([Math.min(...amounts), Math.max(...amounts)])].map(priceWon).join("–");

/** What so many products together take off their sum. */
function bundleOf(pricing: Pricing, count: number, sum: number): number {
  const reached = (pricing?.bundleTiers ?? []).filter((tier) => tier.count <= count);
  const [best] = reached.sort((a, b) => b.count - a.count);
  return Math.round((sum * (best?.percent ?? 0)) / 100);
}

function bundlePrice(pricing: Pricing, industry: IndustryKey): number {
  const sum = 2 * basePrice(pricing, industry);
  return sum - bundleOf(pricing, 2, sum);
}

type Part = "commerceShop" | "commerceCreator";
/** The part of a plan that has a price of its own. */
function partOf({ plan, custom }: Priced): Part | undefined {
  const added = { none: undefined, shop: "commerceShop", creator: "commerceCreator" } as const;
  if (plan === "custom") return added[custom.commerce];
  return plan === "commerce" ? "commerceShop" : plan === "full" ? "commerceCreator" : undefined;
}

const isAlwaysAgreed = ({ plan }: Priced): boolean => plan === "stock" || plan === "seeding";

/** Priced on request. A sum that silently leaves a part out would look like a firm offer. */
export function isNegotiated(pricing: Pricing, priced: Priced): boolean {
  const part = partOf(priced);
  return isAlwaysAgreed(priced) || (!!pricing && !!part && !pricing[part]);
}

const isPackage = ({ plan, custom }: Priced): boolean =>
  plan === "bundle" || plan === "full" || (plan === "custom" && custom.base === "bundle");

export function planPrice(pricing: Pricing, priced: Priced): number {
  if (!pricing || isAlwaysAgreed(priced)) return 0;
  const part = partOf(priced);
  const content = isPackage(priced) ? bundlePrice : basePrice;
  return content(pricing, priced.industry) + (part ? (pricing[part] ?? 0) : 0);
}

/** What a card says under its name. */
export const cardPrice = (pricing: Pricing, priced: Priced): string => {
  if (isAlwaysAgreed(priced)) return AGREED;
  return isNegotiated(pricing, priced) ? ASK : priceWon(planPrice(pricing, priced));
};

export function planPriceNote({ industry, plan, custom }: Priced): string {
  const { product } = industries[industry];
  const commission = " · VAT 별도 · 판매 커미션 별도";
  const notes: Record<Priced["plan"], string> = {
    stock: "사입 물량·공급가·정산 조건에 따라 협의합니다.",
    seeding: "월 배포 건수·기간·리뷰어 등급에 따라 협의합니다.",
    single: `${product} 기준가 · VAT 별도`,
    bundle: "2편 패키지 기준가 · VAT 별도",
    commerce: `${product} + 벤타샵 공동구매${commission}`,
    full: `2편 패키지 + 크리에이터 커머스${commission}`,
    custom: `선택 상품 합계${custom.commerce === "none" ? " · VAT 별도" : commission}`,
  };
  return notes[plan];
}

/** The price column of the product table, by the id of its place. */
export function tablePrices(pricing: SalesPlanPricing, industry: IndustryKey): Record<string, string> {
  const { base, creatorMin, creatorMax, commerceShop, commerceCreator } = pricing;
  const added = (amount = 0) => (amount ? `+${priceWon(amount)}` : ASK);
  const { vantu, pklook = vantu, beforeafter = vantu } = base;
  // Equal ends too: it is a price that depends on the creator.
  const creator = [creatorMin, creatorMax].flatMap((end) => (end ? priceWon(end) : []));
  return {
    priceVantu: priceSpan(vantu, pklook, beforeafter),
    priceMorent: priceWon(base.morent),
    priceBundle: priceWon(bundlePrice(pricing, industry)),
    priceCreator: creator.join("–") || ASK,
    priceCommerce: added(commerceShop),
    priceFull: added(commerceCreator),
  };
}

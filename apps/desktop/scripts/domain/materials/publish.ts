import { hasMenu, MENU_MAP } from "../../../../../contracts";
import { device } from "../../base/device";
import { pubOn } from "../../core/access";
import { fillHooks } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { readAgain } from "../../core/records/read-again";
import { server } from "../../core/server";
import { BRAND } from "../company";
import { digest } from "../sending/digest";
import { _fingerprint, SALES_PLAN_URL } from "./deck";
import { withSalesPlanPricing } from "./pricing";

type Pages = Readonly<Record<string, string>>;

/** What this device has published last, by key. */
const markOf = (key: string): string => `kvos_pub_${key}`;
/** A changed price leaves the length as it was, and no sample of the text would show it. */
const fingerprint = (text: string): string => `${_fingerprint(text)}:${digest(text)}`;
const isKnown = (key: string, text: string): boolean =>
  device.text(markOf(key)) === fingerprint(text) && device.text(`${markOf(key)}_ok`) === "1";

/** The public page, and its copy with prices. Nothing when it cannot be read. */
async function readPages(): Promise<Pages> {
  try {
    // Prices that this page has known since yesterday would take the place of today's.
    await readAgain({ rates: "all" });
    const reply = await fetch(SALES_PLAN_URL, { cache: "no-store" });
    if (!reply.ok) return {};
    const page = await reply.text();
    return { "sales-plan": page, "sales-plan-price": withSalesPlanPricing(page) };
  } catch (error) {
    console.warn("[발행] 판매 플랜 읽기 실패:", error);
    return {};
  }
}

/** Pages that the server says it does not have: a mark on this device knows nothing of a restored server. */
async function missingFrom(keys: readonly string[]): Promise<string[]> {
  const pathOf = (key: string) => `/${key}`;
  const reply = await server.client?.checkPublicLinks?.(keys.map(pathOf), BRAND.site).catch(() => null);
  return keys.filter((key) => reply?.results[pathOf(key)] === 404);
}

async function publish(): Promise<void> {
  const pages = await readPages();
  const known = Object.keys(pages).filter((key) => isKnown(key, pages[key] ?? ""));
  const missing = known.length ? await missingFrom(known) : [];
  const pending = Object.entries(pages).filter(([key]) => !known.includes(key) || missing.includes(key));
  const { client } = server;
  if (!pending.length || !client) return;
  try {
    await client.publishAssets?.(Object.fromEntries(pending));
    for (const [key, text] of pending) await client.hostMailAsset?.(key, text).catch(() => {});
    for (const [key, text] of pending) {
      device.setText(markOf(key), fingerprint(text));
      device.setText(`${markOf(key)}_ok`, "1");
    }
    console.info("[발행] 자료 최신화 완료:", pending.map(([key]) => key).join(", "));
  } catch (error) {
    console.warn("[발행] 실패 — 다음 저장 때 다시 시도합니다:", (error as Error).message);
  }
}

/** Whoever does not get the price list would publish other prices than it has. */
const mayPublish = (): boolean => {
  const { client } = server;
  const person = staffOf(client?.identity?.staffId);
  const readsPrices = hasMenu({ ...person, staffId: person.id }, MENU_MAP.rates ?? []);
  return !!client?.hostMailAsset && readsPrices && pubOn(person, "company");
};

/** Saves that follow each other lead to one run. */
const PAUSE_MS = 1500;
let pause: number | undefined;

/** Has the pages behind advertisers' links follow what the application says now. */
function publishMaterials({ prices } = { prices: false }): void {
  if (!mayPublish()) return;
  // Another computer may have published other prices since this one did.
  if (prices) device.remove(`${markOf("sales-plan-price")}_ok`);
  clearTimeout(pause);
  pause = window.setTimeout(() => void publish(), PAUSE_MS);
}

fillHooks({ publishMaterials });

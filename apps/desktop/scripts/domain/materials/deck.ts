import { nowISO } from "../../base/dates";
import { device } from "../../base/device";
import { hooks } from "../../core/hooks";
import { server } from "../../core/server";

/** What the company introduction says: figures, channel rates and texts, section by section. */
export interface Deck {
  /** A record without it is no deck. */
  brand: Record<string, string>;
  stats: { lead: string; items: { lab: string; num: string; unit: string }[] };
  channelRates: {
    title: string;
    subtitle: string;
    columns: string[];
    rows: { name: string; followers: string; ratio: string; price: string; thumb: string }[];
    note?: string;
  };
  updatedAt?: string;
  [section: string]: unknown;
}

/** The deck, the template it is shown in and the template's pictures. Loaded after the sign-in screen is ready. */
export let DECK: Deck | undefined;
export let DECK_TPL: string | undefined;
export let DECK_ASSET_JS: string | undefined;

export function setDeck(deck: Deck | undefined, template?: string, pictures?: string): void {
  DECK = deck;
  DECK_TPL = template;
  DECK_ASSET_JS = pictures;
}

/**
 * The record itself, for callers outside: they edit it in place, and `saveDeck` then writes it whole. Here
 * `deck-changes.ts` sends what was changed, and nothing over what a colleague has written meanwhile.
 */
export const getDeck = (): Deck | undefined => DECK;
export const deckReady = (): boolean => !!DECK && !!DECK_TPL;

/** Served with the application, relative to the page. */
export const DECK_TPL_URL = "assets/templates/회사소개서";
export const DECK_ASSETS_URL = "assets/deck/deck-assets.js";
export const SALES_PLAN_URL = "assets/sales-plan";

async function textAt(address: string): Promise<string | undefined> {
  try {
    const reply = await fetch(address);
    return reply.ok ? await reply.text() : undefined;
  } catch {
    return undefined;
  }
}

/** Reads the template and its pictures. Without them the deck can still be edited, only not shown. */
export async function loadTemplate(): Promise<void> {
  const [template, pictures] = await Promise.all([DECK_TPL_URL, DECK_ASSETS_URL].map(textAt));
  setDeck(DECK, template, pictures);
}

/** Where the deck lives: on the server, and a copy on this device. */
export const DECK_KEY = "deck";
export const DECK_ON_DEVICE = "kovi8:deck";

let sending: Promise<unknown> = Promise.resolve();

/**
 * Writes the deck whole, as it is now, and has the published sales materials follow it. Fails when the server does not
 * take it. One write at a time, so that an older one never arrives last.
 */
export async function storeDeck(): Promise<void> {
  if (!DECK) throw new Error("There is no deck.");
  DECK.updatedAt = nowISO();
  const { client } = server;
  const now = structuredClone(DECK);
  const sent = sending.then(() => client?.setMeta(DECK_KEY, now));
  sending = sent.catch(() => {});
  try {
    await sent;
    // The next person at this computer gets to see the copy: it holds what the company has, and nobody's unsent words.
    device.write(DECK_ON_DEVICE, now);
  } finally {
    hooks.publishMaterials?.();
  }
}

/** True when the server took it. */
export const saveDeck = (): Promise<boolean> =>
  storeDeck().then(
    () => true,
    () => false,
  );

export const UNSEEN = "다른 사람 화면에는 아직 안 보입니다";
export const deckMsg = (taken: boolean, success: string): string =>
  taken ? success : `서버가 받지 않았어요 — ${UNSEEN}`;

/** The template's data block. Goes by the element, since comments around it use the same words. */
export const DECK_DATA_RE = /<script id="data">\s*(const DATA[\s\S]*?)<\/script>/;

const TOKEN = /\s+|\/\/.*|\/\*[\s\S]*?\*\/|("(?:[^"\\\n]|\\.)*")|([A-Za-z_$][\w$]*)|(-?[\d.]+)|([{}[\]:,])/y;
const VALUES = new Set(["true", "false", "null"]);

/** Reads an object literal of a script as data, up to its end: nothing of the script is ever run. */
function literal(script: string): unknown {
  const parts: string[] = [];
  let depth = 0;
  TOKEN.lastIndex = 0;
  do {
    const at = TOKEN.lastIndex;
    const token = TOKEN.exec(script);
    if (!token) throw new SyntaxError(`${at}: ${script.slice(at, at + 20)}`);
    const [, text, name, number, sign] = token;
    if (name) parts.push(VALUES.has(name) ? name : `"${name}"`);
    else if (text ?? number) parts.push(text ?? number ?? "");
    else if (sign) {
      const closes = sign === "}" || sign === "]";
      if (closes && parts.at(-1) === ",") parts.pop();
      depth += closes ? -1 : sign === "{" || sign === "[" ? 1 : 0;
      parts.push(sign);
    }
  } while (depth || !parts.length);
  return JSON.parse(parts.join(""));
}

/** The deck as the template came with it. */
export function deckDataFrom(template: string | undefined): Deck | undefined {
  const block = template && DECK_DATA_RE.exec(template)?.[1];
  if (!block) return undefined;
  try {
    return literal(block.replace(/^const DATA\s*=/, "")) as Deck;
  } catch (error) {
    console.error("[deck] 시드 파싱 실패", error);
    return undefined;
  }
}

/** Tells whether a document has changed since it was published. Looks at few places: documents are large. */
export function _fingerprint(text: string | undefined): string {
  const content = text ?? "";
  let hash = 0;
  for (let at = 0; at < content.length; at += 997) hash = (Math.imul(hash, 31) + content.charCodeAt(at)) | 0;
  return `${content.length}:${hash}`;
}

import { type Contract, PP_PRESETS, PROGRAM_KEYS } from "../../../../../contracts";
import { recordsIn } from "../../../../../contracts/values";
import { may } from "../../core/access";
import { server } from "../../core/server";
import { DB, find } from "../../core/store";
import { updateTenant } from "../company";
import { ppAutoDis, ppBlocksSum } from "../proposals/pricing";
import { priceOf } from "../proposals/rates";
import { soldIn, soldWithout } from "./sold";

/** What a contract can sell: the company's programmes at today's prices, and those that staff have kept from earlier contracts. */
export interface ContractProgramme {
  k: string;
  n: string;
  ch: string;
  /** Won; 0 when it is agreed separately. */
  price: number;
  saved: boolean;
}

interface SavedProgramme {
  n: string;
  ch: string;
  price: number;
}

const OWN = "우리가 저장한 것";

/** Settings come in whatever form somebody has once stored them. */
const savedIn = (list: unknown): SavedProgramme[] =>
  recordsIn<Partial<SavedProgramme>>(Array.isArray(list) ? list : []).flatMap(({ n, ch, price }) =>
    typeof n === "string" && n.trim() ? { n, ch: String(ch ?? ""), price: Number(price) || 0 } : [],
  );

export function ctPrograms(saved: unknown = DB.meta?.ctPrograms): ContractProgramme[] {
  const master = PROGRAM_KEYS.map((k) => {
    const { n, ch } = PP_PRESETS[k];
    // Whoever does not get the price list would write other prices into contracts than their colleagues.
    return { k, n, ch, price: may("read", "rates") ? priceOf(k) : 0, saved: false };
  });
  const own = savedIn(saved).map((one) => ({ ...one, k: `my:${one.n}`, saved: true }));
  const byName = new Map<string, ContractProgramme>();
  for (const one of [...master, ...own]) {
    const before = byName.get(one.n);
    byName.set(one.n, { ...one, ch: one.ch || before?.ch || "", price: one.price || before?.price || 0 });
  }
  return [...byName.values()].map((one) => (one.saved && !one.ch ? { ...one, ch: OWN } : one));
}

const BETWEEN = " · ";

/**
 * All names in a contract's line: two films of one kind are named twice. Some hold the sign that parts them
 * ("PR · 퍼스널 브랜딩"): the known ones are recognised whole.
 */
export function programmesIn(text: string, known: readonly string[], between = BETWEEN): string[] {
  const partsOf = (line: string): string[] =>
    line
      .split(between)
      .map((part) => part.trim())
      .filter(Boolean);
  const parts = partsOf(text);
  const long = known.map((name) => ({ name, own: partsOf(name) })).filter(({ own }) => own.length > 1);
  const names: string[] = [];
  while (parts.length) {
    const whole = long.find(({ own }) => own.every((part, at) => part === parts[at]));
    const [first = ""] = parts.splice(0, whole?.own.length ?? 1);
    names.push(whole?.name ?? first);
  }
  return names;
}

/** The names that somebody has typed, each once. */
export const programmeNames = (...line: Parameters<typeof programmesIn>): string[] => [
  ...new Set(programmesIn(...line)),
];
export const joinProgrammes = (names: readonly string[]): string => names.join(BETWEEN);

/** What several programmes cost together. The discount is the one that proposals give. */
export function bundleOf(chosen: readonly Pick<ContractProgramme, "price">[]) {
  const blocks = ppBlocksSum(chosen);
  const dis = ppAutoDis(chosen.length, blocks);
  return {
    n: chosen.length,
    blocks,
    dis,
    sup: blocks - dis,
    percent: dis && Math.round((dis / blocks) * 100),
  };
}

/**
 * What a contract comes to once it names these programmes. What was agreed stays, whatever its programmes cost by now: only
 * what comes or goes changes it.
 */
export function amountWith(
  names: readonly string[],
  { program, amount, prop }: Pick<Contract, "program" | "amount" | "prop">,
  list: readonly ContractProgramme[],
): number {
  const known = list.map(({ n }) => n);
  const isKnown = (name: string): boolean => known.includes(name);
  const costToday = (own: readonly string[]): number =>
    bundleOf(own.flatMap((name) => list.find(({ n }) => n === name) ?? [])).sup;
  // Nobody knows the price of words outside the list: a programme that was put into such alone costs what was agreed.
  const anew = names.length && !names.some(isKnown) ? amount : costToday(names);
  const before = programmesIn(program, known);
  // Nothing is left of what the amount was agreed for.
  if (amount && !names.some((name) => before.includes(name))) return anew;

  const offer = find("proposals", prop);
  const offered = offer ? soldIn(offer).map(({ name }) => name) : [];
  /** At the prices of the proposal as far as that has them, else at today's. */
  const worth = (own: readonly string[]): number => {
    // What is outside the list may only have got other words since the amount was agreed.
    const gone = offered.filter((name) => !own.includes(name) && (!amount || isKnown(name)));
    const added = costToday(own) - costToday(own.filter((name) => offered.includes(name)));
    return offer ? soldWithout(offer, gone) + added : added;
  };
  const won = amount ? amount + worth(names) - worth(before) : worth(names);
  return won > 0 ? won : anew;
}

/** Changes the kept programmes as they are on the server now: a colleague may have kept some since this page started. */
async function changeSaved(edit: (list: SavedProgramme[]) => SavedProgramme[]): Promise<void> {
  const tenant = (await server.client?.getMeta("tenant")) as { ctPrograms?: unknown } | null | undefined;
  await updateTenant({ ctPrograms: edit(savedIn(tenant ? tenant.ctPrograms : DB.meta?.ctPrograms)) });
}

export const keepProgrammes = (names: readonly string[]): Promise<void> =>
  changeSaved((list) => [
    ...list,
    ...names.filter((name) => !list.some(({ n }) => n === name)).map((n) => ({ n, ch: "", price: 0 })),
  ]);

export const dropProgramme = (name: string): Promise<void> =>
  changeSaved((list) => list.filter(({ n }) => n !== name));

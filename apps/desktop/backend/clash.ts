import { type Fields, fieldsOf, same } from "./merge";

/** What a colleague has written into fields that were changed here too, and what had stood there before us both. */
export interface Clash {
  theirs: Fields;
  before: Fields;
  /** Named once: the person knows of it. */
  told: boolean;
}

/** What a colleague wrote, as it is by now: they may have gone on. Our own text in its place is not theirs. */
export function stillTheirs({ theirs }: Clash, now: Fields, sent: readonly Fields[] = []): Fields {
  const isOurs = (field: string) => sent.some((one) => same(one[field], now[field]));
  const others = Object.keys(theirs).filter((field) => !isOurs(field));
  return { ...theirs, ...fieldsOf(now, others) };
}

/** Where the person has taken their own writing back, the colleague's stands. True when there was such a field. */
export function takeBack({ theirs, before }: Clash, mine: Fields): boolean {
  const fields = Object.keys(theirs).filter((field) => same(mine[field], before[field]));
  Object.assign(mine, fieldsOf(theirs, fields));
  return fields.length > 0;
}

/** The fields in which the colleague's writing goes with what stands here. */
export const replacedIn = ({ theirs, before }: Clash, mine: Fields): string[] =>
  Object.keys(theirs).filter(
    (field) => !same(theirs[field], mine[field]) && !same(theirs[field], before[field]),
  );

import { type Fields, fieldsOf, same } from "./merge";

/** What a colleague has written into fields that were changed here too, and what had stood there before us both. */
export interface Clash {
  theirs: Fields;
  before: Fields;
  /** The person was told, which happens once. */
  told: boolean;
}

/**
 * What the colleague's fields say now, as they may have gone on writing. A field that shows our own text
 * keeps what they had written before.
 */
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

/** The fields in which sending this record would replace the colleague's writing. */
export const replacedIn = ({ theirs, before }: Clash, mine: Fields): string[] =>
  Object.keys(theirs).filter(
    (field) => !same(theirs[field], mine[field]) && !same(theirs[field], before[field]),
  );

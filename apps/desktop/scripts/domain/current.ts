const isOver = (record: object): boolean =>
  ("status" in record && record.status === "done") || ("done" in record && !!record.done);

/** The newest first, and what is done after all others: after years, hardly anybody looks for the oldest. */
export const currentFirst = <T extends object>(records: readonly T[]): T[] =>
  records.toReversed().sort((a, b) => Number(isOver(a)) - Number(isOver(b)));

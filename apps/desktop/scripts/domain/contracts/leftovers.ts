/** Data of a company that a wording may still carry, by what it looks like. */
const KINDS: readonly [what: string, pattern: RegExp][] = [
  ["사업자등록번호", /\d{3}-\d{2}-\d{5}/g],
  [
    "회사 이름",
    /(?:주식회사|유한회사|㈜|\(주\))\s?[가-힣A-Za-z0-9]{1,20}|[가-힣A-Za-z0-9]{1,20}(?:㈜|\(주\))/g,
  ],
  // Days and phone numbers as well: better one too many than a stranger's account in every contract.
  ["계좌번호 같은 것", /\d{2,3}-\d{2,6}-\d{2,6}/g],
];
const MOST = 20;

export interface Leftover {
  what: string;
  v: string;
}

export function ctLeftovers(body: string): Leftover[] {
  const text = body.replace(/<[^>]*>/g, " ");
  return KINDS.flatMap(([what, pattern]) => {
    const found = new Set(Array.from(text.matchAll(pattern), ([match]) => match.trim()));
    return [...found].map((v) => ({ what, v }));
  }).slice(0, MOST);
}

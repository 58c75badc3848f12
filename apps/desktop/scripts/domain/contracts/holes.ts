import type { Contract } from "../../../../../contracts";
import { today } from "../../base/dates";
import { esc } from "../../base/html";
import { nf } from "../../base/numbers";
import { BRAND } from "../company";
import { ctBody, signingDay } from "./contract";

/**
 * The holes of a contract's wording, such as {{company}}, and what fills them: the contract's own values, and the
 * company's as they are today.
 */
export const CT_HOLE = /\{\{\s*(\w+)\s*\}\}/g;

/** As the editor of templates offers them. */
export const CT_VARS = [
  {
    group: "광고주 (갑)",
    keys: { company: "상호", ceo: "대표자", bizNum: "사업자등록번호", address: "주소" },
  },
  {
    group: "우리 회사 (을)",
    keys: {
      usCompany: "상호",
      usCeo: "대표자",
      usBizNum: "사업자등록번호",
      usAddress: "주소",
      bankName: "은행",
      bankNo: "계좌번호",
      bankHolder: "예금주",
      courtName: "관할법원",
    },
  },
  {
    group: "계약 내용",
    keys: {
      program: "프로그램",
      amount: "금액",
      product: "광고 대상",
      usp: "소구 포인트",
      channels: "업로드 채널",
      guide: "가이드라인",
    },
  },
  {
    group: "일정 · 조건",
    keys: {
      shootDate: "촬영일",
      signDate: "계약 체결일",
      len: "콘텐츠 길이",
      fmt: "콘텐츠 형식",
      revisions: "수정 횟수",
      keepMonths: "유지기간(개월)",
      termMonths: "유효기간(개월)",
    },
  },
] as const;

/** "광고주 상호": what a hole is called where it stands alone. */
export const CT_VAR_NAME: ReadonlyMap<string, string> = new Map(
  CT_VARS.flatMap(({ group, keys }) =>
    Object.entries(keys).map(([key, label]) => [key, `${group.split(" ")[0]} ${label}`] as const),
  ),
);

export type CtValues = Readonly<Record<string, string | number | null | undefined>>;

export function ctVals(contract: Contract, now = today()): CtValues {
  const { company, ceo, bizNum, address, program, amount, product, usp, channels, guide } = contract;
  const { shootDate, len, fmt, revisions, keepMonths, termMonths } = contract;
  return {
    company,
    ceo,
    bizNum,
    address,
    usCompany: BRAND.company,
    usCeo: BRAND.ceoName,
    usBizNum: BRAND.bizNum,
    usAddress: BRAND.address,
    bankName: BRAND.bankName,
    bankNo: BRAND.bankNo,
    bankHolder: BRAND.bankHolder,
    courtName: BRAND.courtName,
    program,
    amount: amount ? nf(amount) : "",
    product,
    usp,
    channels,
    guide,
    shootDate,
    signDate: signingDay(contract, now),
    len,
    fmt,
    revisions,
    keepMonths,
    termMonths,
  };
}

/** The keys of a wording's holes, in the order in which they come up. */
export const ctKeys = (body: string | null | undefined): string[] => [
  ...new Set(Array.from((body ?? "").matchAll(CT_HOLE), ([, key = ""]) => key)),
];

/** What fills a hole; nothing where nobody knows. */
export const ctValue = (values: CtValues, key: string): string =>
  String((Object.hasOwn(values, key) ? values[key] : "") ?? "");

/** Whether its paper says this value. Whoever writes the wording may have typed a text in its place. */
export function ctSays(contract: Contract, key: string): boolean {
  const wording = ctBody(contract);
  return !wording || ctKeys(wording).includes(key);
}

/** What stands where nothing is known. It stays visible, so that no paper leaves without anybody noticing. */
export const ctHole = (key: string, name = CT_VAR_NAME.get(key) ?? key): string =>
  `<span class="ct-hole" data-hole="${key}">${esc(name)}</span>`;

/** The wording with its values, which enter as text. The wording itself is as staff wrote it: clean it first. */
export const ctFill = (
  body: string | null | undefined,
  values: CtValues,
  nameOf?: (key: string) => string,
): string =>
  (body ?? "").replace(CT_HOLE, (_, key: string) => {
    const text = ctValue(values, key);
    return text ? esc(text).replaceAll("\n", "<br>") : ctHole(key, nameOf?.(key));
  });

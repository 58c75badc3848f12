import { GuideUrlSchema, PublicLinkPathSchema, parseAddress } from "../../../../contracts/kinds/guides";
import { newRecord } from "../../../../contracts/new-record";
import { bySigns } from "../base/dates";
import { type Outcome, readAnew, remove, unread } from "../core/records/save";
import { addTogether } from "../core/records/save-many";
import { server } from "../core/server";
import { DB, type RecordOf, S } from "../core/store";
import { BRAND } from "./company";

export type PublicLink = RecordOf<"publicLinks">;

/** What a company begins with, until somebody stores it. The last one differs for each advertiser. */
const PL_SEED: readonly (readonly [group: string, path: string, title: string, desc: string])[] = [
  ["문의 폼", "/form/", "채널광고 문의", "광고주가 직접 고름"],
  ["문의 폼", "/form/ppl/", "PPL 문의", "PPL 골라진 상태로 열림"],
  ["문의 폼", "/form/norive/", "NORIVE 씨딩 의뢰", "씨딩 골라진 상태로 열림"],
  ["문의 폼", "/form-cast/", "출연자 프로필", "출연자가 직접 적는 곳"],
  ["문의 폼", "/form-contract/", "출연자 정산", "정산 정보를 받는 곳"],
  ["광고주 자료", "/deck/kovarin/", "코바리 소개서", ""],
  ["광고주 자료", "/pricing", "광고 상품 안내", "대표 단가 포함 · 문의해 온 광고주용"],
  ["광고주 자료", "/pricing_channel", "제휴 채널 단가표", "채널별 단가 · 협의 중에만"],
  ["광고주 자료", "/deck/vantu/", "벤타 소개서", ""],
  ["광고주 자료", "/sales-plan", "벤타 판매 플랜", "단가 비노출 · 콜드용"],
  ["광고주 자료", "/sales-plan-price", "벤타 판매 플랜", "단가 포함 · 협의 중"],
  ["인플루언서", "/influencer_guide/", "노리벤 인플루언서용 가이드", "신청 · 진행 · 정산까지 한 곳에"],
  ["인플루언서", "/openchat/", "오픈채팅방 만들기", "이름 · 커버 · 공지 · 봇을 한 번에"],
  ["직원용", "/", "홈", "회사 홈페이지"],
  [
    "주소가 따로 나가는 것",
    "/board/",
    "광고주 캠페인 대시보드",
    "캠페인 화면에서 광고주마다 만듭니다 · 링크만 있으면 열립니다",
  ],
];

const seedRows = (): PublicLink[] =>
  PL_SEED.map(([group, path, title, desc], at) =>
    newRecord("publicLinks", {
      group,
      path,
      title,
      desc,
      ord: (at + 1) * 10,
      noLink: path === "/board/",
      by: S.me,
    }),
  );
const shownSeed = seedRows().map((row) => ({ ...row, id: "" }));

/** Nobody has stored an address yet. A list that was not read says nothing about that. */
export const plIsSeed = (): boolean => !DB.publicLinks.length && !unread().includes("publicLinks");

/** The company's addresses in their order; where there are none, those to begin with, which have no id. */
export const plRows = (): PublicLink[] =>
  plIsSeed() ? shownSeed : DB.publicLinks.toSorted((a, b) => a.ord - b.ord || bySigns(a.id, b.id));

/** Two people may store them in the same moment: whoever came later takes theirs back. */
async function dropTwins(own: ReadonlySet<string>): Promise<void> {
  const wires = (await server.client?.records?.listRecords("publicLinks")) ?? [];
  const first = new Map<unknown, unknown>();
  const twins: string[] = [];
  // The server lists them as they came.
  for (const { id, path } of wires)
    if (!first.has(path)) first.set(path, id);
    else if (own.has(String(id))) twins.push(String(id));
  if (twins.length) await remove("publicLinks", twins);
}

/** Stores the addresses to begin with, unless a colleague has. */
export async function plSeedSave(): Promise<Outcome> {
  try {
    await readAnew("publicLinks");
  } catch {
    return "refused";
  }
  if (DB.publicLinks.length) return "taken";
  const rows = seedRows();
  const outcome = await addTogether("publicLinks", rows);
  if (outcome === "taken") await dropTwins(new Set(rows.map(({ id }) => id))).catch(() => {});
  return outcome;
}

/** The whole address; empty while the company has no site, as a path alone would lead into the application. */
export const plHref = ({ path }: Pick<PublicLink, "path">): string => (BRAND.site ? BRAND.site + path : "");

/** An address as it is stored, or why it cannot be. */
export type Checked = { value: string; fault?: undefined } | { value?: undefined; fault: string };

const EMPTY = "주소를 적어 주세요";
export const UNREADABLE = "주소를 알아볼 수 없어요 · 다시 붙여 넣어 주세요";
const OUTSIDE = "바깥 문서는 「바깥 문서 추가」로 담아 주세요";
const LONGEST_PATH = 400;
const ELSEWHERE = /^(?:www\.|(?:docs|drive|sites)\.google\.com|[\w-]+\.notion\.site|[a-z][a-z\d+.-]*:)/i;
const PROBE = "https://own-site.invalid";

const tailOf = ({ pathname, search, hash }: URL): string => pathname + search + hash;

/** A page of the company's own site: given with its site or without. */
export function plNormalizePath(typed: string): Checked {
  const text = typed.trim();
  if (!text) return { fault: EMPTY };
  if (/[\s\p{Cc}]/u.test(text)) return { fault: "주소에 빈칸이 들어 있어요 · 다시 붙여 넣어 주세요" };
  if (text.length > LONGEST_PATH) return { fault: "주소가 너무 길어요" };
  if (/^https:\/\//i.test(text)) {
    const url = parseAddress(text);
    if (!url) return { fault: UNREADABLE };
    return url.origin === parseAddress(BRAND.site)?.origin ? { value: tailOf(url) } : { fault: OUTSIDE };
  }
  if (ELSEWHERE.test(text)) return { fault: OUTSIDE };
  const url = parseAddress(text.startsWith("/") ? text : `/${text}`, PROBE);
  if (!url) return { fault: UNREADABLE };
  const path = tailOf(url);
  // Dots that were resolved may have left an address that names another host.
  return url.origin === PROBE && PublicLinkPathSchema.safeParse(path).success
    ? { value: path }
    : { fault: OUTSIDE };
}

/** A document of another site. */
export function gdNormalizeUrl(typed: string): Checked {
  const text = typed.trim();
  if (!text) return { fault: EMPTY };
  return GuideUrlSchema.safeParse(text).success
    ? { value: text }
    : { fault: "https:// 로 시작하는 문서 주소만 담을 수 있어요" };
}

import type { Brand, EnumOf, FileRecord, Inquiry } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { cutText } from "../../../../contracts/values";
import { fmtPhone, isSamePerson, written } from "../base/contact";
import { clock, today } from "../base/dates";
import { dotted } from "../base/korean";
import { nf } from "../base/numbers";
import { canSee } from "../core/access";
import { DB, S } from "../core/store";
import { crmBrandKey } from "./brands/names";
import { AUTO_DOCS, isBridgeInq, type LeadDoc, SOURCE_DOCS, sourceKeyOf, type Word } from "./words";

/** What came in through the public forms, and what an advertiser's records take from it. */
const INQ_ST: Readonly<Record<EnumOf<"inquiryStatus">, Word>> = {
  new: ["확인 전", "warn"],
  done: ["등록함", "ok"],
  drop: ["보류", "bad"],
};

export const inquiryStatus = ({ status }: Pick<Inquiry, "status">): Word => INQ_ST[status] ?? INQ_ST.new;

/** What a machine reads from a business licence, and the advertiser's field for it. */
export const LICENCE = [
  { from: "name", to: "bizName", label: "상호" },
  { from: "representative", to: "bizCeo", label: "대표자" },
  { from: "bizNum", to: "bizNum", label: "사업자번호" },
  { from: "address", to: "bizAddr", label: "주소" },
] as const;

type Read = Pick<Inquiry, "bizInfo">;
export const hasReading = ({ bizInfo }: Read): boolean => LICENCE.some(({ from }) => !!bizInfo?.[from]);
export const hasLicence = ({ files }: Pick<Inquiry, "files">): boolean =>
  (files ?? []).some(({ kind }) => kind?.includes("사업자"));

const READING_MS = 180_000;
const UNDER_WAY: readonly string[] = ["", "wait", "pending"];

/**
 * For how long the licence still holds up the registration, in milliseconds: its values would be missing in the
 * contract. A machine that never answers holds up nothing.
 */
export function readingLeft(inquiry: Inquiry, now = clock()): number {
  const { source, bizInfoError, bizState, at } = inquiry;
  const isAwaited =
    source === "form" &&
    !bizInfoError &&
    UNDER_WAY.includes(bizState ?? "") &&
    hasLicence(inquiry) &&
    !hasReading(inquiry);
  const left = Date.parse(at) + READING_MS - now;
  return isAwaited && left > 0 ? left : 0;
}

/**
 * The advertiser for whom an inquiry was registered, or is being registered. Whoever puts it on hold takes that back, as
 * it may have been the wrong one.
 */
export const registeredFor = ({ crmId, status }: Pick<Inquiry, "crmId" | "status">): string | null =>
  status === "drop" ? null : crmId;

/** The form wants a name, and whoever has none writes a dash or "없음". */
const askedKey = ({ brand }: Pick<Inquiry, "brand">): string => crmBrandKey(written(brand));

const plain = (text: string | null | undefined): string => written(text).replace(/\s/g, "").toLowerCase();

/**
 * The advertiser to whom an inquiry belongs. Agencies write for several brands from one address, and others may have the
 * same name: so whoever has both goes first, then the brand, then the address.
 */
export function advertiserOf(inquiry: Inquiry, brands: readonly Brand[] = DB.crm): Brand | undefined {
  const known = registeredFor(inquiry);
  const key = askedKey(inquiry);
  const address = plain(inquiry.email);
  const named = key ? brands.filter((one) => crmBrandKey(one.brand) === key) : [];
  const isTheirs = (one: Brand): boolean => !!address && plain(one.email) === address;
  return (
    (known ? brands.find(({ id }) => id === known) : undefined) ??
    named.find(isTheirs) ??
    named[0] ??
    brands.find(isTheirs)
  );
}

/** The address is the advertiser's, the brand another: an agency writes for several, or a company has two names. */
export function namesAnotherBrand(inquiry: Inquiry, advertiser: Brand): boolean {
  const [asked, known] = [askedKey(inquiry), crmBrandKey(advertiser.brand)];
  return registeredFor(inquiry) !== advertiser.id && !!asked && !!known && asked !== known;
}

/** Found by the name alone, where one of the two is a creator: people have names that others have as well. */
export const mayBeNamesake = (inquiry: Inquiry, advertiser: Brand): boolean =>
  [inquiry, advertiser].some(({ source }) => source === "bridge") &&
  registeredFor(inquiry) !== advertiser.id &&
  (!plain(inquiry.email) || plain(inquiry.email) !== plain(advertiser.email));

/** Who has written this time, with all ways to reach them. Nothing where it is the contact person on the advertiser's card. */
export function otherContact(
  { contact, email, phone }: Pick<Inquiry, "contact" | "email" | "phone">,
  brand: Pick<Brand, "contact" | "email">,
): string {
  const isSameAddress = !email || !brand.email || plain(email) === plain(brand.email);
  return isSamePerson(contact, brand.contact) && isSameAddress ? "" : dotted(contact, email, fmtPhone(phone));
}

/**
 * Which gaps on the card they fill with their own: a text message under the contact person's name would reach them
 * instead.
 */
export function lentBy({ contact, email, phone }: Inquiry, brand: Brand): string {
  if (isSamePerson(contact, brand.contact)) return "";
  const lent = [!written(brand.email) && email && "이메일", !written(brand.phone) && phone && "전화번호"];
  const names = lent.filter(Boolean).join("·");
  return names && `비어 있던 ${names}에는 문의한 ${contact}님 것을 넣었어요`;
}

/** The documents that suit a first order, as far as the person may see them, and those that are made right away. */
export function plannedDocs(inquiry: Inquiry): { planned: readonly LeadDoc[]; made: readonly LeadDoc[] } {
  const suited = SOURCE_DOCS[sourceKeyOf(inquiry)] ?? [];
  const planned = suited.filter((kind) => kind !== "contract" || canSee("contract"));
  return { planned, made: planned.filter((kind) => AUTO_DOCS.has(kind)) };
}

/** What the licence knows and nobody has entered yet. */
export const licenceAdds = (brand: Brand, { bizInfo }: Read) =>
  LICENCE.filter(({ from, to }) => bizInfo?.[from] && !brand[to]);

/**
 * Fills the gaps. As nobody has compared what a machine has read, the whole counts as unconfirmed from then
 * on.
 */
export function takeLicence(brand: Brand, inquiry: Read): void {
  const gaps = licenceAdds(brand, inquiry);
  for (const { from, to } of gaps) brand[to] = inquiry.bizInfo?.[from] ?? "";
  if (gaps.length) brand.bizOk = false;
  if (hasReading(inquiry) && !brand.bizOk) brand.bizFrom = "ocr";
}

const PAPERS = [
  { word: "사업자", glyph: "📋", doc: "license" },
  { word: "통장", glyph: "🏦", doc: "bank" },
  { word: "", glyph: "📎", doc: "etc" },
] as const;

/** The same id at every computer, so that two of them at once make one record. */
export const derivedId = (source: string, part: string): string =>
  `${source.slice(0, 60 - part.length)}-${part}`;

/**
 * The files that came with an inquiry as papers of its advertiser, as far as they are not filed yet. Their ids are
 * `anew` where they may have been thrown away together with an earlier advertiser.
 */
export const inquiryPapers = (
  { id, files }: Pick<Inquiry, "id" | "files">,
  crm: string,
  { anew = false } = {},
): FileRecord[] =>
  (files ?? []).flatMap(({ path, name, kind }, at) => {
    if (!path || DB.files.some((file) => file.path === path)) return [];
    const { glyph, doc } = PAPERS.find(({ word }) => kind?.includes(word)) ?? PAPERS[2];
    return newRecord("files", {
      id: derivedId(id, anew ? `${crm.slice(-8)}-f${at}` : `f${at}`),
      type: "file",
      name: name || "첨부",
      glyph,
      size: "",
      kind: "doc",
      doc,
      tags: [kind || "문의 첨부"],
      path,
      crm,
      by: S.me || null,
      at: today(),
    });
  });

/** Where else the advertiser wants to use the video, which costs extra. */
export const reuseScopeText = ({ reuseScope }: Pick<Inquiry, "reuseScope">): string =>
  reuseScope.join(", ") || "범위 미기재";

const MOST_SIGNS = 1500;

/** What the form said, for the advertiser's log. */
export function formText(inquiry: Inquiry): string {
  const { channels, dealType, product, price, wantDate, reuse, link, usp, note } = inquiry;
  const said = dotted(
    channels.length > 0 && `채널: ${channels.join(" / ")}`,
    dealType && `형태: ${dealType}`,
    product && `제품: ${product}`,
    price > 0 && `가격: ${nf(price)}원`,
    wantDate && `업로드: ${wantDate}`,
    reuse === "예" && `2차 활용: ${reuseScopeText(inquiry)} (금액 추가)`,
    link && `링크: ${link}`,
    usp && `\n${usp}`,
  );
  // Creators write of themselves there, and the page of the sales plan puts everything in it.
  const text = note && (isBridgeInq(inquiry) || !said) ? `${said}\n\n${note}` : said;
  return cutText(text.trim(), MOST_SIGNS);
}

/** What the licence said, for the same log. */
export const licenceText = ({ bizInfo }: Read): string => {
  const lines = LICENCE.flatMap(({ from, label }) => (bizInfo?.[from] ? `${label}: ${bizInfo[from]}` : []));
  return `${lines.join("\n")}\n\n※ AI 가 읽은 값 — 계약 전 원본과 대조하세요`;
};

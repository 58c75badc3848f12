import type { Influencer } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { mobilesIn, phoneIn } from "../../../../../contracts/phone";
import { fmtPhone, written } from "../../base/contact";
import { dotted, 조사 } from "../../base/korean";
import { putIf } from "../../base/table";
import { isPM } from "../../core/access";
import { DB, find } from "../../core/store";
import { ACCOUNT_COLUMN, accountKey } from "../../domain/accounts";
import { movedNews } from "../../domain/campaigns/boards";
import { infBaseRate } from "../../domain/influencers/followers";
import { feeKnown, newInfluencer } from "../../domain/influencers/influencer";
import { infProgressOf } from "../../domain/influencers/progress";
import { stName } from "../../tools/export/sheet";
import type { Cells, ImportSpec } from "../../tools/import/spec";
import { unknownNames, unreadPhones, unreadWords } from "../../tools/import/unread";

const nameOf = ({ name }: Cells | Influencer): string => written(name).toLowerCase();
const keyOf = (one: Cells | Influencer): string => accountKey(one.instagram) || nameOf(one);

/**
 * The colleague named in the line, else the one chosen for the range it lies in. Of two with one name it is whoever looks
 * after them now.
 */
function managerIn({ manager = "", __ownerId = "" }: Cells, now = ""): string {
  const name = manager.trim();
  const named = name && [find("staff", now), ...DB.staff].find((person) => person?.name === name)?.id;
  return named || __ownerId;
}

function unknownProgress(lines: readonly Cells[]): string {
  const words = unreadWords(
    lines.map(({ progress }) => progress),
    (word) => !!infProgressOf(word),
  );
  return words && `진행 상태 ${조사(words, "는")} 못 알아들어서 <b>미컨택</b>으로 들어가요`;
}

/** Nobody performs for 150 won: without a unit, it may be 만 or 천. "5,000원" says what it is. */
const LEAST_FEE = 10_000;
function isPrice(text: string): boolean {
  const fee = amountIn(text);
  return fee !== undefined && (fee >= LEAST_FEE || fee === amountIn(text, LEAST_FEE));
}
/** Spreadsheets put commas into a bare number, and take them out. Words beside one say something of their own. */
const feeIn = (price = ""): string | number => (/^[\d,]+$/.test(price) && amountIn(price)) || price;

function unknownPrices(lines: readonly Cells[]): string {
  const words = unreadWords(
    lines.map(({ price }) => price),
    isPrice,
  );
  return words && `단가 ${조사(words, "는")} 금액으로 읽지 못해 넣지 않아요`;
}

const PM_ALONE = ["price", "address", "note", "phone", "progress"] as const;

/** More digits than any number has are two that ran into each other; fewer belong to an account or an extension. */
const numberIn = (cell: string | undefined): string => /^\d{7,15}$/.exec(phoneIn(cell))?.[0] ?? "";

/** Somebody has room for one number: which of their cells hold more. */
function numbersLeft(lines: readonly Cells[]): string {
  const words = unreadWords(
    lines.map(({ phone }) => phone),
    (text) => mobilesIn(text).length < 2,
  );
  return words && `연락처 ${words}에서는 첫 번호만 넣어요`;
}

/** Whoever comes with an account that nobody here has may be a namesake, or the same person: only people can tell. */
function entersTwice(lines: readonly Cells[]): string {
  const accounts = new Set(["", ...DB.influencers.map(({ instagram }) => accountKey(instagram))]);
  const names = new Set(DB.influencers.map(nameOf));
  const words = unreadWords(
    lines.flatMap(({ name, instagram }) => (accounts.has(accountKey(instagram)) ? [] : name)),
    (name) => !names.has(nameOf({ name })),
  );
  return words && `이름 ${조사(words, "는")} 이미 있지만 계정이 달라 새로 만들어요`;
}

/** Says what a line about somebody already here will not change, for whoever may not see it. */
function keptBack(lines: readonly Cells[]): string {
  if (isPM()) return "";
  const present = new Set(DB.influencers.flatMap((one) => [keyOf(one), nameOf(one)]));
  const tries = lines.some(
    (line) => PM_ALONE.some((field) => line[field]?.trim()) && present.has(keyOf(line)),
  );
  return tries ? "이미 있는 사람의 단가 · 연락처 · 주소 · 진행 · 비고는 PM만 고칠 수 있어 그대로 둬요" : "";
}

/** Lists of influencers as other companies write them. What the registry itself decides is not read. */
export const peopleImport: ImportSpec<"influencers"> = {
  key: "influencers",
  n: "인플루언서",
  sheet: "influencers",
  keyLabel: "인스타 계정(없으면 이름)",
  required: ["name"],
  bulkOwner: "manager",
  fields: {
    name: ["이름", "인플루언서", "성함"],
    instagram: ACCOUNT_COLUMN,
    followers: ["팔로워", "팔로워수"],
    price: ["단가", "금액", "가격", "출연료"],
    manager: ["담당자", "담당", "매니저"],
    progress: ["진행", "진행상태", "상태"],
    gender: ["성별"],
    phone: ["연락처", "전화", "전화번호", "휴대폰", "핸드폰", "폰", "휴대폰 번호"],
    address: ["주소", "배송지", "주소지"],
    note: ["비고", "메모", "노트"],
  },
  shows: {
    price: ({ price }) => feeIn(price),
    manager: ({ manager }) => stName(manager),
    phone: ({ phone }) => fmtPhone(phone),
  },
  keyOf,
  nameOf,
  warn: (lines) =>
    dotted(
      entersTwice(lines),
      unknownProgress(lines),
      unknownPrices(lines),
      unreadPhones(
        lines.map(({ phone }) => phone),
        (text) => !!numberIn(text),
      ),
      numbersLeft(lines),
      unknownNames(
        "담당자",
        lines.map(({ manager }) => manager),
        DB.staff.map(({ name }) => name),
      ),
      keptBack(lines),
    ),
  news: (changed) =>
    movedNews(changed.flatMap(([before, after]) => (before.address === after.address ? [] : after.id))),
  apply(person, cells) {
    const { name, followers, gender, instagram, price, note, address, phone, progress } = cells;
    putIf(person, "name", name);
    putIf(person, "followers", followers);
    putIf(person, "gender", gender);
    // "비공개" takes nobody's account away.
    if (instagram?.trim() && (accountKey(instagram) || !person.instagram))
      person.instagram = instagram.trim();
    person.manager = managerIn(cells, person.manager) || person.manager;
    // The server refuses the whole line from somebody who may not see these.
    if (!feeKnown(person)) return;
    if (isPrice(price ?? "") && feeIn(price) !== feeIn(person.price)) putIf(person, "price", price);
    putIf(person, "address", address);
    if (note?.trim()) person.note = note;
    person.phone = numberIn(phone) || person.phone;
    person.progress = infProgressOf(progress) ?? person.progress;
  },
  make(cells) {
    const {
      name,
      followers = "",
      gender,
      instagram = "",
      price = "",
      note,
      address,
      phone,
      progress,
    } = cells;
    return newInfluencer({
      ...{ name, followers, gender, address, note },
      instagram: instagram.trim(),
      // A fee that cannot be read was agreed all the same: the usual one in its place would look right.
      price: isPrice(price) ? price.trim() || String(infBaseRate(followers) ?? "") : "",
      manager: managerIn(cells),
      phone: numberIn(phone),
      progress: infProgressOf(progress) ?? "미컨택",
    });
  },
};

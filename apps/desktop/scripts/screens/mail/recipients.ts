import { newId } from "../../../../../contracts/ids";
import { MAIL_ADDRESS_RE } from "../../../../../contracts/mail-policy";
import { addressesIn, besideAddresses } from "../../base/addresses";
import { dotted, firstOf, 조사 } from "../../base/korean";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { type DirectEntry, mailTab } from "../../domain/sending/mail-tabs";
import { addressOwners } from "../../domain/sending/owners";
import { plain, type Recipient } from "../../domain/sending/recipients";
import { toast } from "../../ui/layers/toast";
import { syncRecommendedDraft } from "./recommended";

/** The server refuses a whole list for a single address that is none. */
export const canGetMail = ({ email }: Recipient): boolean => MAIL_ADDRESS_RE.test(email.trim());

/** "루안 외 2곳". */
export const inBrief = (people: readonly Recipient[], most = 1): string =>
  firstOf(
    people.map(({ brand }) => brand),
    "곳",
    most,
  );

/** Where nobody can get mail: who that is, and where the address stands. */
export const askForAddress = (people: readonly Recipient[]): void =>
  toast(`${inBrief(people)} 이메일을 확인해 주세요 — 광고주 카드 · 정보 수정`);

/** What of a typed list is no address yet. Beside addresses, words are the names that they go with. */
export function unreadIn(text: string): string[] {
  const pieces = besideAddresses(text)
    .split(/[\s,;]+/)
    .filter(Boolean);
  // "@bluefern" is an account, from another column of the table.
  return addressesIn(text).length ? pieces.filter((piece) => piece.indexOf("@") > 0) : pieces;
}

/**
 * Takes addresses in. Gives how many were new, and what to tell where the text has changed with them. One that an
 * advertiser has becomes that advertiser, so that the log finds its way.
 */
function take(addresses: readonly { email: string; label?: string }[]): { added: number; letter: string } {
  const { brandAt } = addressOwners();
  const to = new Set(S.mailTo);
  const direct = new Map((S.mailDirect ?? []).map((entry) => [plain(entry.email), entry]));
  let added = 0;
  const ids = addresses.map(({ email, label }) => {
    const brand = brandAt(email);
    if (brand) {
      if (!to.has(brand.id)) added++;
      to.add(brand.id);
      return brand.id;
    }
    const known = direct.get(email);
    if (known) return known.id;
    const entry: DirectEntry = { id: `direct_${newId()}`, email, label: label || email };
    direct.set(email, entry);
    added++;
    return entry.id;
  });
  S.mailDirect = [...direct.values()];
  // A conversation is with one alone: the one written last.
  if (mailTab() === "bulk") S.mailTo = [...to];
  else if (ids.length) S.mailTo = ids.slice(-1);
  const letter = syncRecommendedDraft();
  render();
  return { added, letter };
}

const leftOut = (text: string): string => {
  const { length } = unreadIn(text);
  return length ? `형식이 맞지 않는 주소 ${length}개 제외` : "";
};

/** Adds every address of a text that somebody has typed. */
export function addDirectRecipients(text: string): void {
  if (!text.trim()) return;
  const { added, letter } = take(addressesIn(text));
  const bad = leftOut(text);
  toast(dotted(bad ? `${added}개 추가` : `${added}개 이메일을 추가했어요`, bad, letter));
}

/** Adds a pasted list. False when no address is in it. */
export function addPasted(text: string): boolean {
  const found = addressesIn(text);
  if (!found.length) return false;
  const { added, letter } = take(found);
  const known = found.length - added;
  const done = known ? `${added}곳 담음 · 이미 있던 ${known}곳 제외` : `${added}곳을 명단에 담았어요`;
  toast(dotted(done, leftOut(text), letter));
  return true;
}

export function addCrmRecipient(id: string): void {
  const brand = find("crm", id);
  if (!brand) return;
  S.mailTo = [...new Set([...(S.mailTo ?? []), id])];
  S.mailDirect = (S.mailDirect ?? []).filter(({ email }) => plain(email) !== plain(brand.email));
  const letter = syncRecommendedDraft();
  render();
  toast(dotted(`${조사(brand.brand, "을")} 받는 곳에 추가했어요`, letter));
}

export function removeRecipient(id: string): void {
  S.mailTo = S.mailTo?.filter((one) => one !== id);
  S.mailDirect = S.mailDirect?.filter((entry) => entry.id !== id);
  const letter = syncRecommendedDraft();
  render();
  if (letter) toast(letter);
}

export function clearRecipients(): void {
  S.mailTo = [];
  S.mailDirect = [];
  const letter = syncRecommendedDraft();
  render();
  toast(dotted("선택을 모두 해제했어요", letter));
}

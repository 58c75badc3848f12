import { newId } from "../../../../../contracts/ids";
import { MAIL_ADDRESS_RE } from "../../../../../contracts/mail-policy";
import { dotted } from "../../base/korean";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { type DirectEntry, mailTab } from "../../domain/sending/mail-tabs";
import type { Recipient } from "../../domain/sending/recipients";
import { toast } from "../../ui/layers/toast";
import { brandsByAddress } from "./conversations";
import { syncRecommendedDraft } from "./recommended";

const IN_LINE = /[^\s@,;"'<>]+@[^\s@,;"'<>]+\.[^\s@,;"'<>]+/;
const LABEL_MAX = 60;

export const isAddress = (text: string): boolean => MAIL_ADDRESS_RE.test(text);

/** The server refuses a whole list for a single address that is none. */
export const canGetMail = ({ email }: Recipient): boolean => isAddress(email.trim());

/** "루안 외 2곳". */
export const inBrief = ([first, ...more]: readonly Recipient[]): string =>
  `${first?.brand ?? ""}${more.length ? ` 외 ${more.length}곳` : ""}`;

/** Where nobody can get mail: who that is, and where the address stands. */
export const askForAddress = (people: readonly Recipient[]): void =>
  toast(`${inBrief(people)} 이메일을 확인해 주세요 — 광고주 카드 · 정보 수정`);

/** What is typed as a list: addresses and words between blanks, commas and semicolons. */
export const piecesOf = (text: string): string[] =>
  text
    .split(/[\s,;]+/)
    .map((piece) => piece.toLowerCase())
    .filter(Boolean);

/** The addresses of a list as it is copied from a table or a memo, each once, with what stood beside it. */
export function addressesIn(text: string): { email: string; label: string }[] {
  const found = new Map<string, string>();
  for (const line of text.split(/\r?\n|\r/)) {
    const address = IN_LINE.exec(line)?.[0];
    const email = address?.toLowerCase();
    if (!address || !email || found.has(email)) continue;
    const rest = line.replace(address, "").replace(/[<>,;"'\s]+/g, " ");
    found.set(email, rest.trim().slice(0, LABEL_MAX));
  }
  return [...found].map(([email, label]) => ({ email, label }));
}

/**
 * Takes addresses in. Gives how many were new, and what to tell where the text has changed with them. One that an
 * advertiser has becomes that advertiser, so that the log finds its way.
 */
function take(addresses: readonly { email: string; label?: string }[]): { added: number; letter: string } {
  const brands = brandsByAddress();
  const to = new Set(S.mailTo);
  const direct = new Map((S.mailDirect ?? []).map((entry) => [entry.email.toLowerCase(), entry]));
  let added = 0;
  const ids = addresses.map(({ email, label }) => {
    const brand = brands.get(email);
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

/** Adds every address of a text that somebody has typed. */
export function addDirectRecipients(text: string): void {
  const pieces = piecesOf(text);
  if (!pieces.length) return;
  const good = pieces.filter(isAddress);
  const { added, letter } = take(good.map((email) => ({ email })));
  const bad = pieces.length - good.length;
  const done = bad
    ? `${added}개 추가 · 형식이 맞지 않는 주소 ${bad}개 제외`
    : `${added}개 이메일을 추가했어요`;
  toast(dotted(done, letter));
}

/** Adds a pasted list. False when no address is in it. */
export function addPasted(text: string): boolean {
  const found = addressesIn(text);
  if (!found.length) return false;
  const { added, letter } = take(found);
  const known = found.length - added;
  const done = known ? `${added}곳 담음 · 이미 있던 ${known}곳 제외` : `${added}곳을 명단에 담았어요`;
  toast(dotted(done, letter));
  return true;
}

export function addCrmRecipient(id: string): void {
  const brand = find("crm", id);
  if (!brand) return;
  S.mailTo = [...new Set([...(S.mailTo ?? []), id])];
  S.mailDirect = (S.mailDirect ?? []).filter(
    ({ email }) => email.toLowerCase() !== brand.email.trim().toLowerCase(),
  );
  const letter = syncRecommendedDraft();
  render();
  toast(dotted(`${brand.brand}을 받는 곳에 추가했어요`, letter));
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

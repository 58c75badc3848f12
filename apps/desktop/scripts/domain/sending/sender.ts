import type { Staff } from "../../../../../contracts";
import { find, S } from "../../core/store";
import { BRAND } from "../company";
// Declares whom the mail being written is copied to.
import "./draft";

const copied = (ids: readonly string[] | undefined): Staff[] =>
  [...new Set(ids)].flatMap((id) => find("staff", id) ?? []);

/** Where a colleague gets their copies; empty without any address. */
export const copyAddress = ({ workEmail, googleEmail }: Staff): string => workEmail || googleEmail || "";

/** Who gets a copy: the company's archive, then the colleagues chosen for the mail to many or for a conversation. */
export function mailCcList(ids = S.mailCcStaff): string {
  const colleagues = copied(ids).map((person) => copyAddress(person).toLowerCase());
  return [...new Set([BRAND.mailCC, ...colleagues])].filter(Boolean).join(",");
}

export const mailCcNames = (ids = S.mailCcStaff): string =>
  copied(ids)
    .map(({ name }) => name)
    .filter(Boolean)
    .join(", ");

/** What stands under the name in the company's signature. Whatever the company has not told is left out. */
export function signatureRows(): [label: string, lines: string[]][] {
  const { ceoMobile, address, homepage, links } = BRAND;
  const rows: [label: string, lines: string[]][] = [
    ["MOBILE", [ceoMobile]],
    ["ADDRESS", [address]],
    ["WEBSITE", [homepage, ...links].filter(Boolean)],
  ];
  return rows.filter(([, [first]]) => !!first);
}

/** The company's official signature, whoever sends the mail. */
export function mailSignature(): string {
  const { ceoName, ceoEnName, companyEn, ceoTitle } = BRAND;
  const rows = signatureRows().map(([label, lines]) => `${label}  ${lines.join("\n")}`);
  const head = [
    [ceoName, ceoEnName].filter(Boolean).join(" "),
    [companyEn, ceoTitle].filter(Boolean).join(" | "),
  ];
  return [...head, ...rows].filter(Boolean).join("\n");
}

import { newBrand } from "../../../domain/brands/brands";
import { BRAND_HEADINGS, factsIn, hasLostPhone } from "../../../domain/brands/columns";
import { crmBrandKey } from "../../../domain/brands/names";
import type { ImportSpec } from "../../../tools/import/spec";
import { unreadPhones } from "../../../tools/import/unread";

/** Advertisers from any table. Stage, grade and amount are judgements of their own and change on the screen alone. */
export const brandImport: ImportSpec<"crm"> = {
  key: "crm",
  n: "광고주 · 고객관리",
  sheet: "crm",
  keyLabel: "브랜드",
  required: ["brand"],
  fields: BRAND_HEADINGS,
  keyOf: ({ brand }) => crmBrandKey(brand),
  warn: (lines) =>
    unreadPhones(
      lines.map(({ phone }) => phone),
      (text) => !hasLostPhone(text),
    ),
  apply(one, { brand: _, ...cells }) {
    Object.assign(one, factsIn(cells));
  },
  make: (cells) => newBrand(factsIn(cells)),
};

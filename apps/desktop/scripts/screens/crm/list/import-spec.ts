import { addressIn } from "../../../base/addresses";
import { fmtPhone } from "../../../base/contact";
import { putIf } from "../../../base/table";
import { newBrand } from "../../../domain/brands/brands";
import { BRAND_COLUMNS } from "../../../domain/brands/lines";
import { crmBrandKey, crmIgNorm, crmSplitBrand } from "../../../domain/brands/names";
import type { ImportSpec } from "../../../tools/import/spec";

/** Advertisers from any table. Stage, grade and amount are judgements of their own and change on the screen alone. */
export const brandImport: ImportSpec<"crm"> = {
  key: "crm",
  n: "광고주 · 고객관리",
  sheet: "crm",
  keyLabel: "브랜드",
  required: ["brand"],
  fields: BRAND_COLUMNS,
  keyOf: ({ brand }) => crmBrandKey(brand),
  apply(one, { contact, email, phone, instagram, memo }) {
    putIf(one, "contact", contact);
    putIf(one, "email", addressIn(email));
    putIf(one, "phone", fmtPhone(phone));
    putIf(one, "memo", memo);
    if (instagram) one.instagram = crmIgNorm(instagram);
  },
  make: ({ brand, contact = "", email = "", phone = "", instagram, memo = "" }) =>
    newBrand({
      brand: crmSplitBrand(brand),
      contact,
      email: addressIn(email),
      phone: fmtPhone(phone),
      instagram: crmIgNorm(instagram),
      memo,
    }),
};

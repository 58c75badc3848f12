// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { DB, S } from "../../../core/store";
import { newBrand } from "../../../domain/brands/brands";
import { startView } from "./view";

test("a company is offered for a contract also where more begin with its name than the list shows", () => {
  const others = Array.from({ length: 45 }, (_, at) =>
    newBrand({ brand: `한강 ${at}호점`, at: "2026-08-06" }),
  );
  DB.crm = [...others, newBrand({ brand: "한강", at: "2020-08-06" })];
  S.ctPickQ = "(주)한강";
  expect(/it-t one">([^<]*)</.exec(startView().text)?.[1]).toBe("한강");
});

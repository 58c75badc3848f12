import type { Measurement } from "../bench";
import { openCompany } from "../example-company";
import { beginDay } from "./weak/line";
import { pressAll } from "./weak/press";
import { fillYear } from "./year/records";

/** A slow laptop on a weak line, in a company with a year's records. */
export async function* measure(): AsyncGenerator<Measurement> {
  let server: Parameters<typeof fillYear>[0] | undefined;
  const company = await openCompany((own) => {
    server = own;
    fillYear(own);
  });
  const texts = () =>
    server?.company.collections
      .of("tasks")
      .living()
      .map(({ record }) => record.text);
  yield* await beginDay(company, (text) => texts()?.includes(text) === true);
  yield* await pressAll(company);
}

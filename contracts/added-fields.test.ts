import { expect, it } from "vitest";
import { addedFieldsOf } from "./added-fields";
import { ENTITIES } from "./registry";

/**
 * What the company's server had when the page first came to it. It refuses a record for one field more, and with that all
 * that is written into it afterwards: so a new field belongs into `added-fields.ts`, and never into this list.
 */
it("names each field that came later", () => {
  const first = ENTITIES.map(({ name, schema }) => {
    const fields = Object.keys(schema.shape).filter((key) => !addedFieldsOf(name).includes(key));
    return `${name}: ${fields.join(" ")}`;
  });
  expect(first).toMatchSnapshot();
});

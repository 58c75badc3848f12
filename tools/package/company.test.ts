import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import { MODELS, withPins } from "../../apps/desktop-shell/assistant/files";
import { missingIn, readCompany } from "./company";

const folder = mkdtempSync(join(tmpdir(), "kvos-company-"));
afterAll(() => rmSync(folder, { recursive: true }));

const read = (entries: object) => {
  const file = join(folder, "company.json");
  writeFileSync(file, JSON.stringify(entries));
  return readCompany(file);
};
const { name } = MODELS.lite;
const sha256 = "0f".repeat(32);

it("fills in one file of the assistant, and names what is still missing", () => {
  const url = "https://files.example/model";
  const before = missingIn(readCompany(undefined));
  const company = read({
    smsUnsubNumber: "0801234567",
    assistantFiles: { [name]: { url, sha256: sha256.toUpperCase() } },
  });
  const { lite, standard } = withPins(MODELS, company.assistantFiles);
  expect(lite).toEqual({ ...MODELS.lite, url, sha256 });
  expect(standard).toEqual(MODELS.standard);
  const settled = before.filter((line) => !missingIn(company).includes(line));
  expect(settled).toEqual([expect.stringContaining("smsUnsubNumber"), expect.stringContaining(name)]);
});

it.each([
  ["smsUnsubNumber", { smsUnsubNumber: "080-123-4567" }],
  ["sha256", { assistantFiles: { [name]: { sha256: "0f" } } }],
  ["sha256", { assistantFiles: { [name]: { url: "https://files.example/model" } } }],
  ["url", { assistantFiles: { [name]: { url: "files.example/model", sha256 } } }],
  ["other.gguf", { assistantFiles: { "other.gguf": { sha256 } } }],
  ["apiUrl", { apiUrl: "http://api.example" }],
])("refuses a wrong %s by its name: %j", (entry, entries) => {
  expect(() => read(entries)).toThrow(entry);
});

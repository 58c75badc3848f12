import { expect, test } from "vitest";
import { COMPANY_API } from "../../../contracts/settings";
import { resolveBackendConfig } from "./config";

const resolve = (config?: unknown, tenant?: string) =>
  resolveBackendConfig({ KVOS_BACKEND_CONFIG: config, KVOS_TENANT: tenant });

test("an installation without settings talks to the company's own server", () => {
  const { tenant, api } = resolve();
  expect({ tenant, ...api }).toMatchObject({
    tenant: "kovarin",
    workspace: "kovarin",
    baseUrl: COMPANY_API,
    requestTimeoutMs: 15_000,
  });
  expect(resolve({ api: { workspace: "other" } }).api).toMatchObject({
    workspace: "other",
    baseUrl: COMPANY_API,
  });
  expect(resolve({}, " Branch-2 ")).toMatchObject({ tenant: "branch-2", api: { workspace: "branch-2" } });
});

test.each([
  [500, 1_000],
  [500_000, 120_000],
  ["abc", 15_000],
  [0, 15_000],
  [-5, 1_000],
])("a time limit of %s becomes %i", (requestTimeoutMs, held) => {
  expect(resolve({ api: { requestTimeoutMs } }).api.requestTimeoutMs).toBe(held);
});

test.each([
  ["https://api.example.com//", "https://api.example.com"],
  ["http://localhost:8787/", "http://localhost:8787"],
  ["http://api.example.com", "HTTPS여야 합니다"],
  ["https://api.example.com/?key=1", "query, fragment를 넣을 수 없습니다"],
  ["https://me:secret@api.example.com", "계정 정보"],
  ["api.example.com", "올바른 URL이 아닙니다"],
])("the server address %s gives %s", (baseUrl, outcome) => {
  const address = () => resolve({ api: { baseUrl } }).api.baseUrl;
  if (outcome.startsWith("http")) expect(address()).toBe(outcome);
  else expect(address).toThrow(outcome);
});

test("no other provider and no odd workspace is taken", () => {
  expect(resolve({ dataProvider: " API " }).dataProvider).toBe("api");
  expect(() => resolve({ dataProvider: "elsewhere" })).toThrow("지원하지 않는 dataProvider: elsewhere");
  for (const tenant of ["a", "_a", "a/b"])
    expect(() => resolve({ tenant })).toThrow(`유효하지 않은 tenant id: ${tenant}`);
});

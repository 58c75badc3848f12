/*
 * Tests the assistant's memory for one tenant: what it puts before a question, what it writes to
 * its JSON file and which signed rules it accepts. The language model is replaced by a runner that
 * answers at once or by one that never does. Several tests build a second runtime on the same
 * folder, which proves that something was really stored and not just held in memory. Signatures
 * come from a key pair made for this run.
 */
import { createHash, generateKeyPairSync, sign } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PyxiGenome } from "../../../contracts/bridge";
import type { Message, ModelRunner } from "./model-runner";
import { canonicalGenome } from "./rules";
import { PyxiTenantRuntime, type TenantOptions } from "./tenant";

let storageDir: string;
let asked: readonly Message[];
const keys = generateKeyPairSync("ed25519");
/**
 * Base64 of the DER form without PEM lines, because verifyMotherGenome puts those around the key
 * itself.
 */
const rulesKey = keys.publicKey.export({ type: "spki", format: "der" }).toString("base64");

beforeEach(() => {
  storageDir = mkdtempSync(join(tmpdir(), "kvos-tenant-"));
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(storageDir, { recursive: true });
});

const answering: ModelRunner = {
  health: () => Promise.reject(new Error("")),
  async chat({ messages }) {
    asked = messages;
    return " 네 ";
  },
};
/**
 * Its chat never settles, so that only a cancellation or the time limit can end the request.
 */
const silent: ModelRunner = { ...answering, chat: () => new Promise(() => {}) };
const tenant = (options: Partial<TenantOptions> = {}) =>
  new PyxiTenantRuntime({ storageDir, runner: answering, rulesKey, ...options });
const stored = () => JSON.parse(readFileSync(join(storageDir, "tenant-intelligence.json"), "utf8"));

/**
 * Signs whatever it is given, even texts that the rules forbid, so that a refusal can be traced to
 * the content and not to a bad signature. The id is 64 hex digits long, as the check demands.
 */
function signed(revision: number, text: string): PyxiGenome {
  const gene = { kind: "rule", scope: "writing", text, confidence: 0.9, uses: 4, acceptedAt: "" };
  const bundle = { ok: true, changed: true, revision, issuedAt: "2026-03-02" };
  const genes = [{ id: "a".repeat(64), ...gene }];
  const canonical = canonicalGenome({ ...bundle, genes });
  const digest = createHash("sha256").update(canonical).digest("hex");
  // The algorithm is null because Ed25519 does its own hashing. The signature covers the canonical
  // text, not the digest.
  const signature = sign(null, Buffer.from(canonical), keys.privateKey).toString("base64");
  return { ...bundle, genes, digest, signature };
}

it("puts its rules before the question, and remembers only what kind of question it was", async () => {
  const first = tenant();
  // The odd syllables occur nowhere else, so finding them in the stored file would prove that a
  // question was kept.
  await first.ask({ text: "캡션 뷁뷁", system: "규칙", context: "자료" });
  expect(asked.map(({ role, content }) => `${role}: ${content.split("\n")[0]}`)).toEqual([
    "system: 규칙",
    "system: [테넌트 경계]",
    "system: [현재 요청용 회사 데이터]",
    "user: 캡션 뷁뷁",
  ]);
  expect(asked[1]?.content.split("\n")).toHaveLength(3);
  expect(await first.ask({ text: " 캡션 " })).toMatchObject({ ok: true, text: "네" });

  const next = tenant();
  next.rememberPattern({ text: "캡션은  두 줄로 쓴다", confidence: 0.8, shareWithMother: true });
  // Differs from the first only by a space, so it counts as a second use of the same rule: uses
  // becomes 2, while the confidence of 0.8 and the consent to share stay as they were.
  next.rememberPattern({ text: "캡션은 두 줄로 쓴다" });
  expect(next.rememberPattern({ text: "010-1234-5678 로 연락" })).toMatchObject({ ok: false });
  // Without a system text the tenant's own message moves to the front, hence asked[0] below.
  await next.ask({ text: "안녕" });
  expect(asked[0]?.content).toContain(
    "[로컬 적응 패턴]\n- writing 유형을 자주 사용함(2회): 그 유형은 짧고 실행 가능한 답을 우선\n- 캡션은 두 줄로 쓴다",
  );
  expect(stored()).toMatchObject({
    tenant: "kovarin",
    usage: { writing: { uses: 2 }, general: { uses: 1 } },
  });
  expect(JSON.stringify(stored())).not.toContain("뷁");
  expect(next.buildUpstreamBundle()).toMatchObject({
    patterns: [{ kind: "pattern", scope: "general", text: "캡션은 두 줄로 쓴다", confidence: 0.8, uses: 2 }],
    usage: { writing: { uses: 2, success: 2, failure: 0 } },
  });
});

it("refuses what is empty, too long or one too many, and counts none of it", async () => {
  const one = tenant({ runner: silent });
  await expect(one.ask({ text: " \n" })).rejects.toThrow("질문이 비어 있습니다.");
  await expect(one.ask({ text: "가".repeat(8001) })).rejects.toThrow("질문이 너무 깁니다.");
  // The expectations are attached at once, before cancel rejects the requests, since a rejection
  // nobody listens to would fail the run. 8000 characters are just allowed, and two requests fill
  // the room.
  const running = [one.ask({ text: "가".repeat(8000) }), one.ask({ text: "둘" })].map((ask) =>
    expect(ask).rejects.toThrow("요청이 취소되었습니다."),
  );
  await expect(one.ask({ text: "셋" })).rejects.toThrow("픽셈이 다른 요청을 처리하고 있습니다.");
  // Usage is written down when a request ends, so the two still running do not show yet.
  expect(one.growthStatus().usageTypes).toBe(0);
  expect(one.cancel()).toEqual({ ok: true, cancelled: 2 });
  await Promise.all(running);
  // Two, not five: the empty, the overlong and the third request were turned away before they
  // could count.
  expect(stored().usage.general).toMatchObject({ uses: 2, failure: 2 });
});

it("waits two minutes for an answer", async () => {
  vi.useFakeTimers();
  // Attached before the clock moves, so that the rejection finds a handler. The clock is false,
  // which is why the latency comes out at exactly 120000.
  const late = expect(tenant({ runner: silent }).ask({ text: "?" })).rejects.toThrow(
    "응답 시간이 초과되었습니다.",
  );
  await vi.advanceTimersByTimeAsync(120_000);
  await late;
  expect(stored().usage.general).toMatchObject({ failure: 1, avgLatencyMs: 120_000 });
});

it("answers although nothing can be written", async () => {
  const complain = vi.spyOn(console, "warn").mockImplementation(() => {});
  // A plain file where the folder should be makes each write fail, even for a user who may write
  // anywhere.
  const file = join(storageDir, "in the way");
  writeFileSync(file, "");
  expect(await tenant({ storageDir: file }).ask({ text: "?" })).toMatchObject({ text: "네" });
  expect(complain).toHaveBeenCalledOnce();
  complain.mockRestore();
});

it("begins anew where another company's memory or a torn one lies", async () => {
  // The first text is valid but belongs to another tenant, the second breaks off in the middle.
  // Both must lead to an empty memory, not to an exception.
  for (const text of ['{"tenant":"other","usage":{"task":{"uses":9}}}', '{"tenant":"kov']) {
    writeFileSync(join(storageDir, "tenant-intelligence.json"), text);
    expect(tenant().growthStatus()).toMatchObject({ usageTypes: 0, rawConversationStored: false });
  }
  expect(await tenant().health()).toMatchObject({ ready: false, error: "로컬 모델을 찾지 못했습니다." });
});

it("keeps within its room by forgetting the rules least used", () => {
  // The rule given twice has two uses and the others one each, so it has to outlast them when room
  // runs out.
  const small = tenant({ maxStoreBytes: 1500 });
  for (const text of [
    "자주 쓰는 규칙 하나",
    "자주 쓰는 규칙 하나",
    "드물게 쓰는 규칙",
    "드물게 쓰는 다른 규칙",
    "또 다른 드문 규칙",
  ])
    small.rememberPattern({ text });
  expect(small.growthStatus().storageBytes).toBeLessThan(1600);
  expect(stored().localPatterns[0]).toMatchObject({ text: "자주 쓰는 규칙 하나", uses: 2 });
});

it("takes newer rules that are signed, and no others", async () => {
  const one = tenant();
  expect(one.applyMotherGenome(signed(3, "캡션은 두 줄로 쓴다"))).toEqual({
    ok: true,
    changed: true,
    revision: 3,
    genes: 1,
  });
  // Each bundle is sound up to the check it is meant for. Revision 4 gets past the version check,
  // exchanged genes no longer fit the digest, and a signature made for revision 5 covers another
  // text. The 401 nulls are refused for their number before any of them is looked at.
  const refusals: [PyxiGenome, string][] = [
    [signed(3, "캡션은 세 줄로 쓴다"), "이전 또는 같은 게놈 버전은 적용하지 않습니다."],
    [signed(4, "비밀번호는 메모에 적는다"), "검증되지 않은 유전자 포함"],
    [
      { ...signed(4, "캡션은 세 줄로 쓴다"), genes: signed(4, "캡션은 네 줄로 쓴다").genes },
      "게놈 digest 불일치",
    ],
    [
      { ...signed(4, "캡션은 세 줄로 쓴다"), signature: signed(5, "캡션은 세 줄로 쓴다").signature },
      "게놈 서명 불일치",
    ],
    [{ ...signed(4, ""), genes: Array(401).fill(null) }, "게놈 크기 초과"],
  ];
  for (const [bundle, error] of refusals) expect(one.applyMotherGenome(bundle)).toEqual({ ok: false, error });
  expect(tenant({ rulesKey: "" }).applyMotherGenome(signed(4, "캡션은 세 줄로 쓴다"))).toEqual({
    ok: false,
    error: "게놈 서명 확인 실패",
  });
  // With changed false there is nothing to apply: the stored revision 3 stays and no error is
  // reported.
  expect(one.applyMotherGenome({ ...signed(4, ""), changed: false })).toMatchObject({
    changed: false,
    revision: 3,
  });

  // A new runtime reads the rules from disk, which shows that the refused bundles have left the
  // accepted one untouched.
  await tenant().ask({ text: "안녕" });
  expect(asked[0]?.content).toMatch(/\n- \[마더 검증\] 캡션은 두 줄로 쓴다$/);
});

import { createHash, createPublicKey, verify } from "node:crypto";
import type { PyxiGenome } from "../../../contracts/bridge";
import { RULES_KEY } from "./files";

/** Rules that the assistant works by. None may say anything about a person, a client or a day. */
export const GENE_KINDS: readonly string[] = ["rule", "lesson", "pattern", "recipe", "guard"];
export const SCOPES: readonly string[] = [
  "general",
  "task",
  "project",
  "crm",
  "writing",
  "selection",
  "planning",
];

export type Gene = PyxiGenome["genes"][number];

const MOST_GENES = 400;

const TELLING: readonly RegExp[] = [
  /[\w.+-]+@[\w-]+\.[\w.-]+/,
  /https?:\/\//i,
  /password|비밀번호|token|secret|api[_ -]?key|bearer\s/i,
  // A national ID number, a business registration number, a mobile number.
  /\b\d{6}-?\d{7}\b/,
  /\b\d{3}-?\d{2}-?\d{5}\b/,
  /\b01[016789]-?\d{3,4}-?\d{4}\b/,
  // A date, an amount, a staff number.
  /\d{4}[-./년]\s*\d{1,2}/,
  /\d{1,3}(?:,\d{3})+/,
  /사(?:번|원번호)\s*[:#-]?\s*\d/,
];

/** Whether a text is a rule for everybody, with nothing personal, secret or specific in it. */
export function isGeneralizedPattern(text: unknown): boolean {
  const rule = String(text ?? "").trim();
  return rule.length >= 8 && rule.length <= 180 && !TELLING.some((sign) => sign.test(rule));
}

export const numberOf = (value: unknown): number => {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
};
const textOf = (value: unknown): string => String(value ?? "");

const genesOf = (bundle: Partial<PyxiGenome>): Partial<Gene>[] =>
  Array.isArray(bundle.genes) ? bundle.genes : [];

export const plainGene = (gene: Partial<Gene>): Gene => ({
  id: textOf(gene.id),
  kind: textOf(gene.kind),
  scope: textOf(gene.scope),
  text: textOf(gene.text),
  confidence: numberOf(gene.confidence),
  uses: numberOf(gene.uses),
  acceptedAt: textOf(gene.acceptedAt),
});

/** The exact text that digest and signature of a bundle cover. The order of its members is part of it. */
export function canonicalGenome(bundle: Partial<PyxiGenome>): string {
  const genes = genesOf(bundle)
    .map(plainGene)
    .sort((a, b) => (a.id < b.id ? -1 : a.id > b.id ? 1 : 0));
  return JSON.stringify({
    version: 1,
    revision: numberOf(bundle.revision),
    issuedAt: textOf(bundle.issuedAt),
    genes,
  });
}

const isSound = (gene: Partial<Gene> | null): boolean =>
  /^[0-9a-f]{64}$/.test(textOf(gene?.id)) &&
  GENE_KINDS.includes(textOf(gene?.kind)) &&
  SCOPES.includes(textOf(gene?.scope)) &&
  isGeneralizedPattern(gene?.text);

type Verified = { ok: true; canonical: string; digest: string } | { ok: false; error: string };

const refused = (error: string): Verified => ({ ok: false, error });

export function verifyMotherGenome(
  bundle: Partial<PyxiGenome> | null | undefined,
  publicKey = RULES_KEY,
): Verified {
  if (bundle?.changed !== true || !Number.isInteger(Number(bundle.revision)))
    return refused("게놈 형식 오류");
  const genes = genesOf(bundle);
  if (genes.length > MOST_GENES) return refused("게놈 크기 초과");
  if (!genes.every(isSound)) return refused("검증되지 않은 유전자 포함");
  const canonical = canonicalGenome(bundle);
  const digest = createHash("sha256").update(canonical).digest("hex");
  if (digest !== textOf(bundle.digest)) return refused("게놈 digest 불일치");
  try {
    const key = createPublicKey(`-----BEGIN PUBLIC KEY-----\n${publicKey}\n-----END PUBLIC KEY-----\n`);
    if (key.asymmetricKeyType !== "ed25519") return refused("게놈 서명 확인 실패");
    const signature = Buffer.from(textOf(bundle.signature), "base64");
    return verify(null, Buffer.from(canonical), key, signature)
      ? { ok: true, canonical, digest }
      : refused("게놈 서명 불일치");
  } catch {
    return refused("게놈 서명 확인 실패");
  }
}

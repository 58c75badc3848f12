import { server } from "../core/server";

interface AiOptions {
  system?: string;
  /** These two reach the server alone: the local assistant has one model. */
  model?: string;
  max_tokens?: number;
}

/** What the bridge answers may be cut short by a runner that died, whatever its type promises. */
type Loose = { ok?: boolean; text?: string; error?: string } | null | undefined;

async function askLocal(
  assistant: NonNullable<typeof globalThis.kvosPyxi>,
  prompt: string,
  system: string,
): Promise<string> {
  const health = await assistant.health();
  if (!health?.ready && health?.setupRequired && assistant.prepare) {
    const prepared: Loose = await assistant.prepare();
    if (!prepared?.ok) throw new Error(prepared?.error || "픽셈 준비에 실패했어요.");
  }
  const reply: Loose = await assistant.ask(prompt, "", system);
  const text = reply?.ok ? reply.text?.trim() : "";
  if (!text) throw new Error(reply?.error || "픽셈 응답이 비어 있어요.");
  return text;
}

/**
 * One completion of a language model: of the assistant on this computer, or of the server where there is none.
 * Fails with a message for people.
 */
export async function askAI(prompt: string, { system, model, max_tokens }: AiOptions = {}): Promise<string> {
  const { kvosPyxi } = globalThis;
  if (kvosPyxi?.ask) return askLocal(kvosPyxi, prompt, system ?? "");
  const { client } = server;
  if (!client?.callAI) throw new Error("픽셈 테넌트를 사용할 수 없는 환경이에요.");
  const reply = await client.callAI({ prompt, system, model, max_tokens });
  const text = reply?.text?.trim();
  if (!text) throw new Error("AI 응답이 비어 있어요.");
  return text;
}

/** The object or list at the end of a reply, in a code fence or behind a sentence. Fails when there is none. */
export function aiJSON(reply: string): unknown {
  const text = reply.replace(/```(?:json)?/g, "").trim();
  return JSON.parse(text.slice(Math.max(0, text.search(/[{[]/))));
}

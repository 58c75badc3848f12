import type { PyxiHealth } from "../../../../../contracts/bridge";

/** What a browser without the desktop window asks: a program that developers start on their own computer. */
const DEV_BRIDGE = "http://127.0.0.1:4175/api/pyxi";
export const DEV_COMMAND = "pyxi-bridge";

const HEALTH_MS = 2500;
const CHAT_MS = 120_000;

export interface Question {
  text: string;
  system?: string;
  context?: string;
}

interface Answer {
  ok: boolean;
  text?: string;
  error?: string;
}

export const inShell = (): boolean => !!globalThis.kvosPyxi;

export async function tenantHealth(): Promise<PyxiHealth> {
  const { kvosPyxi } = globalThis;
  if (kvosPyxi) return kvosPyxi.health();
  const response = await fetch(`${DEV_BRIDGE}/health`, { signal: AbortSignal.timeout(HEALTH_MS) });
  return response.json();
}

async function chat({ text, system = "", context = "" }: Question): Promise<Answer> {
  const { kvosPyxi } = globalThis;
  if (kvosPyxi) return kvosPyxi.ask(text, context, system);
  const response = await fetch(`${DEV_BRIDGE}/chat`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ text, system, context }),
    signal: AbortSignal.timeout(CHAT_MS),
  });
  return response.json();
}

/** The answer's text, possibly empty. */
export async function tenantChat(question: Question): Promise<string> {
  const answer = await chat(question);
  if (!answer?.ok) throw new Error(answer?.error || "응답 실패");
  return answer.text ?? "";
}

/*
 * Talks to a model server over HTTP and presents it as a ModelRunner. ownServer settles the
 * address, model and fetch once, and both health and chat use that same place.
 */
import { localFetch } from "../local-fetch";
import type { Chat, ModelRunner } from "./model-runner";

/** A model server that the person runs already, apart from the application. */
export const OWN_SERVER = "http://127.0.0.1:11434";
/**
 * An empty variable counts as unset here, which ?? would not do.
 */
export const OWN_MODEL = process.env.PYXI_MODEL || "qwen2.5:7b";

interface Place {
  fetch: typeof fetch;
  address: string;
  model: string;
}

/** Fails when the server does not answer. */
export async function hasModel({ fetch, address, model }: Place, patience: number): Promise<boolean> {
  const response = await fetch(`${address}/api/tags`, { signal: AbortSignal.timeout(patience) });
  if (!response.ok) throw new Error(`로컬 모델 상태 ${response.status}`);
  const { models } = (await response.json()) as { models?: { name?: string }[] };
  // A name without a tag matches every tag of it: "qwen2.5" finds "qwen2.5:7b", but "qwen2.5:7b"
  // does not find "qwen2.5:14b".
  return (models ?? []).some(({ name }) => name === model || name?.startsWith(`${model}:`));
}

export async function askOwnServer(
  { fetch, address, model }: Place,
  { messages, temperature = 0.4, numCtx = 8192, signal }: Chat,
): Promise<string> {
  // With stream off the answer comes as a single JSON object, so it can be parsed in one go; a
  // reply without content becomes an empty string.
  const response = await fetch(`${address}/api/chat`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({
      model,
      messages,
      stream: false,
      keep_alive: "30m",
      options: { temperature, num_ctx: numCtx },
    }),
    signal,
  });
  if (!response.ok) throw new Error(`로컬 모델 응답 오류(${response.status})`);
  const { message } = (await response.json()) as { message?: { content?: string } };
  return message?.content?.trim() ?? "";
}

/** For a shell that brings no runner of its own. */
export function ownServer(given: Partial<Place> = {}): ModelRunner {
  const address = process.env.PYXI_OLLAMA_URL || OWN_SERVER;
  // What the caller gives is spread last and so wins over the environment and the defaults.
  const place: Place = { fetch: localFetch, address, model: OWN_MODEL, ...given };
  const { model } = place;
  return {
    async health() {
      // A missing model is reported as not ready, but a server that stays silent for 2.2 seconds
      // makes health itself reject.
      const ready = await hasModel(place, 2200);
      return { ready, model, error: ready ? null : `${model} 모델이 아직 준비되지 않았습니다.` };
    },
    chat: (chat) => askOwnServer(place, chat),
  };
}

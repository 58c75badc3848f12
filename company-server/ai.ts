import { z } from "zod";
import { FILES_LIMIT, RECORD_LIMIT, readJson } from "./bodies";
import { checked, unavailable } from "./errors";
import { EXAMPLE_CONTRACT } from "./example/assistant";
import type { App } from "./http";

/** A prepared answer, for prompts that hold the given words or for all. */
export interface AiAnswer {
  text: string;
  when?: string;
}

/** What the reader of contracts is asked by: an answer for these words is a whole contract as JSON. */
const CONTRACT_WORDS = "contracts/extract";

const CompleteBody = z.looseObject({ prompt: z.string(), system: z.string().nullish() });
const ExtractBody = z.strictObject({ data: z.base64().min(1), mimeType: z.string() });

/**
 * The assistant has no model here. It gives prepared answers, else what `otherwise` makes of a prompt, and is out of
 * reach without either.
 */
export function aiRoutes(
  workspace: App,
  answers: readonly AiAnswer[],
  otherwise?: (prompt: string) => string,
): void {
  workspace.post("/ai/complete", async (c) => {
    const { prompt, system } = checked(CompleteBody, await readJson(c, RECORD_LIMIT));
    const asked = `${system ?? ""}\n${prompt}`;
    const text = answers.find(({ when }) => !when || asked.includes(when))?.text ?? otherwise?.(prompt);
    if (text === undefined) throw unavailable("AI 키가 등록되어 있지 않습니다.");
    return c.json({ text });
  });

  workspace.post("/contracts/extract", async (c) => {
    checked(ExtractBody, await readJson(c, FILES_LIMIT));
    const prepared = answers.find(({ when }) => when === CONTRACT_WORDS);
    return c.json(prepared ? JSON.parse(prepared.text) : EXAMPLE_CONTRACT);
  });
}

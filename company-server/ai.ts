import { z } from "zod";
import { checked, unavailable } from "./errors";
import { type App, FILES_LIMIT, readJson } from "./http";

/** A prepared answer, for prompts that hold the given words or for all. */
export interface AiAnswer {
  text: string;
  when?: string;
}

const CompleteBody = z.looseObject({ prompt: z.string(), system: z.string().nullish() });
const ExtractBody = z.strictObject({ data: z.base64().min(1), mimeType: z.string() });

/** A contract as the reader would hand it back, the company's own data replaced by holes. */
const CONTRACT = {
  name: "광고 콘텐츠 제작 계약서",
  body: [
    "<h1>광고 콘텐츠 제작 계약서</h1>",
    "<p>{{company}}(이하 “갑”)과 주식회사 코바리(이하 “을”)는 {{product}}의 콘텐츠 제작에 관하여 다음과 같이 계약한다.</p>",
    "<h2>제1조 (계약 금액)</h2><p>계약 금액은 {{amount}}원으로 하며 부가가치세는 별도로 한다.</p>",
    "<h2>제2조 (촬영)</h2><p>촬영일은 {{shootDate}}로 하고, 수정은 {{revisions}}회까지 요청할 수 있다.</p>",
  ].join("\n"),
  found: [
    { was: "주식회사 예시상사", key: "company" },
    { was: "예시 수분크림", key: "product" },
    { was: "5,000,000", key: "amount" },
  ],
};

/** The assistant has no model here: it answers what it was given to answer, and is out of reach otherwise. */
export function aiRoutes(workspace: App, answers: AiAnswer[]): void {
  workspace.post("/ai/complete", async (c) => {
    const body = checked(CompleteBody, await readJson(c));
    const asked = `${body.system ?? ""}\n${body.prompt}`;
    const answer = answers.find(({ when }) => !when || asked.includes(when));
    if (!answer) throw unavailable("AI 키가 등록되어 있지 않습니다.");
    return c.json({ text: answer.text });
  });

  workspace.post("/contracts/extract", async (c) => {
    checked(ExtractBody, await readJson(c, FILES_LIMIT));
    return c.json(CONTRACT);
  });
}

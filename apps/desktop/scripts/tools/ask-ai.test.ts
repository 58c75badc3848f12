import { afterEach, expect, it, vi } from "vitest";
import { server } from "../core/server";
import { aiJSON, askAI } from "./ask-ai";

const callAI = vi.fn(async (_: object) => ({ text: " 답 " }));
function withServer(): void {
  server.client = { connected: true, callAI } as never;
}
function withAssistant(assistant: object): void {
  vi.stubGlobal("kvosPyxi", assistant);
}
const said = (text: string) => ({ ok: true, text });

afterEach(() => {
  vi.unstubAllGlobals();
  server.client = undefined;
  callAI.mockClear();
});

it("asks the assistant on this computer, and the server only where there is none", async () => {
  await expect(askAI("?")).rejects.toThrow("픽셈 테넌트를 사용할 수 없는 환경이에요.");
  withServer();
  expect(await askAI("?", { system: "짧게", model: "small", max_tokens: 9 })).toBe("답");
  expect(callAI).toHaveBeenCalledWith({ prompt: "?", system: "짧게", model: "small", max_tokens: 9 });
  callAI.mockResolvedValueOnce({ text: "  " });
  await expect(askAI("?")).rejects.toThrow("AI 응답이 비어 있어요.");

  callAI.mockClear();
  const ask = vi.fn(async () => said(" 여기서 "));
  withAssistant({ health: async () => ({ ready: true }), ask });
  expect(await askAI("?", { system: "짧게" })).toBe("여기서");
  expect(ask).toHaveBeenCalledWith("?", "", "짧게");
  expect(callAI).not.toHaveBeenCalled();
});

it.each<[{ prepare: unknown; answer?: unknown }, string]>([
  [{ prepare: { ok: false, error: "공간이 모자라요" } }, "공간이 모자라요"],
  [{ prepare: undefined }, "픽셈 준비에 실패했어요."],
  [{ prepare: { ok: true }, answer: said(" ") }, "픽셈 응답이 비어 있어요."],
  [{ prepare: { ok: true }, answer: { ok: false, error: "멈췄어요" } }, "멈췄어요"],
])("passes on what the assistant says when it fails: %o", async ({ prepare, answer }, message) => {
  withServer();
  withAssistant({
    health: async () => ({ ready: false, setupRequired: true }),
    prepare: async () => prepare,
    ask: async () => answer,
  });
  await expect(askAI("?")).rejects.toThrow(message);
  expect(callAI).not.toHaveBeenCalled();
});

it("takes the value out of a reply that ends with it", () => {
  expect(aiJSON('```json\n{"a": [1]}\n```')).toEqual({ a: [1] });
  expect(aiJSON('골랐어요: ["가", {"나": 1}]')).toEqual(["가", { 나: 1 }]);
  expect(() => aiJSON('{"a": 1} 도움이 되었나요?')).toThrow();
  expect(() => aiJSON("없어요")).toThrow();
});

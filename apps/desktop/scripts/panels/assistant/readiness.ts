import type { PyxiRunnerStatus } from "../../../../../contracts/bridge";
import { $, write } from "../../base/dom";
import { toast } from "../../ui/layers/toast";
import { inShell, tenantHealth } from "./connection";
import { PX } from "./state";

const GIB = 2 ** 30;
const GROWING = "KOVARIN 테넌트 · 로컬 성장 중";

const showState = (text: string): void => write($("#px-state"), text);

const setupText = (bytes = 0): string => `첫 실행 준비 · 약 ${(bytes / GIB).toFixed(1)}GB`;

/** Asks whether the assistant can answer. In the desktop window that also starts its model. */
export async function pxCheck(): Promise<boolean> {
  try {
    const health = await tenantHealth();
    const embedded = health.runtime === "embedded-client";
    PX.health = health;
    PX.alive = health.ok === true && health.ready !== false;
    if (PX.alive) showState(embedded ? GROWING : "이 컴퓨터에서 동작 중");
    else showState(embedded ? "로컬 모델 준비 필요" : "두뇌 꺼짐");
  } catch {
    PX.alive = false;
    showState("두뇌 꺼짐");
  }
  return PX.alive;
}

/** Sets the assistant up where that is still to do. Fails when it does not work out. */
export async function pxEnsureReady(): Promise<boolean> {
  if (PX.alive || (await pxCheck())) return true;
  const { kvosPyxi } = globalThis;
  if (!kvosPyxi || !PX.health?.setupRequired) return false;
  showState(setupText(PX.health.downloadBytes));
  const prepared = await kvosPyxi.prepare();
  if (!prepared?.ok) throw new Error(prepared?.error || "픽셈 준비에 실패했어요");
  return pxCheck();
}

let isSetupTold = false;

function follow(status: PyxiRunnerStatus): void {
  const { phase, label, percent = 0, downloadBytes } = status;
  if (phase === "downloading") showState(`${label} 받는 중 · ${percent}%`);
  if (phase === "verifying") showState(`${label} 확인 중`);
  if (phase === "extracting") showState("픽셈 실행기 준비 중");
  if (phase === "ready") showState(GROWING);
  if (phase === "error") showState("픽셈 준비 실패");
  // Whoever asked from another screen sees no status line, and the answer takes its time.
  if (phase === "preparing" && !isSetupTold) {
    isSetupTold = true;
    toast(setupText(downloadBytes));
  }
}

export function followSetup(): void {
  if (inShell()) globalThis.kvosPyxi?.onStatus(follow);
}

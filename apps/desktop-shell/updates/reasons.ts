import { messageOf } from "../errors";
import { UpdateError } from "./update-error";

const REASONS: Record<string, string> = {
  "quit-timeout": "앱이 제때 종료되지 않았어요",
  "boot-timeout": "새 버전이 화면을 못 띄워 되돌렸어요",
  "boot-timeout-stuck": "새 버전이 응답하지 않아 되돌렸어요",
  "stage-copy": "새 버전 복사에 실패했어요",
  "stage-broken": "새 버전이 손상됐어요",
  "move-old": "기존 버전을 옮기지 못했어요",
  "move-new": "새 버전을 넣지 못했어요",
  "sha-mismatch": "내려받은 파일이 손상됐어요",
  "size-mismatch": "내려받기가 중간에 끊겼어요",
  "size-header": "파일 크기가 예상과 달라요",
  oversize: "파일이 너무 커요",
  "disk-userdata": "저장 공간이 부족해요",
  "disk-appvol": "설치 공간이 부족해요",
  timeout: "연결이 느려요",
  "ditto-fail": "압축을 푸는 데 실패했어요",
};

/** Why an update failed, for staff. */
export const swapReason = (code: string): string => REASONS[code] ?? `사유: ${code}`;

export const codeOf = (error: unknown): string => (error instanceof UpdateError ? error.code : "");

export function downloadFailure(error: unknown): string {
  const code = codeOf(error);
  if (code.startsWith("yml") || code === "host-blocked")
    return "업데이트 정보를 읽지 못했어요 · 잠시 후 다시 시도해 주세요";
  return `내려받기 실패 · ${swapReason(code || messageOf(error).slice(0, 80))}`;
}

export const NOPERM = "이 컴퓨터는 자동 설치가 안 돼요 — 관리자에게 설치를 요청하세요(scp/설치 스크립트)";

import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { boardOf, boardState, campBoardsSync } from "../../domain/campaigns/boards";
import { campOf } from "../../domain/campaigns/round";

function words(crmId: string): string {
  const state = boardState(crmId);
  // No board is opened without a round.
  if (state === "unknown") return campOf(crmId).length ? "공유 상태 확인 중…" : "";
  const { issuedAt = "" } = boardOf(crmId) ?? {};
  return state === "on" ? `🔒 브랜드에 공유 중${issuedAt && ` · ${issuedAt} 발급`}` : "";
}

/** Says on the brand card whether the advertiser can see the rounds. */
export const boardCap = (crmId: string): Markup => {
  const text = words(crmId);
  return html`<p class="cap below" data-board="${crmId}"${!text && html` hidden`}>${text}</p>`;
};

/**
 * Draws that line alone anew. By the time of a late answer another card may be open, which has none for this
 * advertiser.
 */
export function boardCapRefresh(crmId: string): void {
  const line = $(`[data-board="${CSS.escape(crmId)}"]`);
  if (!line) return;
  line.textContent = words(crmId);
  line.hidden = !line.textContent;
}

/** For a brand card that opens. */
export async function boardLook(crmId: string): Promise<void> {
  await campBoardsSync();
  boardCapRefresh(crmId);
}

import type { Campaign } from "../../../../../contracts";
import { may } from "../../core/access";
import { untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { DB, find } from "../../core/store";
import { boardPut, boardState, isSurelyClosed, warn } from "./boards";
import { campOf } from "./round";

/**
 * A board outlives its rounds: with the last of them, nobody could find it again to close it, and it would go on showing
 * the performer's address. So it is closed before they go.
 */
export const CLOSES_BOARD = "지우면 광고주 화면도 함께 닫힙니다.";
export const BOARD_STAYS = "광고주 화면을 닫지 못해 지우지 않았어요 — 잠시 뒤 다시 해 주세요";

/** Never true for people who may not see advertisers: they find none in the store. */
const isGone = (crmId: string): boolean => may("read", "crm") && !find("crm", crmId);

/** The advertisers that have no round left once these are gone. */
export function brandsLeftWithoutRounds(
  going: readonly Campaign[],
  all: readonly Campaign[] = DB.campaigns,
): string[] {
  const ids = new Set(going.map(({ id }) => id));
  const staying = new Set(all.flatMap(({ id, crm }) => (ids.has(id) ? [] : crm)));
  const left = going.flatMap(({ crm }) => (crm && !staying.has(crm) && !isGone(crm) ? crm : []));
  return [...new Set(left)];
}

/** No board is ever opened without a round. */
export const mayHaveBoard = (crmId: string): boolean =>
  boardState(crmId) === "on" || campOf(crmId).length > 0;

/** What a question about deleting says besides, where the boards of these advertisers may be open. */
export const boardWarning = (crmIds: readonly string[]): string =>
  crmIds.some((id) => mayHaveBoard(id) && boardState(id) !== "off") ? CLOSES_BOARD : "";

async function closeBoard(crmId: string): Promise<boolean> {
  const { client } = server;
  // A page that runs on its own has shown nothing to anybody.
  if (isSurelyClosed(crmId) || !client) return true;
  if (!client.connected || !client.revokeCrmBoard) return false;
  try {
    await untilDone(client.revokeCrmBoard(crmId));
    boardPut(crmId, null);
    return true;
  } catch (error) {
    warn(" 공유를 못 끊었어요 —", error);
    return false;
  }
}

/** Closes the boards of these advertisers, one after the other. Gives those that are still open. */
export async function closeBoards(crmIds: readonly string[]): Promise<string[]> {
  const open: string[] = [];
  for (const id of crmIds) if (!(await closeBoard(id))) open.push(id);
  return open;
}

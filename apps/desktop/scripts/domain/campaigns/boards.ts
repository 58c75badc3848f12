import type { Campaign } from "../../../../../contracts";
import type { BoardParcels, CampaignBoard } from "../../../backend/commands-public";
import { clock } from "../../base/dates";
import { messageOf } from "../../base/errors";
import { firstOf, 조사 } from "../../base/korean";
import { server } from "../../core/server";
import { DB, find } from "../../core/store";
import { hiddenRounds } from "../brands/memory";

/**
 * What this window knows of the boards on which advertisers follow their rounds. The server alone issues and closes
 * them. Whatever it has not told is unknown, and never taken for a board that is not there.
 */
const cache = {
  /** When the list of all boards was read; 0 before. */
  at: 0,
  /** Advertisers of whom the server has told since. */
  told: new Set<string>(),
  open: new Map<string, CampaignBoard>(),
};

/** The advertiser of whom the campaign screen has asked last, and when. */
let pulled: { crmId: string; at: number } | undefined;

/** For how long that list counts as true. */
const LASTING_MS = 60_000;
const isFresh = (): boolean => clock() - cache.at < LASTING_MS;

export type BoardState = "unknown" | "on" | "off";

export function boardState(crmId: string): BoardState {
  if (!cache.at && !cache.told.has(crmId)) return "unknown";
  return cache.open.has(crmId) ? "on" : "off";
}

export const boardOf = (crmId: string): CampaignBoard | undefined => cache.open.get(crmId);

/** For what the server has answered, and nothing else. */
export function boardPut(crmId: string, board: CampaignBoard | null | undefined): void {
  cache.told.add(crmId);
  if (board?.token) cache.open.set(crmId, board);
  else cache.open.delete(crmId);
}

/** Whether a fresh list says that the advertiser has no board, so that none has to be closed. */
export const isSurelyClosed = (crmId: string): boolean => isFresh() && boardState(crmId) === "off";

export const warn = (about: string, error: unknown): void =>
  console.warn(`[진행표]${about}`, messageOf(error));

let reading: Promise<boolean> | undefined;

async function readAll(): Promise<boolean> {
  const { client } = server;
  if (!client?.connected || !client.boardSummaries) return false;
  try {
    const rows = await client.boardSummaries();
    const open = rows.filter(({ crmId, token }) => crmId && token);
    cache.open = new Map(open.map((board) => [board.crmId, board]));
    cache.told.clear();
    cache.at = clock();
    return true;
  } catch (error) {
    // A list that failed says nothing: the open boards stay open.
    warn(" 상태 목록을 못 받아왔어요 —", error);
    return false;
  }
}

/** Learns which advertisers have a board. True when there was something to learn. */
export function campBoardsSync(): Promise<boolean> {
  if (reading) return reading;
  if (isFresh()) return Promise.resolve(false);
  reading = readAll().finally(() => {
    reading = undefined;
  });
  return reading;
}

/** Whether the advertiser reads of this round on an open board, as far as this device knows. */
export const isOnBoard = ({ id, crm }: Pick<Campaign, "id" | "crm">): boolean =>
  !!crm && boardState(crm) === "on" && !hiddenRounds(crm).includes(id);

/** For whoever enters where performers have moved: an open board shows the address that was sent last. */
export async function movedNews(ids: readonly string[]): Promise<string> {
  const rounds = DB.campaigns.filter(({ cast, gotProduct }) => !!cast && !gotProduct && ids.includes(cast));
  if (rounds.length) await campBoardsSync();
  const readers = new Set(rounds.filter(isOnBoard).map(({ crm }) => find("crm", crm)?.brand || "광고주"));
  if (!readers.size) return "";
  return `${조사(firstOf([...readers], "곳"), "가")} 보는 진행표에는 「내용 갱신」을 눌러야 새 주소가 보여요`;
}

/**
 * Takes over what advertisers have entered of their parcels. It is never saved from here: by then they may have
 * corrected it. True when anything is new.
 */
export function campTakeShips(parcels: BoardParcels | null | undefined): boolean {
  // A list, or each under its round's id.
  const all = Array.isArray(parcels)
    ? parcels
    : Object.entries(parcels ?? {}).map(([campaignId, ship]) => ({ campaignId, ship }));
  let isNew = false;
  for (const { campaignId, ship } of all) {
    const round = find("campaigns", campaignId);
    const [now, before] = [ship, round?.ship].map((one) => (one?.no ? `${one.co}|${one.no}|${one.at}` : ""));
    if (!round || now === before) continue;
    round.ship = ship?.no ? { co: ship.co || "", no: ship.no, at: ship.at || "" } : null;
    isNew = true;
  }
  return isNew;
}

/** Asks about the advertiser on show, but not with each draw. True when a parcel is new. */
export async function campBoardPull(crmId: string): Promise<boolean> {
  const { client } = server;
  const isTold = crmId === pulled?.crmId && clock() - pulled.at < LASTING_MS;
  if (!crmId || isTold || !client?.connected || !client.crmBoard) return false;
  const asked = { crmId, at: clock() };
  pulled = asked;
  try {
    const { board, shipments } = await client.crmBoard(crmId);
    boardPut(crmId, board);
    return campTakeShips(shipments);
  } catch (error) {
    if (pulled === asked) pulled = undefined;
    warn("", error);
    return false;
  }
}

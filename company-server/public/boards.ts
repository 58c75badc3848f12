import { randomBytes } from "node:crypto";
import { z } from "zod";
import {
  type Campaign,
  calledName,
  canRead,
  codecByName,
  DateOnly,
  ENUM_VALUES,
  kstDay,
  type Principal,
  type WireRecord,
} from "../../contracts";
import { answerOnce, readForm, readJson } from "../bodies";
import type { Company } from "../company";
import { checked, conflict, forbidden, invalid, listUpTo, notFound, textUpTo } from "../errors";
import { type App, type Call, originOf } from "../http";
import { boardPage, PARCEL_KEYS, parcelField, parcelText, type ShownRow } from "./board-page";
import { fieldsOf, refuseForm } from "./forms";
import { showClosed, showPage } from "./pages";
import type { Papers } from "./papers";

const Words = textUpTo(10_000).default("");
const Day = textUpTo(40).nullish();
const Address = z.url({ protocol: /^https?$/ }).optional();

const PARCEL_SIGNS = 60;

/** A round as the advertiser sees it. Fields that a later page adds are passed over. */
const RowBody = z.object({
  campaignId: z.string(),
  round: Words,
  product: Words,
  channel: Words,
  status: z.enum(ENUM_VALUES.campaignStatus).catch("ready"),
  note: Words,
  planSent: Day,
  shootFrom: Day,
  shootTo: Day,
  cutSentFix: Day,
  cutOkFix: Day,
  upload: Day,
  gotProduct: z.boolean().default(false),
  gotAt: Day,
  /** The performer. Who may not see performers or their addresses leaves these out. */
  cast: textUpTo(300).optional(),
  castSns: textUpTo(2000).optional(),
  castAddr: textUpTo(300).optional(),
  propUrl: Address,
  scriptUrl: Address,
});
const BoardBody = z.strictObject({
  brand: textUpTo(300),
  contact: textUpTo(300),
  rows: listUpTo(500, RowBody),
});

export interface BoardRow extends z.infer<typeof RowBody> {
  /** The performer whom `cast`, `castSns` and `castAddr` are about. */
  castId?: string | null;
  /** The proposal that the round shares, which `propUrl` leads to. */
  propId?: string | null;
}

interface Board {
  brand: string;
  contact: string;
  rows: BoardRow[];
  crmId: string;
  token: string;
  issuedAt: string;
}

/**
 * The progress boards that advertisers see at an address of their own. One board is open per advertiser; a
 * closed one never opens again at the same address.
 */
export function boardRoutes(workspace: App, open: App, company: Company, papers: Papers): void {
  const boards = company.store.space<Board>("boards");
  const campaigns = company.collections.of("campaigns");
  const proposals = company.collections.of("proposals");

  const told = (c: Call, { token, issuedAt }: Board) => ({
    token,
    url: `${originOf(c)}/board/${token}`,
    issuedAt,
  });
  const performerOf = ({ castId }: BoardRow): WireRecord | undefined =>
    company.collections.of("influencers").getLiving(castId ?? "")?.record;
  /** Performers move: who updates a board need not see where to. */
  const livingThereNow = (row: BoardRow): BoardRow => {
    const performer = performerOf(row);
    if (row.castAddr === undefined || !performer) return row;
    return { ...row, castAddr: String(performer.address) };
  };
  const rounds = (crmId: string): WireRecord[] =>
    campaigns.living().flatMap(({ record }) => (record.crmId === crmId ? [record] : []));
  const reply = (c: Call, crmId: string) => {
    const board = boards.get(crmId);
    return {
      board: board ? told(c, board) : null,
      shipments: rounds(crmId).map((round) => ({ campaignId: round.id, ship: shipmentOf(round) })),
    };
  };
  const checkRounds = (principal: Principal) => {
    if (!canRead(principal, "campaigns")) throw forbidden("캠페인을 다룰 권한이 없습니다.");
  };
  const check = (principal: Principal, crmId: string) => {
    const brand = company.collections.of("crm").get(crmId)?.record;
    if (!brand || !canRead(principal, "crm", brand)) throw notFound("그런 광고주가 없습니다.");
    checkRounds(principal);
  };

  /** The performer of a round, and the proposal that it shares, unless that was deleted or made over since. */
  const shownOf = (campaignId: string) => {
    const round = campaigns.get(campaignId)?.record;
    const proposal = round?.shareProp ? proposals.getLiving(String(round.proposalId))?.record : undefined;
    const isOthers = !!proposal?.crmId && proposal.crmId !== round?.crmId;
    return {
      castId: (round?.castId as string | null) ?? null,
      propId: proposal && !isOthers ? String(proposal.id) : null,
    };
  };

  workspace.get("/campaign-boards", (c) => {
    checkRounds(c.get("principal"));
    const rows = [...boards.values()].map((board) => ({ crmId: board.crmId, ...told(c, board) }));
    return c.json({ rows });
  });

  workspace.get("/crm/:crmId/board", (c) => {
    const crmId = c.req.param("crmId");
    check(c.get("principal"), crmId);
    return c.json(reply(c, crmId));
  });

  workspace.put("/crm/:crmId/board", async (c) => {
    const crmId = c.req.param("crmId");
    check(c.get("principal"), crmId);
    const body = checked(BoardBody, await readJson(c));
    const own = new Set(rounds(crmId).map(({ id }) => id));
    const foreign = body.rows.find(({ campaignId }) => !own.has(campaignId));
    if (foreign) throw invalid("이 광고주의 회차가 아닌 것이 있어요. 새로고침한 뒤 다시 공유해 주세요.");
    return answerOnce(c, company, () => {
      const issued = boards.get(crmId) ?? {
        token: randomBytes(12).toString("base64url"),
        issuedAt: kstDay(company.now()),
      };
      const before = (boards.get(crmId)?.rows ?? []).map(livingThereNow);
      const rows = body.rows.map((row) => withKept(row, shownOf(row.campaignId), before));
      const shown = papersOf(rows);
      papers.close([...papersOf(before)].filter((address) => !shown.has(address)));
      boards.put(crmId, { ...body, rows, crmId, token: issued.token, issuedAt: issued.issuedAt });
      return reply(c, crmId);
    });
  });

  /** The last round of a board closes it, and rounds may be deleted by people who see no advertisers. */
  workspace.delete("/crm/:crmId/board", (c) => {
    const crmId = c.req.param("crmId");
    checkRounds(c.get("principal"));
    company.store.write(() => {
      papers.close(papersOf(boards.get(crmId)?.rows ?? []));
      boards.remove(crmId);
    });
    return c.json(reply(c, crmId));
  });

  workspace.post("/campaigns/:id/board", () => {
    throw conflict("회차별 진행표는 더 만들지 않습니다. 광고주 진행표를 써 주세요.");
  });

  const livingRound = (id: string): WireRecord | undefined => campaigns.getLiving(id)?.record;
  const find = (token: string): Board | undefined => [...boards.values()].find((one) => one.token === token);

  open.get("/board/:token", (c) => {
    const board = find(c.req.param("token"));
    if (!board) return showClosed(c);
    const rows = board.rows.map((row): ShownRow => {
      const round = livingRound(row.campaignId);
      const gotProduct = row.gotProduct || round?.gotProduct === true;
      // Of somebody who was deleted, nobody reads any more where they live.
      const castAddr = performerOf(row) && row.castAddr;
      return { ...row, castAddr, gotProduct, ship: round ? shipmentOf(round) : null, isOver: !round };
    });
    const title = `${calledName(board.brand)} 진행표`.trim();
    const saved = c.req.queries("saved") ?? [];
    return showPage(c, title, boardPage(title, rows, fieldsOf(c), saved), { kind: "wide" });
  });

  /** The advertiser's own entries. They change nothing else of the rounds and raise no version. */
  open.post("/board/:token", async (c) => {
    const board = find(c.req.param("token"));
    if (!board) return showClosed(c);
    const form = await readForm(c);
    const entry = (key: Parameters<typeof parcelField>[0], id: string) =>
      String(form.get(parcelField(key, id)) ?? "").trim();
    const faults: Record<string, string> = {};
    const rows = board.rows.filter(({ campaignId }) => livingRound(campaignId));
    const entered = rows.flatMap(({ campaignId: id }) => {
      const [co = "", typed = "", at = ""] = PARCEL_KEYS.map((key) => entry(key, id));
      // What nobody has touched may have been written by a colleague meanwhile.
      if (!form.has(parcelField("was", id)) || parcelText([co, typed, at]) === entry("was", id)) return [];
      for (const [key, text] of Object.entries({ co, no: typed }))
        if (text.length > PARCEL_SIGNS)
          faults[parcelField(key as "co" | "no", id)] = `${PARCEL_SIGNS}자까지 적을 수 있습니다.`;
      if (at && !DateOnly.safeParse(at).success)
        faults[parcelField("at", id)] = "날짜를 2026-08-19처럼 적어 주세요.";
      // Some write the courier's name before it.
      const no = typed.replace(/[^\d-]/g, "").replace(/^-+|-+$/g, "");
      if (typed && !no) faults[parcelField("no", id)] = "운송장 번호를 숫자로 적어 주세요.";
      const parcel = { shipCarrier: co || null, shipTrackingNo: no || null, shipSentOn: at || null };
      const was = entry("was", id).split("|");
      const touched = Object.entries(parcel).filter((_, index) => [co, typed, at][index] !== was[index]);
      return { id, parcel: Object.fromEntries(touched) };
    });
    if (Object.keys(faults).length) throw refuseForm(faults);
    c.get("countForm")();
    company.store.write(() => {
      for (const { id, parcel } of entered) {
        const round = livingRound(id);
        if (round) campaigns.put(id, { ...round, ...parcel });
      }
    });
    const pressed = String(form.get("round") ?? "");
    const saved = [...new Set([...entered.map(({ id }) => id), pressed])].filter((id) =>
      rows.some(({ campaignId }) => campaignId === id),
    );
    const query = new URLSearchParams(saved.map((id) => ["saved", id]));
    const place = entered.some(({ id }) => id === pressed) ? pressed : (saved[0] ?? "");
    return c.redirect(`/board/${board.token}?${query}#${place}`, 303);
  });
}

/** The documents that a board leads to. */
const papersOf = (rows: readonly BoardRow[]): Set<string> =>
  new Set(rows.flatMap(({ propUrl, scriptUrl }) => [propUrl ?? [], scriptUrl ?? []].flat()));

const shipmentOf = (round: WireRecord) =>
  (codecByName.get("campaigns")?.forScreens(round) as Campaign | undefined)?.ship ?? null;

/**
 * What the sender may not see or publish stays as it stood: the performer and the proposal, as long as the round has the
 * same ones.
 */
function withKept(
  row: BoardRow,
  about: Pick<BoardRow, "castId" | "propId">,
  before: readonly BoardRow[],
): BoardRow {
  const { castId, propId, cast, castSns, castAddr, propUrl } =
    before.find((one) => one.campaignId === row.campaignId) ?? {};
  const given = Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined));
  return {
    ...(about.castId && about.castId === castId && { cast, castSns, castAddr }),
    ...(about.propId && about.propId === propId && { propUrl }),
    ...given,
    ...about,
  } as BoardRow;
}

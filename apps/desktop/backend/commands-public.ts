import { type ApiBackend, segment } from "./api-adapter";
import { command } from "./commands-request";
import { BACKEND_ERROR, BackendError } from "./errors";

/** Where an advertiser follows its campaign. The server issues, keeps and retires its token. */
export interface CampaignBoard {
  token: string;
  url: string;
  issuedAt: string;
}

interface BoardParcel {
  campaignId: string;
  ship: { co: string; no: string; at: string } | null;
}

export type BoardParcels = BoardParcel[] | Readonly<Record<string, BoardParcel["ship"]>>;

interface BoardReply {
  board: CampaignBoard | null;
  shipments: BoardParcels;
}

interface BoardContent {
  brand: string;
  contact: string;
  rows: object[];
}

/** The key under which a public page stands. Storing and serving use the same, so its address never drifts. */
export const safeAssetKey = (key: unknown): string =>
  String(key || "doc")
    .replace(/[^A-Za-z0-9._-]/g, "_")
    .slice(0, 60);

export const publicAddress = (api: ApiBackend, name: string): string =>
  `${api.baseUrl}/assets/${name.split("/").map(encodeURIComponent).join("/")}`;

const broken = (operation: string, message: string): BackendError =>
  new BackendError(BACKEND_ERROR.INTERNAL, { operation, message, provider: "api" });

/** What people outside the company see: campaign boards and documents behind a link. */
export function publicCommands(api: ApiBackend) {
  const boardPath = (crmId: string) => `/crm/${segment(crmId, "crm id")}/board`;

  const storePage = (operation: string, key: string, html: unknown) =>
    command<{ url?: string } | null>(api, `${operation}:${key}`, `/public-assets/${key}`, {
      method: "PUT",
      body: { html: String(html ?? "") },
      once: true,
    });

  return {
    async boardSummaries() {
      const reply = await command<{ rows?: unknown } | null>(api, "board.summary", "/campaign-boards");
      // Taken for "no boards", a broken answer would show live addresses as gone.
      if (!Array.isArray(reply?.rows))
        throw broken("board.summary", "보드 목록 응답에 rows 배열이 없습니다.");
      return reply.rows as (CampaignBoard & { crmId: string })[];
    },
    async crmBoard(crmId: string) {
      const reply = await command<BoardReply | null>(api, "board.read", boardPath(crmId));
      if (reply?.board === undefined) throw broken("board.read", "보드 응답에 board 필드가 없습니다.");
      return reply;
    },
    publishCrmBoard: async (crmId: string, content: BoardContent) =>
      command<BoardReply>(api, "board.publish", boardPath(crmId), {
        method: "PUT",
        body: content,
        once: true,
      }),
    /** Retires the address for good. */
    revokeCrmBoard: async (crmId: string) =>
      command<BoardReply>(api, "board.revoke", boardPath(crmId), { method: "DELETE" }),
    /** Boards of single rounds, from before there was one for each advertiser. */
    publishBoard: async (payload: { id: string }) =>
      command<unknown>(api, "board.publish", `/campaigns/${segment(payload.id, "campaign id")}/board`, {
        method: "POST",
        body: payload,
        once: true,
      }),

    async publishAssets(pages: Readonly<Record<string, unknown>> | null | undefined) {
      const published: string[] = [];
      for (const [name, html] of Object.entries(pages && typeof pages === "object" ? pages : {})) {
        const key = safeAssetKey(name);
        await storePage("assets.publish", key, html);
        published.push(key);
      }
      return { ok: true as const, published };
    },
    async hostMailAsset(name: string, html: string): Promise<string> {
      const key = safeAssetKey(name);
      const reply = await storePage("assets.host", key, html);
      return reply?.url ? String(reply.url) : publicAddress(api, key);
    },
    checkPublicLinks: (paths: readonly string[], origin?: string) =>
      command<{ results: Record<string, number> }>(api, "assets.check", "/public-links/check", {
        method: "POST",
        body: { paths, ...(origin && { origin }) },
      }),
  };
}

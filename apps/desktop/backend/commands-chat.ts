import { type ApiBackend, segment } from "./api-adapter";
import { command, PATIENT_MS, queryOf } from "./commands-request";

export interface ChatStatus {
  connected: boolean;
  /** Permissions that the person's connection lacks. */
  missing?: string[];
}

export interface ChatChannel {
  id: string;
  name: string;
  topic?: string;
  private?: boolean;
  /** How many. */
  members?: number;
}

export interface ChatMember {
  id: string;
  name: string;
  alts?: string[];
  avatar?: string;
  title?: string;
}

/** In a channel, its time stamp is the message's id and that of the thread which it begins. */
export interface ChatMessage {
  ts: string;
  text: string;
  /** The author's id in the chat. */
  user: string;
  name: string;
  avatar: string;
  /** Sent by an application. */
  bot: boolean;
  at: string;
  reactions?: { n: string; c: number }[];
  files?: { name: string; url?: string }[];
  replies?: number;
}

export interface ChatText {
  channel: string;
  text: string;
  thread?: string;
  mentions?: { id: string; name: string }[];
}

interface ChatCard {
  channel: string;
  kind: string;
  title: string;
  rows: { k: string; v: string }[];
  note?: string;
  due?: string;
  link?: string;
  mentionStaffIds?: string[];
}

type Params = Record<string, unknown>;

/** The chat panel stops waiting after 20 seconds, and says so itself. */
const LONGER_THAN_PANEL_MS = 30_000;

/** The company's chat workspace. The server holds each person's connection to it. */
export function chatCommands(api: ApiBackend) {
  const post = (operation: string, path: string, body: object, once: boolean | string, timeoutMs?: number) =>
    command<unknown>(api, operation, path, { method: "POST", body, once, timeoutMs });
  const read = <Reply>(operation: string, path: string) =>
    command<Reply>(api, operation, path, { timeoutMs: LONGER_THAN_PANEL_MS });

  return {
    slackStatus: (_?: object) => command<ChatStatus>(api, "slack.status", "/slack/status"),
    slackConnectUrl: (payload: object = {}) =>
      post("slack.connectUrl", "/slack/connect-url", payload, false) as Promise<{ url: string }>,
    slackDisconnect: (_?: object) =>
      command<unknown>(api, "slack.disconnect", "/slack/connection", { method: "DELETE" }),
    slackChannels: (params?: Params) =>
      read<{ channels?: ChatChannel[] }>("slack.channels", `/slack/channels${queryOf(params)}`),
    slackMessages: async ({ channel, channelId, id, ...params }: Params) => {
      const place = segment(channel || channelId || id, "channel");
      return read<{ messages?: ChatMessage[] }>(
        "slack.messages",
        `/slack/channels/${place}/messages${queryOf(params)}`,
      );
    },
    slackMembers: (params?: Params) =>
      command<{ members?: ChatMember[] }>(api, "slack.members", `/slack/members${queryOf(params)}`),
    /** With the key of an earlier try that got no answer, colleagues read the message once. */
    slackSend: (message: ChatText, key?: string) => post("slack.send", "/slack/send", message, key ?? true),
    slackShareCard: (card: ChatCard, key?: string) =>
      post("slack.shareCard", "/slack/share-card", card, key ?? true),
    /** The file travels inside the request, so a slow line needs more than the usual time. */
    slackUpload: (file: { channel: string; filename: string; dataBase64: string }) =>
      post("slack.upload", "/slack/upload", file, false, PATIENT_MS),
  };
}

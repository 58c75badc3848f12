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

export interface ChatMessage {
  ts: string;
  text: string;
  [more: string]: unknown;
}

export interface ChatCard {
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

/** The company's chat workspace. The server holds each person's connection to it. */
export function chatCommands(api: ApiBackend) {
  const post = (operation: string, path: string, body: object, once: boolean, timeoutMs?: number) =>
    command<unknown>(api, operation, path, { method: "POST", body, once, timeoutMs });

  return {
    slackStatus: (_?: object) => command<ChatStatus>(api, "slack.status", "/slack/status"),
    slackConnectUrl: (payload: object = {}) =>
      post("slack.connectUrl", "/slack/connect-url", payload, false) as Promise<{ url: string }>,
    slackDisconnect: (_?: object) =>
      command<unknown>(api, "slack.disconnect", "/slack/connection", { method: "DELETE" }),
    slackChannels: (params?: Params) =>
      command<{ channels: ChatChannel[] }>(api, "slack.channels", `/slack/channels${queryOf(params)}`),
    slackMessages: async ({ channel, channelId, id, ...params }: Params) => {
      const place = segment(channel || channelId || id, "channel");
      return command<{ messages: ChatMessage[] }>(
        api,
        "slack.messages",
        `/slack/channels/${place}/messages${queryOf(params)}`,
      );
    },
    slackMembers: (params?: Params) =>
      command<{ members: ChatMember[] }>(api, "slack.members", `/slack/members${queryOf(params)}`),
    slackSend: (message: {
      channel: string;
      text: string;
      thread?: string;
      mentions?: { id: string; name: string }[];
    }) => post("slack.send", "/slack/send", message, true),
    slackShareCard: (card: ChatCard) => post("slack.shareCard", "/slack/share-card", card, true),
    /** The file travels inside the request, so a slow line needs more than the usual time. */
    slackUpload: (file: { channel: string; filename: string; dataBase64: string }) =>
      post("slack.upload", "/slack/upload", file, false, PATIENT_MS),
  };
}

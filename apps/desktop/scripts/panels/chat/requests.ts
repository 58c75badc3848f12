import type { ChatStatus } from "../../../backend/commands-chat";
import { BackendError, serverSaid } from "../../../backend/errors";
import { messageOf } from "../../base/errors";
import { untilDone } from "../../core/records/save";
import { server, withoutNulls } from "../../core/server";
import { SLK, slkRememberConnected } from "./state";

/** How long the panel waits, in milliseconds. The server may have to wake up first. */
const PATIENCE = { status: 12_000, connectUrl: 15_000, channels: 20_000, messages: 20_000 };
const TOO_LATE = "SLK_TIMEOUT";
/** Of a channel or a thread. */
const PAGE = 40;

/** What the server answers. Without a server nothing counts as done. */
export const answerOf = <T>(request: Promise<T> | undefined): Promise<T> =>
  request?.then(withoutNulls) ?? Promise.reject(new Error("no server"));

/** The same for what somebody sends: whoever leaves meanwhile is asked. */
export const delivered = <T>(request: Promise<T> | undefined): Promise<T> => untilDone(answerOf(request));

/** The answer, or a failure when it takes too long. The request goes on, and what it brings is dropped. */
function slkTimeout<T>(request: Promise<T> | undefined, what: keyof typeof PATIENCE): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${TOO_LATE}:${what}`)), PATIENCE[what]);
  });
  return Promise.race([answerOf(request), tooLate]).finally(() => clearTimeout(timer));
}

export const isTooLate = (error: unknown): boolean => messageOf(error).startsWith(TOO_LATE);
/** The connection is gone, whatever this device remembers. */
export const isUnconnected = (error: unknown): boolean => messageOf(error).includes("not_connected");
/** The connection may not write in the person's name. */
export const needsRelink = (error: unknown): boolean => messageOf(error).includes("NEED_RELINK");
/** What the server itself said. The technical words for a broken line are nothing for people. */
export const serverWords = (error: unknown): string =>
  error instanceof BackendError && serverSaid(error) ? error.message : "";

/** Why nothing arrived in the channel. */
export function slkErr(error: unknown): string {
  const message = messageOf(error);
  if (needsRelink(error)) return "슬랙을 다시 연결해 주세요";
  if (message.includes("초대")) return "이 채널에 KOVARIN OS를 먼저 초대해 주세요";
  if (message.includes("참여하고 있지")) return "이 채널에 참여하고 있지 않아요";
  return "보내지 못했어요";
}

/** What the panel knows of the connection. `off`: no server; `failed`: it could not say. */
export type Standing = ChatStatus & { off?: true; failed?: true };

/** Never fails. A connection that was missing is asked for anew: it may have been made elsewhere meanwhile. */
export async function slkStatus(force = false): Promise<Standing> {
  if (SLK.ready?.connected && !force) return SLK.ready;
  const { client } = server;
  if (!client?.connected || !client.slackStatus) return { connected: false, off: true };
  try {
    const status = await slkTimeout(client.slackStatus({}), "status");
    SLK.ready = status;
    slkRememberConnected(status.connected);
    return status;
  } catch (error) {
    console.warn("[슬랙 상태]", messageOf(error));
    return { connected: false, failed: true };
  }
}

export const askChannels = async () =>
  (await slkTimeout(server.client?.slackChannels?.({}), "channels")).channels ?? [];

export async function askMessages(channel: string, thread: string) {
  const request = server.client?.slackMessages?.({ channel, limit: PAGE, thread });
  const { messages = [] } = await slkTimeout(request, "messages");
  // Whose account is gone may have no name any more.
  return messages.map((message) => ({ ...message, name: message.name ?? "" }));
}

export const askConnectUrl = async (): Promise<string> =>
  (await slkTimeout(server.client?.slackConnectUrl?.({}), "connectUrl")).url;

import type {
  ChatChannel,
  ChatMember,
  ChatMessage,
  ChatStatus,
  ChatText,
} from "../../../backend/commands-chat";
import { device } from "../../base/device";
import { holdsDrafts } from "../../core/drafts";
import { onLeaving } from "../../core/person";

/** A message on its way, as it is shown meanwhile. */
export interface OnWay {
  shown: ChatMessage;
  message: ChatText;
  key: string;
  /** What it read before its person changed it. That went out and may have arrived. */
  before?: OnWay | undefined;
}

/** What somebody is writing in one place. */
interface Draft {
  text: string;
  /** It begins with a message that went out without an answer, or did before it was changed. */
  unanswered?: OnWay | undefined;
}

/** The chat panel. It lives as long as the page; nothing of it is stored. */
export const SLK = {
  on: false,
  /** The server's last word on the connection, as long as there is one. */
  ready: undefined as ChatStatus | undefined,
  chans: [] as ChatChannel[],
  /** When the list of channels was read; 0 when it has to be read again. */
  chanAt: 0,
  /** The channel on show, and the message whose thread is open there. */
  cur: "",
  thread: "",
  /** By place. `t` is when they were asked for. */
  msgCache: new Map<string, { t: number; v: ChatMessage[] }>(),
  drafts: new Map<string, Draft>(),
  /** Messages on their way, in their order. */
  sending: new Map<string, OnWay[]>(),
  /** By channel. */
  members: new Map<string, Promise<ChatMember[]>>(),
  /** Whom a name calls, of everybody who was ever offered here. */
  called: new Map<string, string>(),
};

/** Where messages stand and are written: a channel or one of its threads. */
export const placeOf = (channel: string, thread = ""): string => (thread ? `${channel}#${thread}` : channel);
export const placeNow = (): string => placeOf(SLK.cur, SLK.thread);

export const channelOf = (id: string): ChatChannel | undefined => SLK.chans.find((one) => one.id === id);
export const markOf = (channel: ChatChannel): string => (channel.private ? "🔒" : "#");

const CONNECTED = "kvos.slk.ok";
const CHANNEL = "kvos.slk.ch";

/** Whether the person was last seen connected: then nothing waits for the answer that they still are. */
export const slkWasConnected = (): boolean => device.text(CONNECTED) === "1";
export const slkRememberConnected = (ok: boolean): void =>
  void (ok ? device.setText(CONNECTED, "1") : device.remove(CONNECTED));

export const lastChannel = (): string => device.text(CHANNEL) ?? "";
export const rememberChannel = (id: string): void => void device.setText(CHANNEL, id);

/** Somebody is writing there, or what they wrote is still on its way and may come back. */
export const holdsText = (place: string): boolean => SLK.drafts.has(place) || SLK.sending.has(place);

/** Everything is asked for anew. Until then the old stays where a text stands: without it, nobody gets there. */
export function forgetAnswers(): void {
  Object.assign(SLK, { ready: undefined, chans: [], chanAt: 0 });
  for (const [place, known] of SLK.msgCache)
    if (holdsText(place)) known.t = 0;
    else SLK.msgCache.delete(place);
}

holdsDrafts("슬랙", () => [...SLK.drafts.values()].some(({ text }) => !!text.trim()));

onLeaving(() => {
  device.remove(CONNECTED);
  device.remove(CHANNEL);
});

/**
 * The answer, as long as it is wanted. After that it never comes, and the code that waits for it goes no
 * further.
 */
export const whileWanted = <T>(answer: Promise<T>, isWanted: () => boolean): Promise<T> =>
  new Promise((resolve, reject) => {
    answer.then(
      (value) => isWanted() && resolve(value),
      (error) => isWanted() && reject(error),
    );
  });

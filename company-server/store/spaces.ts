import type { Store } from "./store";

/** A message that the company's mailbox received. */
interface ReceivedMail {
  from: string;
  at: string;
  subject: string;
  snippet: string;
  name: string;
  contact: string;
  brand: string;
  attachments: { filename: string }[];
}

export interface ChatChannel {
  id: string;
  name: string;
  topic: string;
  private: boolean;
  /** Staff ids. */
  members: string[];
  /** The application has not been invited: it can be read, and nothing can be sent into it. */
  uninvited?: boolean;
}

export interface ChatMessage {
  ts: string;
  channel: string;
  /** The message whose thread it stands in, or its own. */
  thread: string;
  staffId: string;
  text: string;
  at: string;
  reactions: { n: string; c: number }[];
  files: { name: string; url: string }[];
  /** Staff who are called by it. */
  mentions?: string[];
  /** The day that a shared card names. */
  due?: string;
}

interface MetadataEntry {
  value: unknown;
  version: number;
}

export interface StoredFile {
  id: string;
  /** A path-like name. A public one is its address. */
  name: string;
  visibility: "internal" | "public";
  type: string;
  /** Staff id of who uploaded it. Missing where the server made it, as with what came in by a form. */
  by?: string;
}

/** What is kept beside the records and is there from the first day. */
export const openSpaces = (store: Store) => ({
  inbox: store.space<ReceivedMail>("mail/inbox"),
  /** Addresses that want no more advertising by mail, each with the time when it said so. */
  mailOptOuts: store.space<string>("mail/opt-outs"),
  /** Numbers that want no more text messages, each with the time when it said so. */
  smsOptOuts: store.space<string>("sms/opt-outs"),
  channels: store.space<ChatChannel>("chat/channels"),
  messages: store.space<ChatMessage>("chat/messages"),
  /** Staff whose chat account is connected, each with the permissions that the connection lacks. */
  connected: store.space<string[]>("chat/connections"),
  metadata: store.space<MetadataEntry>("metadata"),
  files: store.space<StoredFile>("files"),
});

import type { BridgeEvents, EventName, RequestFailure } from "../../../contracts/bridge";
import type { Way } from "../addresses";
import type { Answer } from "../page-server";
import type { Menu } from "./menu";

/** A message with labelled buttons. Closing it answers like its last button. */
export interface Question {
  kind: "info" | "warning";
  title: string;
  message: string;
  detail?: string;
  buttons: readonly [string, ...string[]];
}

/** The one window that shows the page, whoever hosts it. */
export interface ShellWindow {
  readonly open: boolean;
  readonly closed: Promise<void>;
  /** Opens the page. Whoever wants to know of its first load subscribes before. */
  load(): Promise<void>;
  /** Dropped when the window is gone. */
  send<N extends EventName>(name: N, value: BridgeEvents[N]): void;
  /** Called after each complete load of the page. */
  onLoad(listener: () => void): void;
  evaluate(expression: string): Promise<unknown>;
  /** Restored if minimised, and in front. */
  show(): Promise<void>;
  /** Resolves with the index of the button. */
  ask(question: Question): Promise<number>;
  /** A small window for the identity provider's pages, without the bridge. */
  openSignIn(address: string): Promise<void>;
  /** Asks other servers as the page would. A window without it leaves that to this process. */
  readonly fetch?: typeof fetch;
  /** Closes as the person would: what is on its way is sent, and they are asked about the rest. False when they stay. */
  leave(): Promise<boolean>;
  /** Closes without asking about unsent work. */
  close(): Promise<void>;
}

/** What the shell decides for its window. */
export interface WindowPlan {
  /** Where the page is; empty when it could not be served. */
  address: string;
  menu: Menu;
  /** Answers a request of a page whose origin is `sender`. */
  answer(name: string, values: readonly unknown[], sender: string): Promise<unknown>;
  /** What becomes of an address that the page wants to open. What goes outside is already on its way. */
  leave(address: string, how: "new window" | "navigation"): Way;
  /** Hands an address to the system's browser, and to nobody else who uses the computer. */
  openPrivately(address: string): Promise<void>;
  /** Adds answers to the page's own server, and a script that runs before all others of each page. */
  serve(answers: Readonly<Record<string, Answer>>, firstScript: string): void;
  requestFailed(failure: Pick<RequestFailure, "error" | "method" | "url">): void;
}

/** The person has closed the window while it was still empty. */
export class ClosedEarly extends Error {}

/** Fails with `ClosedEarly` where nobody wants a window any more. */
export type WindowHost = (plan: WindowPlan) => Promise<ShellWindow>;

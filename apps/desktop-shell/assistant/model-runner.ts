import type { PyxiPrepared, PyxiSetupInfo } from "../../../contracts/bridge";

export interface Message {
  role: "system" | "user";
  content: string;
}

export interface Chat {
  messages: readonly Message[];
  temperature?: number;
  numCtx?: number;
  /** Ends the request where the model server can do that. */
  signal?: AbortSignal;
}

export interface ModelHealth extends Partial<Omit<PyxiSetupInfo, "model">> {
  ready: boolean;
  error: string | null;
  model?: string | null;
  provider?: string;
  setupRequired?: boolean;
}

/** Whatever runs the language model. */
export interface ModelRunner {
  health(): Promise<ModelHealth>;
  /** The plain answer, possibly empty. */
  chat(chat: Chat): Promise<string>;
  /** Downloads what is missing and starts. Missing where nothing can be set up. */
  prepare?(): Promise<PyxiPrepared>;
  stop?(): void;
}

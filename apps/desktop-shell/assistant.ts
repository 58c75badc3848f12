import type { PyxiGrowth } from "../../contracts/bridge";
import type { Handlers } from "./bridge";

/** The local assistant as the shell sees it: it answers the page and ends with the application. */
export interface Assistant {
  handlers: Handlers<"kvosPyxi">;
  /** Ends running answers and the model's server. */
  stop(): Promise<void>;
}

const NOT_HERE = "이 컴퓨터에는 픽셈이 아직 준비되지 않았어요.";

const growth: PyxiGrowth = {
  storageBytes: 0,
  storageLimitBytes: 0,
  localPatterns: 0,
  usageTypes: 0,
  motherRevision: 0,
  motherGenes: 0,
  rawConversationStored: false,
};

const notHere = (): never => {
  throw new Error(NOT_HERE);
};

/** Stands in on a computer without a model runner. */
export const absentAssistant = (): Assistant => ({
  handlers: {
    "kvosPyxi.health": () => ({
      ok: true,
      ready: false,
      tenant: "kovarin",
      runtime: "embedded-client",
      error: NOT_HERE,
      setupRequired: false,
      growth,
    }),
    "kvosPyxi.ask": notHere,
    "kvosPyxi.cancel": () => ({ ok: true, cancelled: 0 }),
    "kvosPyxi.growthStatus": () => growth,
    "kvosPyxi.upstreamBundle": notHere,
    "kvosPyxi.markUpstreamSynced": notHere,
    "kvosPyxi.applyMotherGenome": () => ({ ok: false, error: NOT_HERE }),
    "kvosPyxi.prepare": () => ({ ok: false, error: "자동 준비를 지원하지 않는 환경입니다." }),
  },
  stop: async () => {},
});

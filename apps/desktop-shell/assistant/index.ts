import { homedir } from "node:os";
import { join } from "node:path";
import type { PyxiRunnerStatus } from "../../../contracts/bridge";
import type { Handlers } from "../bridge";
import type { ShellWindow } from "../window/window-host";
import { MODELS, type Pins, RUNTIMES, withPins } from "./files";
import type { ModelRunner } from "./model-runner";
import { PyxiRunner } from "./runner";
import { PyxiTenantRuntime } from "./tenant";

/** The local assistant as the shell sees it: it answers the page and ends with the application. */
export interface Assistant {
  handlers: Handlers<"kvosPyxi">;
  /** Tells each new window how its set-up goes on. A page that loads anew waits for none of its answers. */
  attach(window: Pick<ShellWindow, "open" | "send" | "onLoad">): void;
  /** Ends running answers and the model's server. */
  stop(): void;
}

/** One for every copy of the application: the model takes gigabytes. */
function sharedFolder(profile: string): string {
  if (process.platform === "win32" && process.env.LOCALAPPDATA) return join(process.env.LOCALAPPDATA, "Pyxi");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support", "Pyxi");
  return join(profile, "pyxi-common");
}

interface AssistantOptions {
  profile: string;
  assistantFiles?: Pins;
  /** Another model than the usual one. */
  runner?(onStatus: (status: PyxiRunnerStatus) => void): ModelRunner;
  rulesKey?: string;
}

export function localAssistant(options: AssistantOptions): Assistant {
  const { profile, assistantFiles = {}, runner, rulesKey } = options;
  let window: Pick<ShellWindow, "open" | "send"> | undefined;
  const onStatus = (status: PyxiRunnerStatus) => {
    if (window?.open) window.send("kvosPyxi.onStatus", status);
  };
  const model =
    runner?.(onStatus) ??
    new PyxiRunner({
      rootDir: sharedFolder(profile),
      onStatus,
      runtimes: withPins(RUNTIMES, assistantFiles),
      models: withPins(MODELS, assistantFiles),
    });
  const tenant = new PyxiTenantRuntime({
    storageDir: join(profile, "pyxi-tenant"),
    runner: model,
    rulesKey,
  });
  return {
    handlers: {
      "kvosPyxi.health": () => tenant.health(),
      "kvosPyxi.ask": (text, context, system) => tenant.ask({ text, context, system }),
      "kvosPyxi.cancel": () => tenant.cancel(),
      "kvosPyxi.growthStatus": () => tenant.growthStatus(),
      "kvosPyxi.upstreamBundle": () => tenant.buildUpstreamBundle(),
      "kvosPyxi.markUpstreamSynced": () => tenant.markUpstreamSynced(),
      "kvosPyxi.applyMotherGenome": (bundle) => tenant.applyMotherGenome(bundle),
      "kvosPyxi.prepare": async () =>
        (await model.prepare?.()) ?? { ok: false, error: "자동 준비를 지원하지 않는 환경입니다." },
    },
    attach(opened) {
      window = opened;
      opened.onLoad(() => void tenant.cancel());
    },
    stop() {
      tenant.cancel();
      model.stop?.();
    },
  };
}

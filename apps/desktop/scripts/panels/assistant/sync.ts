import type { PyxiGenome } from "../../../../../contracts/bridge";
import { clock } from "../../base/dates";
import { device } from "../../base/device";
import { messageOf } from "../../base/errors";
import { server } from "../../core/server";

const SYNCED_AT = "kvos.pyxi.syncAt";
const EVERY = 21_600_000;

type Synced = { pushed: unknown; genome: PyxiGenome } | undefined;
let running: Promise<Synced> | undefined;

async function exchange(): Promise<Synced> {
  const { kvosPyxi } = globalThis;
  const { client } = server;
  if (!kvosPyxi || !client?.submitPyxiPatterns || !client.pullPyxiGenome) return undefined;
  try {
    const bundle = await kvosPyxi.upstreamBundle();
    const pushed = await client.submitPyxiPatterns(bundle);
    if (pushed?.ok === true) await kvosPyxi.markUpstreamSynced();
    const genome = await client.pullPyxiGenome(bundle.motherRevision);
    if (genome?.ok === true) {
      const applied = await kvosPyxi.applyMotherGenome(genome);
      if (genome.changed === true && !applied?.ok)
        throw new Error((applied && "error" in applied && applied.error) || "마더 게놈 검증 실패");
    }
    device.setText(SYNCED_AT, String(clock()));
    return { pushed, genome };
  } catch (error) {
    console.warn("[픽셈 지능 동기화]", messageOf(error));
    return undefined;
  }
}

/** Tells the company which kinds of question came, and fetches the rules it has signed. Never a question itself. */
export async function syncPyxiIntelligence(force = false): Promise<Synced> {
  const last = Number(device.text(SYNCED_AT)) || 0;
  if (!server.client?.connected || (!force && clock() - last < EVERY)) return undefined;
  running ??= exchange().finally(() => {
    running = undefined;
  });
  return running;
}

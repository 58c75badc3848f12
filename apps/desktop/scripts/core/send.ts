import type { Outcome as Delivered } from "../../backend/deliver";
import { device } from "../base/device";
import { server } from "./server";
import { type Collection, DB } from "./store";
import { sync } from "./sync";

export type Outcome = Delivered | "gone";

/** What somebody has to hear about comes last. */
const BY_WEIGHT: readonly Outcome[] = ["taken", "waiting", "gone", "refused"];
export const worse = (a: Outcome, b: Outcome): Outcome =>
  BY_WEIGHT.indexOf(a) > BY_WEIGHT.indexOf(b) ? a : b;

/** Without a server client the page runs on its own, and this device keeps the records. */
export const alone = (): boolean => !server.client;

export const send = async (collection: Collection, ids?: readonly string[]): Promise<Outcome> => {
  if (!alone()) return sync().save(collection, ids);
  return device.write(`kovi8:${collection}`, DB[collection]) ? "taken" : "refused";
};

import { fieldsIn } from "../../../../contracts/values";
import { device } from "../base/device";
import { S } from "../core/store";

/** Which guides a person has met on this device. People who share a computer each have a list of their own. */

const seenKey = (): string => `kovi8-guide-seen:${S.me || "?"}`;
const countsKey = (): string => `${seenKey()}:n`;
const PASSES = 3;

export function guideSeen(): string[] {
  const stored = device.read(seenKey());
  return Array.isArray(stored) ? stored : [];
}

export function markSeen(route: string): void {
  const seen = guideSeen();
  if (!seen.includes(route)) device.write(seenKey(), [...seen, route]);
}

/** Counts one more sight of the button. True while it should still draw the eye to itself. */
export function isNews(route: string): boolean {
  if (!S.me || guideSeen().includes(route)) return false;
  const counts = fieldsIn(device.read(countsKey()));
  const count = (Number(counts[route]) || 0) + 1;
  device.write(countsKey(), { ...counts, [route]: count });
  if (count >= PASSES) markSeen(route);
  return count < PASSES;
}

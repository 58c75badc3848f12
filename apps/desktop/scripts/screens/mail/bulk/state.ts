import { device } from "../../../base/device";
import { S } from "../../../core/store";

/** A new wording that the assistant has made: asked for, out of reach, or there to be read. */
export type Polished = "asked" | "failed" | { subject: string; body: string };

export type FollowerRange = "all" | "u1" | "mid" | "high";
export type LineupSort = "new" | "fol" | "name";

declare module "../../../core/store" {
  interface UiState {
    /** Everything on one screen, or three steps. */
    mailPro?: boolean;
    mailSimpleStep?: number;
    /** The group of products that the steps show. */
    mailProdGrp?: string;
    /** Groups of products that somebody has opened or folded. The others follow the rule. */
    mailProdOpen?: Record<string, boolean>;
    /** Colleagues to add as a copy are on show in the last step. */
    mailCcOpen?: boolean;
    mailInfRange?: FollowerRange;
    mailInfMgr?: string;
    mailInfSort?: LineupSort;
    mailHistOpen?: boolean;
    mailPolished?: Polished | undefined;
  }
}

const KEY = "kvos_mail_pro";

/** Whether this device shows everything on one screen. Who has never chosen sees that. */
export function isWhole(): boolean {
  S.mailPro ??= device.text(KEY) !== "0";
  return S.mailPro;
}

export function showWhole(whole: boolean): void {
  S.mailPro = whole;
  device.setText(KEY, whole ? "1" : "0");
}

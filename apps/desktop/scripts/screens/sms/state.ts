import type { SmsKind } from "../../../../../contracts/sms-policy";
import type { SentSms, SmsHealth } from "../../../backend/commands-sending";
import { holdsDrafts } from "../../core/drafts";
import { S } from "../../core/store";
import type { Source } from "../../domain/sending/text-recipients";

declare module "../../core/store" {
  interface UiState {
    smsTab?: "send" | "log";
    /** The source shown at the left. */
    smsWho?: Source;
    smsText?: string;
    /** The text that left last. It stays in its field for the next ones. */
    smsSent?: string;
    /** Looked for in the list. */
    smsQ?: string;
    /** A number that is being typed, and whose it is. */
    smsPhone?: string;
    smsName?: string;
    /** Whether messages really leave, and what is left to pay for them. */
    smsHealth?: SmsHealth;
    smsLog?: SentSms[];
    /** What the server knows about text messages has been asked for. */
    smsBooted?: boolean;
  }
}

const DEFAULT_TEXT = "{{brand}} 담당자님, 코바리입니다.\n이번 달 라인업 자료를 메일로 보내드렸습니다.";

export const sourceShown = (): Source => S.smsWho ?? "crm";
export const textTemplate = (): string => S.smsText ?? DEFAULT_TEXT;

const isOwnText = (): boolean =>
  !!textTemplate().trim() && ![DEFAULT_TEXT, S.smsSent].includes(textTemplate());
holdsDrafts("메시지", () => isOwnText() || !!S.smsPhone?.trim() || !!S.smsDirect?.length);

export const SMS_KIND: Record<SmsKind, string> = { sms: "SMS 단문", lms: "LMS 장문" };

import { $, write } from "../../../../base/dom";
import { isRunning } from "../../../../core/once";

/** Under this name mails to many are on their way. */
export const MAIL_TO_MANY = "mail to many";
export const isMailSending = (): boolean => isRunning(MAIL_TO_MANY);

let progress = "";
export const progressNow = (): string => progress || "보내는 중…";

/** How far it has come, on the button that sends, whatever is drawn meanwhile. */
export function showProgress(text: string): void {
  progress = text;
  write($("#m-send-all [data-label]"), text);
}

import { AD_MARK } from "../../../../../contracts/mail-policy";
import type { MailboxItem } from "../../../backend/commands-sending";
import { messageOf } from "../../base/errors";
import { reasonOf } from "../../core/reason";
import { server, withoutNulls } from "../../core/server";

/** What the server puts before the subject of a mail to many is none of our words. */
export const withoutMark = (subject: string): string =>
  subject.startsWith(AD_MARK) ? subject.slice(AD_MARK.length).trimStart() : subject;

/** Why the company's mailbox cannot be asked at all; empty when it can. */
export function noMailbox(): string {
  const { client } = server;
  if (client?.connected && client.readMail) return "";
  return client?.connected
    ? "이 버전에서는 메일 읽기를 쓸 수 없어요 · 앱을 업데이트해 주세요"
    : "아직 서버에 연결되지 않았어요 · 구글 로그인 후 다시 눌러 주세요";
}

/** The newest letters of the company's mailbox. Some are written without a subject, and come without that field. */
export async function readMailbox(range: { days: number; limit: number }): Promise<MailboxItem[]> {
  const reply = await server.client?.readMail?.(range);
  return withoutNulls(reply?.items ?? []).map((item) => ({ ...item, subject: item.subject ?? "" }));
}

export function mailboxFailure(error: unknown): string {
  if (/permission|unauthorized|권한/i.test(messageOf(error)))
    return "메일 읽기 권한이 아직 승인되지 않았어요 (관리자 도메인 위임 확인)";
  return `메일을 읽지 못했어요 — ${reasonOf(error)}`;
}

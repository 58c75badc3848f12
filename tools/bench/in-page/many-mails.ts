/*
 * Fills the store with advertisers and mails that share their addresses, opens one conversation
 * and lets a caller focus a field or time the redraws. `show` has to run before the other two.
 */
import { $ } from "../../../apps/desktop/scripts/base/dom";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newRecord } from "../../../contracts/new-record";
import "../../../apps/desktop/scripts/screens/mail";
import { timeRedraws } from "./redraws";

const HOUR_MS = 3_600_000;
const EACH = 10;

/** Shows a conversation among so many, each with ten mails. */
export function show(count: number): void {
  DB.crm = Array.from({ length: count }, (_, at) =>
    newRecord("crm", { id: `b${at}`, brand: `보람상점 ${at}호점`, email: `hello${at}@boram.example` }),
  );
  const now = Date.now();
  // Newest first, an hour apart. Among 1,000 advertisers, `b7` gets mails 7, 1007, 2007 and so on,
  // so its conversation is scattered over the whole list.
  DB.mails = Array.from({ length: count * EACH }, (_, at) =>
    newRecord("mails", {
      id: `m${at}`,
      to: `hello${at % count}@boram.example`,
      brand: `보람상점 ${at % count}호점`,
      subject: "콘텐츠 제안",
      body: "안녕하세요. 제안을 보내드립니다.",
      at: new Date(now - at * HOUR_MS).toISOString(),
    }),
  );
  // `b7` exists only from a count of 8 upwards.
  Object.assign(S, { mailTab: "chat", mailTo: ["b7"], mailInbox: [], route: "mail" });
  render();
}

export const write = (where: "search" | "message"): void =>
  $(where === "search" ? "#m-q" : "#m-body")?.focus();

/** What the screen costs beside its own markup. */
export const redraws = () => timeRedraws(() => $("#view")?.innerHTML ?? "");

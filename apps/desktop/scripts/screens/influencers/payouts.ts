import type { Influencer } from "../../../../../contracts";
import { nowISO, parseD, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { findOrTell } from "../../core/records/missing";
import { change, type Outcome, saveText } from "../../core/records/save";
import { find } from "../../core/store";
import {
  contractLink,
  payeeIsBiz,
  payoutDone,
  payoutFreshSince,
  payoutWhen,
} from "../../domain/influencers/payouts";
import { payeeTag } from "../../pieces/influencers";
import { askOk } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

/**
 * `waiting` is said of a change that the server lacks: it goes out by itself, and nobody has to repeat it.
 */
export const sentText = (outcome: Outcome, success: string, waiting: string): string =>
  outcome === "waiting" ? waiting : saveText(outcome, success);

export const influencerName = ({ name }: Pick<Influencer, "name">): string => name || "이 사람";

/** Marks the payout of somebody as processed, or takes the mark back. */
export async function markPayoutDone(id: string, done: boolean): Promise<void> {
  const person = findOrTell("influencers", id);
  if (!person) return;
  const name = influencerName(person);
  // The one that the person has seen: another may arrive while they think.
  const submission = person.payoutAt || null;
  const sure = done
    ? await askOk(`${name} 정산을 처리 완료로 표시할까요?`, { ok: "처리 완료" })
    : await askOk(`${name} 정산의 처리 완료를 취소할까요?`, { ok: "취소하기", no: "그대로 두기" });
  if (!sure) return;
  const outcome = await change("influencers", id, (one) => {
    one.payoutDoneAt = done ? nowISO() : null;
    one.payoutDoneFor = done ? submission : null;
  });
  const isOverdue = done && outcome === "taken" && !payoutDone(find("influencers", id));
  const success = done ? "처리 완료로 표시했어요" : "처리 전으로 되돌렸어요";
  toast(
    isOverdue
      ? `${name} — 그 사이 정산 정보가 다시 와서 처리 전이에요`
      : sentText(
          outcome,
          `${name} — ${success}`,
          "아직 서버에 저장되지 않았어요 — 연결되면 자동으로 다시 보내요",
        ),
  );
}

export const contractButton = (link: string, label: string, hint = ""): Markup =>
  html`<a class="link" href="${link}" target="_blank" rel="noopener noreferrer" data-a="contract"${hint && html` title="${hint}"`}>${label}</a>`;

function submitted(person: Influencer): Markup {
  const when = payoutWhen(person.payoutAt);
  if (!when) return html`<span class="note">날짜 모름</span>`;
  const { day, rel, fresh } = when;
  // "3일 전" says by itself which year it was.
  const short = rel ? day.replace(/^\d+년 /, "") : day;
  return html`<span class="${fresh ? "strong" : "note"}">${short}${rel && html` <span class="note">${rel}</span>`}</span>`;
}

function processed(person: Influencer): Markup {
  const at = payoutDone(person) && payoutWhen(person.payoutDoneAt);
  if (!at)
    return html`<button type="button" class="btn sm" data-a="done" title="정산을 마쳤으면 눌러 주세요">처리 전</button>`;
  const date = new Date(at.ts);
  const year = date.getFullYear();
  const day = [year !== parseD(today()).getFullYear() && year, date.getMonth() + 1, date.getDate()];
  return html`<span class="tag ok" title="${at.full} 처리 완료 — 취소는 › 상세 창에서">✓ 처리 ${day.filter(Boolean).join("/")}</span>`;
}

/** Who is paid how, since when they wait, and whether it is done. */
export function payoutCell(person: Influencer): Markup {
  const when = payoutWhen(person.payoutAt);
  const link = contractLink(person);
  return html`<span class="inf-pay"${when && html` title="${when.full} 제출"`}>${payeeTag(person)}${submitted(person)}${processed(person)}${
    link
      ? contractButton(link, "계약서 ↗", "드라이브에서 계약서 열기")
      : html`<span class="note" title="계약서 링크가 없어요 — › 상세 창에서 드라이브 링크를 붙여 넣을 수 있어요">계약서 없음</span>`
  }</span>`;
}

const number = (count: number): Markup => html`<b>${count}</b>`;

/** What stands below the list of payouts, about everybody found. */
export function payoutSummary(people: readonly Influencer[]): Markup {
  const count = (test: (person: Influencer) => boolean): number => people.filter(test).length;
  const businesses = count(payeeIsBiz);
  const since = payoutFreshSince();
  const fresh = count(({ payoutAt }) => Date.parse(payoutAt ?? "") >= since);
  const open = count((person) => !payoutDone(person));
  return html`최근 제출이 위에 옵니다 · 개인 ${number(people.length - businesses)} · 사업자 ${number(businesses)}${
    fresh > 0 && html` · 최근 7일 ${number(fresh)}건`
  }${open > 0 && html` · 처리 전 ${number(open)}명`}${!open && people.length > 0 && " · 모두 처리 완료"}${
    businesses > 0 && " · 사업자는 세금계산서(부가세 10% 별도)를 받은 뒤 지급해요"
  }`;
}

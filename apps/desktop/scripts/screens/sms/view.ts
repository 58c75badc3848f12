import { formatPhone } from "../../../../../contracts/phone";
import { html, type Markup, nothing } from "../../base/html";
import { nf } from "../../base/numbers";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { NAMELESS, reach } from "../../domain/sending/text-recipients";
import { screenHead } from "../../ui/drawing/screen-head";
import { seg } from "../../ui/fields/segment";
import { emptyCard } from "../../ui/lists/empty";
import { longList } from "../../ui/lists/long-list";
import { gauge, messageCard } from "./message";
import { peopleCard } from "./people";

/** Whether messages leave, and the money left for them. */
function badge(): Markup {
  if (!server.client?.smsHealth) return html`<span class="tag">문자 발송 준비 중입니다</span>`;
  if (!S.smsHealth) return nothing;
  const { live, balance } = S.smsHealth;
  if (!live) return html`<span class="tag warn">문자 발송이 아직 연결되지 않았습니다</span>`;
  const left = balance?.balance ?? balance?.point;
  return left === undefined ? nothing : html`<span class="tag">잔액 ${nf(left)}원</span>`;
}

const sentAt = new Intl.DateTimeFormat("ko-KR", {
  month: "numeric",
  day: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

function log(): Markup {
  const sent = (S.smsLog ?? []).map((one, at) => ({ ...one, id: String(at) }));
  if (!sent.length) return emptyCard("아직 보낸 문자가 없어요");
  return html`<ul class="col">${longList(
    "sms log",
    sent,
    ({ id, name, phone, kind, ad, at, text }) => html`<li class="card pad" data-id="${id}">
      <div class="row"><b>${name && name !== NAMELESS ? name : formatPhone(phone)}</b><span class="tag ${kind === "lms" && "warn"}">${kind === "lms" ? "LMS" : "SMS"}</span>${
        ad && html`<span class="tag warn">광고</span>`
      }<span class="note right">${sentAt.format(new Date(at))}</span></div>
      <p class="lines sms-said">${text}</p><p class="note">${formatPhone(phone)}</p></li>`,
  )}</ul>`;
}

function sending(): Markup {
  const people = reach();
  return html`<section class="card smsg" id="sms-gauge" aria-label="길이와 비용">${gauge(people)}</section>
    <div class="sms-b" id="sms-board" data-own></div>
    <div class="split sms-s">${peopleCard(people)}${messageCard(people)}</div>`;
}

export function smsView(): Markup {
  const tab = S.smsTab ?? "send";
  const count = S.smsLog?.length;
  const tabs = [
    { k: "send", n: "보내기" },
    { k: "log", n: count ? `보낸 문자 ${nf(count)}` : "보낸 문자" },
  ];
  return html`${screenHead(
    "메시지",
    "문자를 골라 담고 한 번에 보냅니다. 보내면 고객관리에 자동으로 기록돼요.",
    html`<div class="row">${badge()}${seg("sms-tab", tabs, tab)}</div>`,
  )}
    ${tab === "log" ? log() : sending()}`;
}

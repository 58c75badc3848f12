import type { Brand } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { dotted, 조사 } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { S } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { mailCcNames } from "../../../domain/sending/sender";
import { STAGES } from "../../../domain/words";
import { tag } from "../../../pieces/tags";
import { screenHead } from "../../../ui/drawing/screen-head";
import { ccFaces, ccNames, ccStaff } from "../extras";
import { earlierLine, mailThreadBubblesHTML } from "../letters";
import { conversationList } from "../list";
import { recipientCard } from "../recipient-field";
import { recommended } from "../recommended";
import { mailSegHTML } from "../tabs";
import { mailThreadData } from "../thread";
import { historyPart } from "./history";
import { lineupPart } from "./lineup/builder";
import { materialsPart } from "./materials";
import { chosenBrands, countPeople } from "./people";
import { polishButton, polishedPart } from "./polish";
import { productsPart } from "./products";
import { proposalsPart } from "./proposals";
import { previewButton, sendButton } from "./send-button";
import { bulkDraft, bulkTemplates, bulkTemplateTools, freeChip, templateCaption } from "./text";

function head(): Markup {
  const about = [`참조 ${BRAND.mailCC}`, mailCcNames(), "발송하면 고객관리에 자동 기록됩니다"];
  const tools = html`<div class="row keep m-more"><button type="button" class="btn quiet" id="m-simple" data-a="simple" title="단계별로 따라가는 위저드로">간단히</button>${
    hooks.exportSheet &&
    html` <button type="button" class="btn quiet" id="m-csv" data-xp="mails">발송 이력 CSV</button>`
  }</div>
    ${mailSegHTML()}`;
  return screenHead("메일", html`발신 <b>${BRAND.mailSender}</b> · ${dotted(...about)}`, tools);
}

/** The only advertiser on the list; none when somebody else gets the mail too. */
export function singleBrand(): Brand | undefined {
  const [first, ...others] = chosenBrands();
  return others.length || S.mailDirect?.length ? undefined : first;
}

/** What was written to and fro with them before. */
function past(who: Brand): Markup {
  const entries = mailThreadData(who);
  if (!entries.length)
    return html`<section class="card pad row"><span class="grow note">${조사(who.brand, "와")} 주고받은 기록이 없어요</span> <button type="button" class="btn sm" data-a="sync" id="m-past-sync">지메일에서 받은 메일 가져오기</button></section>`;
  return html`<section class="card pad" data-id="${who.id}"><h2 class="part-t">${조사(who.brand, "와")}의 기록 <span class="sec-n">${entries.length}</span> ${tag(STAGES[who.stage] ?? STAGES.new)}</h2>
    <div class="talk vscroll m-past" id="m-talk" data-last="${entries.at(-1)?.id}">${earlierLine(who)}${mailThreadBubblesHTML(entries)}</div></section>`;
}

function templatePart(): Markup {
  const suits = recommended();
  return html`<section class="part"><h2 class="part-t"><span class="step-n">1</span>어떤 글로 보낼까요${
    suits &&
    html` <button type="button" class="link right" id="m-suits" data-a="recommended">${suits.name} 적용</button>`
  }</h2>
    <div class="chips">${freeChip()}${bulkTemplates()}${bulkTemplateTools()}</div>${templateCaption()}</section>`;
}

function wordsPart(): Markup {
  const { subject, body } = bulkDraft();
  return html`<section class="part"><h2 class="part-t"><span class="step-n">2</span>내용을 다듬어요</h2>
    <label class="lbl" for="m-sub">제목 <span class="note">{{brand}} 자동 치환</span></label>
    <input class="field" id="m-sub" value="${subject}" autocomplete="off">
    <label class="lbl" for="m-body">본문 <span class="note">브랜드명·프로그램·서명은 발송 시 자동으로 채워집니다</span></label>
    <textarea class="field area m-text" id="m-body">${body}</textarea></section>`;
}

const peoplePart = (): Markup =>
  html`<section class="part"><h2 class="part-t"><span class="step-n">3</span>함께 볼 사람 <span class="sec-n">${ccStaff().length}</span> <span class="note right one">${ccNames()}</span></h2>${ccFaces()}</section>`;

/** Everything about a mail to many on one screen. */
export function fullComposer(): Markup {
  // Chooses the text that suits them, before anything tells of it.
  bulkDraft();
  ccStaff();
  const who = singleBrand();
  return html`${head()}<div class="split m-many">${conversationList("bulk")}<div class="col m-desk">${who && past(who)}<div class="pair">
      <div class="card pad lead">${recipientCard(countPeople())}${templatePart()}${wordsPart()}${peoplePart()}${materialsPart()}${proposalsPart()}${polishedPart()}
        <footer class="stay-b">${polishButton()}${previewButton()}${sendButton()}</footer></div>
      <aside class="m-side"><div id="m-queue-board" data-own></div><div class="card pad">${productsPart()}${lineupPart()}${historyPart()}</div></aside></div></div></div>`;
}

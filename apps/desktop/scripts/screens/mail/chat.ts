import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { hooks } from "../../core/hooks";
import { isRunning } from "../../core/once";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { STAGES } from "../../domain/words";
import { tag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";
import { WHERE_LIST_IS } from "../../ui/drawing/where";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { emptyNote } from "../../ui/lists/empty";
import { mailChatSingle, type Partner } from "./conversations";
import { chatDraft, keepOrphans, takenFrom, writeChat } from "./draft";
import { ccFaces, ccNames, ccStaff, extraActions, fileChips } from "./extras";
import { MAIL_OF_CHAT, sendChat } from "./letter/send-chat";
import { earlierLine, keepNewest, letterActions, mailThreadBubblesHTML } from "./letters";
import { conversationList } from "./list";
import { mailTabsHTML } from "./tabs";
import { templateChips, templateTools } from "./templates";
import { mailThreadData } from "./thread";

const fold = (isOpen: boolean | undefined): string => (isOpen ? "▾" : "▸");

function tools(who: Partner): Markup {
  const { files, from } = chatDraft(who);
  const { mailChatTplOpen: hasTemplates, mailChatMore: hasMore } = S;
  const attached = files.length ? ` · 첨부 ${files.length}` : "";
  return html`<div class="m-tools"><div class="row">
      <button type="button" class="btn sm" id="m-tpl" data-a="templates" aria-expanded="${String(!!hasTemplates)}" title="템플릿으로 제목·본문 채우기">템플릿 ${fold(hasTemplates)}</button>
      <button type="button" class="btn sm" id="m-more" data-a="more" aria-expanded="${String(!!hasMore)}" title="담당자 참조·파일 첨부">참조 ${ccStaff().length}${attached} ${fold(hasMore)}</button></div>${
        hasTemplates && html`<div class="chips">${templateChips(from?.id)}${templateTools(from?.id)}</div>`
      }${
        hasMore &&
        html`<h3 class="part-t">담당자 참조 <span class="sec-n">${ccStaff().length}</span> <span class="note right one">${ccNames()}</span></h3>${ccFaces()}
      <h3 class="part-t">파일 첨부 <span class="sec-n">${files.length}</span> <button type="button" class="link right" id="m-file" data-a="file-on">＋ 파일</button></h3>${
        files.length > 0 && html`<div class="chips">${fileChips(files)}</div>`
      }`
      }</div>`;
}

function composer(who: Partner): Markup {
  const { subject, body } = chatDraft(who);
  const isSending = isRunning(MAIL_OF_CHAT);
  return html`${tools(who)}<div class="write">
      <input class="write-i strong" id="m-sub" placeholder="제목" aria-label="제목" value="${subject}" autocomplete="off">
      <div class="row keep top"><textarea class="write-i grow m-body" id="m-body" rows="1" placeholder="메시지 쓰기…" aria-label="메시지">${body}</textarea>
        <button type="button" class="send" id="m-send" data-a="send" title="보내기 (⌘Enter)" aria-label="보내기"${isSending && html` disabled aria-busy="true"`}>${icon("send")}</button></div></div>`;
}

const syncButton = (label: string): Markup =>
  html`<button type="button" class="btn" data-a="sync">${label}</button>`;

function thread(who: Partner): Markup {
  const entries = mailThreadData(who);
  return html`<section class="card pane" data-id="${who.id}">
    <header class="pane-h"><h2 class="sec-t one">${who.brand || who.email}</h2> <span class="sec-n">${entries.length}</span> ${tag(STAGES[who.stage] ?? STAGES.new)}</header>
    <div class="pane-b talk m-talk" id="m-talk" data-last="${entries.at(-1)?.id}">${
      entries.length
        ? html`${earlierLine(who)}${mailThreadBubblesHTML(entries)}`
        : emptyNote("아직 주고받은 기록이 없어요 — 아래에서 첫 메시지를 보내보세요", {
            button: syncButton("받은 메일 가져오기"),
          })
    }</div>${composer(who)}</section>`;
}

const nobody = (): Markup =>
  html`<section class="card pane no-print">${emptyNote(
    html`${WHERE_LIST_IS}에서 브랜드를 고르면 대화가 열려요`,
    {
      sign: "💬",
      about: html`주고받은 기록을 보면서 메신저처럼 답할 수 있어요.<br>여러 곳에 한 번에 뿌리려면 위의 <b>📨 대량발송</b> 탭을 쓰세요.`,
      button: syncButton("지메일에서 받은 메일 가져오기"),
    },
  )}</section>`;

/** Conversations: who one talks with at the left, the open thread with its answer at the right. */
export function chatMailHTML(): Markup {
  keepOrphans();
  const who = mailChatSingle();
  return html`${mailTabsHTML()}<div class="split mchat fills">${conversationList("chat")}${who ? thread(who) : nobody()}</div>`;
}

const chatFiles = () => S.mailChatDraft?.files ?? [];

const actions: Actions = {
  ...letterActions(() => {
    const who = mailChatSingle();
    return who ? mailThreadData(who) : [];
  }),
  ...extraActions(chatFiles),
  templates() {
    S.mailChatTplOpen = !S.mailChatTplOpen;
    render();
  },
  more() {
    S.mailChatMore = !S.mailChatMore;
    render();
  },
  template(id) {
    const who = mailChatSingle();
    const template = find("templates", id);
    if (!who || !template) return;
    writeChat(who, takenFrom(template), { takesBack: true });
    render();
    toast(`${template.name} 템플릿을 적용했어요`);
  },
  "template-edit": () => hooks.tplEditModal?.(S.mailChatDraft?.from?.id),
  "template-new": () => hooks.tplEditModal?.(),
  send: () => void sendChat(),
};

export function wireChat(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  keepNewest(view, signal);
  const who = mailChatSingle();
  const subject = $<HTMLInputElement>("#m-sub", view);
  const body = $<HTMLTextAreaElement>("#m-body", view);
  if (!who || !subject || !body) return;
  const keep = (): void => void Object.assign(chatDraft(who), { subject: subject.value, body: body.value });
  for (const field of [subject, body]) field.addEventListener("input", keep, { signal });
  subject.addEventListener("keydown", (event) => imeEnter(event) && body.focus(), { signal });
  body.addEventListener(
    "keydown",
    (event) => {
      // By the key's place: in the middle of a syllable it has another name. The field holds that syllable already.
      if (!event.code.endsWith("Enter") || !(event.metaKey || event.ctrlKey)) return;
      event.preventDefault();
      keep();
      void sendChat();
    },
    { signal },
  );
}

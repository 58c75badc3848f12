import type { ChatMessage } from "../../../backend/commands-chat";
import { dayOf } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup, nothing, safeHref, safePicture } from "../../base/html";
import { may } from "../../core/access";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";
import { detectIntent, type Suggestion } from "../../domain/intent/detect";
import { emptyNote } from "../../ui/lists/empty";
import { slkPaint } from "./frame";
import { placeNow, SLK } from "./state";
import { slkDayLabel, slkEmoji, slkHue, slkText, slkTime } from "./text";

/** Messages that follow each other this closely need their author's name once. */
const FOLDS_MS = 300_000;
const NAME = 18;
const HINT = 80;

/** A person's picture, or the first letter of the name on a colour of its own. */
export function chatFace({ name, avatar }: { name: string; avatar?: string }): Markup {
  const picture = safePicture(avatar);
  const hue = slkHue(name);
  const look = picture
    ? `url("${picture}")`
    : `linear-gradient(140deg,hsl(${hue} 58% 56%),hsl(${(hue + 38) % 360} 62% 45%))`;
  return html`<span class="av" style="background-image:${look}" aria-hidden="true">${picture ? "" : name.slice(0, 1) || "?"}</span>`;
}

/** What a message asks for, where the person may make it. */
export function suggestionIn({ text }: ChatMessage): Suggestion | undefined {
  const found = detectIntent(text);
  return found?.kind === "crm" && !may("create", "crm") ? undefined : found;
}

function suggestion(message: ChatMessage): Markup | false {
  const found = suggestionIn(message);
  if (!found) return false;
  const { icon: sign, name, label } = found;
  return html`<button type="button" class="btn sm" data-a="suggest" title="${name || message.text.slice(0, HINT)}">${sign} ${name.slice(0, NAME) || label}</button>`;
}

function file({ name, url }: { name: string; url?: string }): Markup {
  const href = safeHref(url);
  // A file that was deleted has no name any more.
  const text = `📎 ${name || "파일"}`;
  return href
    ? html`<a class="tag" href="${href}" target="_blank" rel="noopener">${text}</a>`
    : html`<span class="tag">${text}</span>`;
}

function below(message: ChatMessage): Markup {
  const { reactions = [], files = [], replies = 0 } = message;
  const parts = [
    ...reactions.map(({ n, c }) => html`<span class="tag">${slkEmoji(n)} ${c}</span>`),
    ...files.map(file),
    replies > 0 &&
      !SLK.thread &&
      html`<button type="button" class="link" data-a="thread">답글 ${replies}개 보기</button>`,
    suggestion(message),
  ].filter((one) => !!one);
  return parts.length ? html`<div class="row slk-more">${parts}</div>` : nothing;
}

function row(message: ChatMessage, folds: boolean, ownName: string): Markup {
  const { ts, text, name, bot, at } = message;
  const isPending = [...SLK.sending.values()].flat().some(({ shown }) => shown === message);
  const head = html`<div class="row keep note"><b class="slk-who one">${name}</b>${bot && html`<span class="tag">앱</span>`}<span>${isPending ? "보내는 중…" : slkTime(at)}</span></div>`;
  return html`<div class="slk-msg ${isPending && "dim"}" data-id="${ts}">${folds ? html`<span></span>` : chatFace(message)}
    <div>${!folds && head}${!!text && html`<div class="lines">${slkText(text, ownName)}</div>`}${!isPending && below(message)}</div></div>`;
}

/** The messages of the place on show, with the days between them. */
function conversation(messages: readonly ChatMessage[]): Markup {
  const ownName = S.me ? staffOf(S.me).name : "";
  return html`${messages.map((message, at) => {
    const before = messages[at - 1];
    const isNewDay = dayOf(message.at) !== dayOf(before?.at ?? "");
    const since = Date.parse(message.at) - Date.parse(before?.at ?? "");
    const folds = !isNewDay && !!message.user && message.user === before?.user && since < FOLDS_MS;
    return html`${isNewDay && html`<span class="talk-d">${slkDayLabel(new Date(message.at))}</span>`}${row(message, folds, ownName)}`;
  })}`;
}

/** What stands in a place: what the server told, and what is on its way there. */
export const messagesNow = (): ChatMessage[] => {
  const onWay = SLK.sending.get(placeNow()) ?? [];
  return [...(SLK.msgCache.get(placeNow())?.v ?? []), ...onWay.map(({ shown }) => shown)];
};

export function slkRender(): void {
  const messages = messagesNow();
  const back = html`<button type="button" class="btn" data-a="leave-thread">← 채널로 돌아가기 <span class="note">답글 ${Math.max(0, messages.length - 1)}개</span></button>`;
  const content = messages.length ? conversation(messages) : emptyNote("아직 대화가 없어요");
  slkPaint(html`<div class="talk">${SLK.thread && back}${content}</div>`, { chans: true, input: true });
  const area = $("#slk-bd");
  if (area) area.scrollTop = area.scrollHeight;
}

import { $, fill } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { reasonOf } from "../../core/reason";
import { pxAsk } from "./ask";
import { PX } from "./state";

/** The conversation stands on the screen alone. */
function bubble(who: "me" | "px", content: Markup | string): HTMLElement {
  const element = document.createElement("div");
  element.className = `px-msg ${who}`;
  fill(element, html`${content}`);
  const place = $("#px-bd");
  place?.append(element);
  if (place) place.scrollTop = place.scrollHeight;
  return element;
}

function thinking(): HTMLElement {
  const element = bubble("px", html`<span class="dots"><i></i><i></i><i></i></span>`);
  element.classList.add("think");
  element.ariaLabel = "생각하는 중";
  return element;
}

const pxGreet = (): void =>
  void bubble("px", '안녕하세요. 오늘 상황이 궁금하시면 "오늘 뭐가 급해?" 라고 물어보세요.');

/** Begins anew. An answer still on its way belongs to what is gone. */
export function startConversation(): void {
  PX.busy = false;
  fill($("#px-bd"), nothing);
  pxGreet();
}

export async function send(): Promise<void> {
  const field = $<HTMLTextAreaElement>("#px-in");
  const text = field?.value.trim();
  if (!field || !text || PX.busy) return;
  PX.busy = true;
  bubble("me", text);
  field.value = "";
  // Now and not with the answer: by then the person may be writing elsewhere.
  field.focus();
  const waiting = thinking();
  const answer = await pxAsk(text).catch((error) => {
    console.warn("[픽셈]", error);
    return `지금은 답할 수 없어요.\n(${reasonOf(error)})`;
  });
  if (!waiting.isConnected) return;
  waiting.remove();
  bubble("px", answer);
  PX.busy = false;
}

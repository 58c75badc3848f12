import type { CheckItem } from "../../../../../contracts";
import { fill } from "../../base/dom";
import { html } from "../../base/html";
import { hooks } from "../../core/hooks";
import { reasonOf } from "../../core/reason";
import { wireActions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";

const SYSTEM = "너는 한국어 문장을 간결하게 다듬는 편집자다. 설명 없이 결과만 답한다.";

const question = (items: readonly CheckItem[]): string =>
  [
    "아래는 업무 체크리스트다. 각 줄의 오타를 고치고 표현을 간결한 명사형으로 다듬어라.",
    "규칙:",
    `- 줄 개수와 순서를 절대 바꾸지 마라. ${items.length}줄 그대로 답하라.`,
    "- 없는 내용을 지어내지 마라. 뜻을 바꾸지 마라.",
    '- "번호. 내용" 형식으로만 답하고 다른 말은 붙이지 마라.',
    "",
    ...items.map(({ t }, at) => `${at + 1}. ${t}`),
  ].join("\n");

/** The new text of each item by its number: an answer in another order still finds its items. */
export function readAnswer(answer: string, count: number): Map<number, string> {
  const texts = new Map<number, string>();
  for (const line of answer.split("\n")) {
    const [, number, text = ""] = /^\s*(\d+)[.)]\s+(.*)$/.exec(line) ?? [];
    const at = Number(number);
    if (at >= 1 && at <= count) texts.set(at, text.trim());
  }
  return texts;
}

/**
 * Lets the assistant correct the open items, and shows old and new in place of the list: a sheet of its own would
 * throw away what the person has typed. `paint` puts the list back.
 */
export async function tidySubs(
  subs: CheckItem[],
  list: HTMLElement | null,
  paint: () => void,
): Promise<void> {
  const open = subs.filter(({ done }) => !done);
  if (!open.length) return toast("정리할 항목이 없어요");
  if (!hooks.pxRaw) return toast("픽셈이 준비되지 않았어요");
  let answer = "";
  try {
    answer = await hooks.pxRaw(question(open), SYSTEM);
  } catch (error) {
    return toast(reasonOf(error, "정리에 실패했어요"));
  }
  const texts = readAnswer(answer, open.length);
  const changes = open.flatMap((item, at) => {
    const text = texts.get(at + 1);
    return text && text !== item.t.trim() ? [{ item, text }] : [];
  });
  if (!changes.length) return toast("이미 잘 정리돼 있어요");

  fill(
    list,
    html`<div id="tm-tidy"><p class="note">바뀐 ${changes.length}줄 · 적용을 눌러야 반영돼요</p>
      <ul class="checks">${changes.map(({ item, text }) => html`<li class="check"><s class="note">${item.t}</s> → <b>${text}</b></li>`)}</ul>
      <div class="row checks"><button type="button" class="btn sm" data-a="tidy-no">취소</button><button type="button" class="btn sm pri" data-a="tidy-ok">적용</button></div></div>`,
  );
  wireActions(list?.firstElementChild as HTMLElement | null, {
    "tidy-no": paint,
    "tidy-ok"() {
      for (const { item, text } of changes) item.t = text;
      paint();
      toast(`${changes.length}줄 정리했어요 · 저장을 눌러야 남아요`);
    },
  });
}

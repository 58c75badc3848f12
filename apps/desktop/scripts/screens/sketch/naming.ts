import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { hooks } from "../../core/hooks";
import { reasonOf } from "../../core/reason";
import { fixTypo } from "../../domain/intent/shorthand";
import { pickName } from "../../domain/sketches/names";
import { icon } from "../../ui/drawing/icons";
import { escapeTaken } from "../../ui/layers/escape";

/** How the assistant is asked for a name. */
export interface NameQuestion {
  /** What is to be named, before the rules. */
  lead: string;
  rules: readonly string[];
  /** Answers as they should look: what is to be named, and the two lines. */
  examples: readonly { parts: readonly string[]; core: string; name: string }[];
  /** Stands above the parts: "메모", "업무". */
  heading: string;
  system: string;
  /** Said when the assistant failed without a reason. */
  failed: string;
}

const list = (heading: string, parts: readonly string[]): string =>
  `${heading}:\n${parts.map((part) => `- ${part}`).join("\n")}`;

function questionOf(about: NameQuestion, parts: readonly string[], proposed: readonly string[]): string {
  const { lead, rules, examples, heading } = about;
  const all = [
    ...rules,
    ...(proposed.length ? [`이미 나온 이름과 다르게 짓는다: ${proposed.join(", ")}`] : []),
  ];
  return [
    lead,
    "정확히 두 줄로만 답한다.\n한마디: 결국 무엇을 하는 일인지 한 문장\n이름: 그 문장을 줄인 이름",
    `이름 규칙\n${all.map((rule) => `- ${rule}`).join("\n")}`,
    ...examples.map(
      (example, at) =>
        `예시 ${at + 1}\n${list(heading, example.parts)}\n한마디: ${example.core}\n이름: ${example.name}`,
    ),
    `여기부터가 진짜 ${heading}다. 예시에 나온 낱말은 쓰지 않는다.`,
    list(heading, parts.map((part) => fixTypo(part).trim()).filter(Boolean)),
  ].join("\n\n");
}

/** The field for a name that the assistant proposes, with what it is doing beside the heading. */
export const nameField = (label: string, name: string, example: string): Markup => html`
  <div class="row"><label class="lbl grow" for="sk-name">${label}</label><span class="note sk-state" role="status"></span></div>
  <div class="row keep"><input class="field grow" id="sk-name" name="name" maxlength="200" autocomplete="off" value="${name}" placeholder="${example}" data-focus>
    <button type="button" class="btn" data-rename title="픽셈이 다른 이름으로 지어줘요">${icon("refresh-cw", "s")}다시 짓기</button></div>`;

/**
 * Asks the assistant for a name, now and whenever the person wants another. It may take its time: what they have typed
 * meanwhile stays, and an answer that comes after its dialog has gone is dropped.
 */
export function wireNaming(sheet: HTMLElement, about: NameQuestion, parts: readonly string[]): void {
  const field = $<HTMLInputElement>("#sk-name", sheet);
  const button = $<HTMLButtonElement>("[data-rename]", sheet);
  const state = $(".sk-state", sheet);
  const proposed: string[] = [];
  let typed = false;
  field?.addEventListener("input", () => {
    typed = true;
  });

  const ask = async (): Promise<string> => {
    if (!hooks.pxRaw) throw new Error("픽셈이 꺼져 있어요");
    const name = pickName(await hooks.pxRaw(questionOf(about, parts, proposed), about.system));
    if (!name) throw new Error("빈 답이 왔어요");
    return name;
  };
  const round = async (): Promise<void> => {
    if (!field || !button) return;
    typed = false;
    button.disabled = true;
    button.classList.add("spins");
    write(state, "픽셈이 짓는 중…");
    try {
      const name = await ask();
      proposed.push(name);
      if (!typed) field.value = name;
      write(state, "마음에 안 들면 고치거나 다시 지어보세요");
    } catch (error) {
      write(state, `${reasonOf(error, about.failed)} · 직접 적어주세요`);
    }
    button.disabled = false;
    button.classList.remove("spins");
    const now = document.activeElement;
    const isFree = now === field || now === button || !now || now === document.body;
    if (!sheet.isConnected || typed || escapeTaken() || !isFree) return;
    field.focus({ preventScroll: true });
    field.select();
  };
  button?.addEventListener("click", () => void round());
  void round();
}

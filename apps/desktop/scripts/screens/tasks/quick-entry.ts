import { $ } from "../../base/dom";
import { dotted, imeEnter } from "../../base/korean";
import { staffOf } from "../../core/people";
import { saveText } from "../../core/save";
import { find, S } from "../../core/store";
import { type ParsedLine, parseWhen } from "../../domain/tasks/parse-when";
import { addTyped, requestText } from "../../domain/tasks/typed";
import { askPick } from "../../ui/ask";
import { toast } from "../../ui/toast";
import { taskReqModal } from "./request-dialog";

type Mode = "mine" | "with" | "ask";

/** Someone is named, but not what part they have in it. */
function askMode({ text, who }: ParsedLine): Promise<Mode | null> {
  const { name } = staffOf(who);
  return askPick<Mode>(
    `「${text}」 — 어떤 일인가요?`,
    [
      { value: "mine", label: "내 업무예요", desc: "적은 그대로 내 할 일로 넣습니다" },
      { value: "with", label: `${name}님과 함께`, desc: "둘 다 담당자가 됩니다" },
      { value: "ask", label: `${name}님께 요청`, desc: `${name}님이 수락하면 그분 업무가 됩니다` },
    ],
    { desc: `${name}님 이름이 들어 있어요. 이름 뒤에 「에게」 를 붙이면 바로 요청으로 갑니다.` },
  );
}

async function insert(line: ParsedLine, mode: Mode): Promise<void> {
  const { who, crm, label } = line;
  const partner = mode === "with" ? who : null;
  const project = find("projects", S.proj);
  const outcome = await addTyped(line, { partner, proj: project?.id });
  const news = [
    project && `${project.title}에 추가`,
    crm && `${find("crm", crm)?.brand} 카드에 연결`,
    partner && `${staffOf(partner).name}님과 함께`,
    label,
  ];
  toast(saveText(outcome, dotted(...news)));
}

async function take(entry: HTMLInputElement): Promise<void> {
  const typed = entry.value.trim();
  if (!typed) return;
  const line = parseWhen(typed);
  const mode = line.whoMode === "unsure" ? await askMode(line) : (line.whoMode ?? "mine");
  if (!mode) return;
  const useUp = (): HTMLInputElement => {
    // A redraw meanwhile has put another field in the place of this one.
    const field = $<HTMLInputElement>("#qa") ?? entry;
    if (field.value.trim() === typed) field.value = "";
    return field;
  };
  if (mode === "ask" && line.who) {
    taskReqModal({ to: line.who, text: requestText(line), due: line.due }, "", useUp);
  } else {
    useUp().focus();
    await insert(line, mode);
  }
}

export function wireQuickEntry(view: HTMLElement, signal: AbortSignal): void {
  const entry = $<HTMLInputElement>("#qa", view);
  entry?.addEventListener(
    "keydown",
    (event) => {
      if (imeEnter(event) && !event.repeat) void take(entry);
    },
    { signal },
  );
}

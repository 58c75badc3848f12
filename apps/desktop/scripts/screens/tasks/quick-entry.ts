import { $ } from "../../base/dom";
import { dotted, imeEnter } from "../../base/korean";
import { holdsDrafts } from "../../core/drafts";
import type { TaskPreset } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { saveText } from "../../core/records/save";
import { find, S } from "../../core/store";
import { type ParsedLine, parseWhen } from "../../domain/tasks/parse-when";
import { addTyped, requestText } from "../../domain/tasks/typed";
import { leftMeanwhile } from "../../domain/team/people";
import { askPick } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { taskReqModal } from "./request-dialog";

type Mode = "mine" | "with" | "ask";

const fieldOnScreen = () => $<HTMLInputElement>("#qa");

export const typedLine = (): string => S.taskLine?.trim() ?? "";
holdsDrafts("업무", () => !!typedLine());

function put(text: string): void {
  S.taskLine = text;
  const field = fieldOnScreen();
  if (field) field.value = text;
}

/** What was typed has become something. */
export const useUpLine = (): void => put("");

/** What the dialog takes over from the line: the days, the time and the kind it names, and its words as they were typed. */
export function linePreset(): TaskPreset {
  const text = typedLine();
  const { start, due, time, kind } = parseWhen(text);
  return { text, time, kind, ...(due && { start, due }) };
}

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

async function insert(typed: string, line: ParsedLine, mode: Mode): Promise<void> {
  const { who, crm, label } = line;
  const partner = mode === "with" ? who : null;
  // Nobody has to write a line twice that was not taken.
  const giveBack = (): void => {
    if (!typedLine()) put(typed);
  };
  const left = await leftMeanwhile([partner]);
  if (left) {
    giveBack();
    toast(left);
    return;
  }
  const outcome = await addTyped(line, partner);
  const news = [
    crm && `${find("crm", crm)?.brand} 카드에 연결`,
    partner && `${staffOf(partner).name}님과 함께`,
    label,
  ];
  if (outcome === "refused") giveBack();
  toast(saveText(outcome, dotted(...news)));
}

async function take(): Promise<void> {
  const typed = typedLine();
  if (!typed) return;
  const line = parseWhen(typed);
  const mode = line.whoMode === "unsure" ? await askMode(line) : (line.whoMode ?? "mine");
  if (!mode) return;
  // What was written meanwhile stays.
  const useUp = (): void => {
    if (typedLine() === typed) useUpLine();
  };
  if (mode === "ask" && line.who) {
    taskReqModal({ to: line.who, text: requestText(line), due: line.due }, "", useUp);
  } else {
    useUp();
    fieldOnScreen()?.focus();
    await insert(typed, line, mode);
  }
}

export function wireQuickEntry(view: HTMLElement, signal: AbortSignal): void {
  const entry = $<HTMLInputElement>("#qa", view);
  entry?.addEventListener(
    "input",
    () => {
      S.taskLine = entry.value;
    },
    { signal },
  );
  entry?.addEventListener(
    "keydown",
    (event) => {
      if (imeEnter(event) && !event.repeat) void take();
    },
    { signal },
  );
}

import type { Staff } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { dotted, imeEnter } from "../../base/korean";
import { holdsDrafts } from "../../core/drafts";
import { saveText } from "../../core/records/save";
import { DB, S } from "../../core/store";
import { parseWhen } from "../../domain/tasks/parse-when";
import { sendRequest } from "../../domain/tasks/requests";
import { addTyped, requestText } from "../../domain/tasks/typed";
import { leftMeanwhile } from "../../domain/team/people";
import { askDate } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import type { QuickField } from "./state";

export const colleagues = (): Staff[] => DB.staff.filter(({ id }) => id !== S.me);
/** Whom the next request is for; nobody while none is chosen, or when they have left. */
export const recipient = (): Staff | undefined => colleagues().find(({ id }) => id === S.qwTo);

const fieldOf = (id: QuickField) => $<HTMLInputElement>(`#${id}`);
/** Also where the person has gone to another screen while being asked for a day. */
const typedIn = (id: QuickField): string => S.qwTyped?.[id]?.trim() ?? "";

holdsDrafts("홈", () => Object.values(S.qwTyped ?? {}).some((text) => text.trim()));

function put(id: QuickField, text: string): void {
  S.qwTyped = { ...S.qwTyped, [id]: text };
  const field = fieldOf(id);
  if (field) field.value = text;
}

/** The line has become something. What was written meanwhile stays. */
function useUp(id: QuickField, typed: string): void {
  if (typedIn(id) === typed) put(id, "");
  fieldOf(id)?.focus();
}

/** Nobody has to write a line twice that was not taken. */
function giveBack(id: QuickField, typed: string): void {
  if (!S.qwTyped?.[id]) put(id, typed);
}

export async function addOwnTask(): Promise<void> {
  const typed = typedIn("qw-t");
  if (!typed) return;
  const line = parseWhen(typed);
  useUp("qw-t", typed);
  const outcome = await addTyped(line);
  if (outcome === "refused") giveBack("qw-t", typed);
  toast(saveText(outcome, dotted("추가했어요", line.label)));
}

export async function askColleague(): Promise<void> {
  const to = recipient();
  if (!to) {
    toast("누구에게 요청할지 골라주세요");
    return;
  }
  const typed = typedIn("qw-r");
  if (!typed) return;
  const line = parseWhen(typed);
  const text = requestText(line);
  const day =
    line.due ??
    (await askDate("언제까지 해드릴까요?", { desc: `${to.name}님에게 · ${text}`, ok: "요청 보내기" }));
  if (day === null) return;
  const due = day || null;
  useUp("qw-r", typed);
  const left = await leftMeanwhile([to.id]);
  if (left) {
    giveBack("qw-r", typed);
    toast(left);
    return;
  }
  const outcome = await sendRequest({ to: to.id, text, due });
  if (outcome === "refused") giveBack("qw-r", typed);
  toast(saveText(outcome, dotted(`${to.name}님에게 요청했어요`, due && `${due} 까지`)));
}

export function wireHomeEntry(view: HTMLElement, signal: AbortSignal): void {
  const sends: Record<QuickField, () => Promise<void>> = { "qw-t": addOwnTask, "qw-r": askColleague };
  for (const [id, send] of Object.entries(sends) as [QuickField, () => Promise<void>][]) {
    const field = $<HTMLInputElement>(`#${id}`, view);
    field?.addEventListener(
      "input",
      () => {
        S.qwTyped = { ...S.qwTyped, [id]: field.value };
      },
      { signal },
    );
    field?.addEventListener(
      "keydown",
      (event) => {
        if (imeEnter(event) && !event.repeat) void send();
      },
      { signal },
    );
  }
}

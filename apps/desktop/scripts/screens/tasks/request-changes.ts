import type { FileRecord, TaskRequest } from "../../../../../contracts";
import { worstOf } from "../../../backend/outcome";
import { nowISO } from "../../base/dates";
import { dotted } from "../../base/korean";
import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { change, changeEach, delMsg, remove, saveText } from "../../core/records/save";
import { find, S } from "../../core/store";
import { keepLateWords } from "../../core/trash/late-words";
import { syncTaskToGCal } from "../../domain/calendar";
import { linkFile } from "../../domain/files/links";
import { parseWhen } from "../../domain/tasks/parse-when";
import { tellChat } from "../../domain/tasks/request-card";
import { isMyOpen, isMyTurn, isUnanswerable, reqFilesOf } from "../../domain/tasks/requests";
import { newTask } from "../../domain/tasks/task";
import { askText } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

const ANSWERED = "그 사이 답했거나 거둔 요청이에요";

/** A request that the present person may still answer, as it is now. */
function toAnswer(id: string): TaskRequest | undefined {
  const request = findOrTell("taskreqs", id);
  return request && isMyTurn(request) ? request : undefined;
}

const tellAsker = ({ by }: TaskRequest, title: string, desc: string): void => {
  if (by) pushNote(by, { title, desc, go: "tasks", kind: "req" });
};

/** The one who was asked takes the work over: the request becomes a task of theirs, files and all. */
export async function taskReqAccept(id: string): Promise<void> {
  // The asker may have changed it since this page read it, and the task gets what is wanted now.
  await lookAgain({ taskreqs: [id] });
  const request = toAnswer(id);
  if (!request) return;
  const { by, text, due, proj, prio, memo } = request;
  const task = newTask({
    text,
    by,
    start: due,
    due,
    proj,
    prio: prio || "normal",
    memo,
    crm: parseWhen(text).crm,
    fromReq: id,
  });
  const files = reqFilesOf(id).map((file) => file.id);
  const outcomes = await changeEach((step) => {
    step.add("tasks", task);
    step.change(
      "taskreqs",
      id,
      (one) => void Object.assign(one, { status: "ok", okAt: nowISO(), taskId: task.id }),
    );
    if (files.length)
      step.change("files", files, (file) => {
        file.taskreq = null;
        linkFile(file, { task: task.id });
      });
  });
  // Taken back, or answered on another device: then there is nothing to do either.
  if (outcomes.taskreqs === "refused") void remove("tasks", task.id);
  if (outcomes.taskreqs === "refused" || outcomes.tasks === "refused") return;
  void syncTaskToGCal(task);
  const answered = find("taskreqs", id) ?? request;
  tellAsker(answered, `요청 수락됨 · ${text}`, `${staffOf(S.me).name}님이 수락했어요`);
  void tellChat(answered, "ok");
  // A file that was refused says so itself.
  const done = "업무로 등록했어요";
  toast(saveText(worstOf(Object.values(outcomes)), done, done));
}

export async function taskReqReject(id: string): Promise<void> {
  const shown = structuredClone(toAnswer(id));
  if (!shown) return;
  const reason = await askText("거절 이유", "", {
    ph: "예: 이번 주는 촬영이라 어려워요",
    ok: "거절",
    allowEmpty: true,
  });
  if (reason === null) return;
  await lookAgain({ taskreqs: [id] });
  const now = find("taskreqs", id);
  if (!now || !isMyTurn(now)) return keepLateWords("taskreqs", now ?? shown, "reject", reason, ANSWERED);
  const outcome = await change(
    "taskreqs",
    id,
    (one) => void Object.assign(one, { status: "no", reject: reason.trim(), okAt: nowISO() }),
  );
  const request = find("taskreqs", id);
  if (outcome === "refused" || !request) return;
  const desc = dotted(`${staffOf(S.me).name}님`, reason);
  tellAsker(request, `요청 거절됨 · ${request.text}`, desc);
  void tellChat(request, "no");
  toast(saveText(outcome, "거절했습니다"));
}

/** The sender takes a request back, or a PM for them. Its files stay in the file box. */
export async function taskReqCancel(id: string): Promise<void> {
  const isOpen = (): boolean => {
    const request = find("taskreqs", id);
    return !!request && (isMyOpen(request) || isUnanswerable(request));
  };
  if (!isOpen()) return;
  // Its files stay with it when it has been answered since.
  await lookAgain({ taskreqs: [id] });
  if (!isOpen()) {
    toast(ANSWERED);
    return;
  }
  const unlinked = await Promise.all(reqFilesOf(id).map((file) => linkReqFile(file, null)));
  const outcome = await remove("taskreqs", id);
  const failed = [
    ...(unlinked.every(Boolean) ? [] : ["files"]),
    ...(outcome === "taken" ? [] : ["taskreqs"]),
  ];
  toast(delMsg(failed, "요청을 거뒀어요"));
}

/** Links a file to a request, or to none. True when the server took it. */
export const linkReqFile = async (
  { id }: Pick<FileRecord, "id">,
  requestId: string | null,
): Promise<boolean> => {
  const outcome = await change("files", id, (file) => {
    file.taskreq = requestId;
  });
  return outcome === "taken";
};

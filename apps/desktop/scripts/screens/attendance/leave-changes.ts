import type { Leave } from "../../../../../contracts";
import { same } from "../../../backend/merge";
import { nowISO } from "../../base/dates";
import { dotted } from "../../base/korean";
import { pushNote } from "../../core/notes";
import { personName, politeName, staffOf } from "../../core/people";
import { findOrTell, missingText, OTHERWISE } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { claim, remove, saveText, stands } from "../../core/records/save";
import { find, S } from "../../core/store";
import { keepLateWords } from "../../core/trash/late-words";
import {
  lookAtDeciders,
  lvChangeMyTurn,
  lvChangeNotify,
  lvFirstStep,
  lvMayAskOff,
  lvMayDrop,
  lvMyTurn,
  lvNotify,
  lvStatus,
} from "../../domain/team/leave";
import { askDel, askText } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { leaveText, periodText, shortText } from "./leave-words";

const tellPerson = ({ staff }: Leave, title: string, desc: string): void =>
  pushNote(staff, { title, desc, go: "roster" });

type Test = (leave: Leave) => boolean;

/** The leave as it is now, when the present person may still do this with it. */
function allowed(id: string, test: Test): Leave | undefined {
  const leave = findOrTell("leaves", id);
  return leave && test(leave) ? leave : undefined;
}

/** The same after a question: whoever answered it hears why nothing comes of the answer. */
function stillAllowed(id: string, test: Test): Leave | undefined {
  const leave = findOrTell("leaves", id);
  if (!leave || test(leave)) return leave;
  toast(OTHERWISE);
  return undefined;
}

/** The same for an answer in words, which stay when they come too late. */
async function allowedWith(words: string, shown: Leave, test: Test): Promise<Leave | undefined> {
  await Promise.all([lookAgain({ leaves: [shown.id] }), lookAtDeciders(shown.staff)]);
  const leave = find("leaves", shown.id);
  if (leave && test(leave)) return leave;
  keepLateWords("leaves", leave ?? shown, "reject", words, leave ? OTHERWISE : missingText("leaves"));
  return undefined;
}

/** Which steps were taken, and by whom. When is for the server to say. */
const stepsOf = ({ status, ok1By, okBy, change }: Leave): unknown[] => [
  status,
  ok1By,
  okBy,
  ...[change?.status, change?.by, change?.ok1By],
];

/** Decides on a leave that still waits for it, and says what became of that. True when the decision stands. */
async function decide(id: string, test: Test, decision: Partial<Leave>, done: string): Promise<boolean> {
  // A second decision, and a former head's, the server refuses as a matter of rights: that tells nobody what has happened.
  await Promise.all([lookAgain({ leaves: [id] }), lookAtDeciders(find("leaves", id)?.staff ?? "")]);
  let isSent = false;
  const outcome = await claim("leaves", id, (leave) => {
    const waits = test(leave);
    if (waits) Object.assign(leave, decision);
    // Asked again, as the answer was lost: the server has this very decision already.
    const isOwn = isSent && same(stepsOf(leave), stepsOf({ ...leave, ...decision }));
    isSent ||= waits;
    return waits || isOwn;
  });
  toast(outcome === "late" ? OTHERWISE : saveText(outcome, done));
  return outcome !== "late" && stands(outcome);
}

const askReason = (title: string, desc: string, ph: string): Promise<string | null> =>
  askText(title, "", {
    desc: `${desc}\n사유는 신청자에게 그대로 전달돼요`,
    ph,
    ok: "반려",
    allowEmpty: true,
  });

const FIRST_PASSED = "1차 승인했어요 · 대표 결재로 넘어갔어요";
const passedBy = (): string => `${staffOf(S.me).name}님이 1차 승인했어요`;

export async function acceptLeave(id: string): Promise<void> {
  const leave = allowed(id, lvMyTurn);
  if (!leave) return;
  const name = personName(leave.staff);
  const what = leaveText(leave);
  const isFirst = lvStatus(leave) === "wait1";
  const decision: Partial<Leave> = isFirst
    ? { status: "wait2", ok1By: S.me, ok1At: nowISO() }
    : { status: "ok", okBy: S.me, okAt: nowISO() };
  const done = isFirst ? FIRST_PASSED : `${politeName(leave.staff)} 연차를 수락했어요`;
  if (!(await decide(id, lvMyTurn, decision, done))) return;
  if (isFirst) {
    lvNotify({ ...leave, ...decision }, `연차 2차 결재 · ${name}`, `${what} · ${passedBy()}`);
    tellPerson(leave, "연차 1차 승인됨", `${what} · 대표 승인을 기다려요`);
  } else tellPerson(leave, "연차 승인됨", what);
}

export async function refuseLeave(id: string): Promise<void> {
  const shown = structuredClone(allowed(id, lvMyTurn));
  if (!shown) return;
  const about = `${personName(shown.staff)} · ${periodText(shown)}`;
  const reason = await askReason("연차를 반려할까요?", about, "예) 그 주에 촬영 일정이 겹쳐요");
  const leave = reason === null ? undefined : await allowedWith(reason, shown, lvMyTurn);
  if (reason === null || !leave) return;
  const decision: Partial<Leave> = { status: "no", okBy: S.me, okAt: nowISO(), reject: reason };
  if (await decide(id, lvMyTurn, decision, "반려했어요"))
    tellPerson(leave, "연차 반려됨", dotted(shortText(leave), reason));
}

export async function dropLeave(id: string): Promise<void> {
  const leave = allowed(id, lvMayDrop);
  if (!leave) return;
  const sure = await askDel(leaveText(leave), {
    ok: "취소하기",
    no: "그대로 두기",
    keep: "다시 신청할 수 있어요.",
  });
  if (!sure || !stillAllowed(id, lvMayDrop)) return;
  const outcome = await remove("leaves", id);
  toast(saveText(outcome, "연차를 취소했어요", "서버가 받지 않아 취소하지 못했어요"));
}

/** Asks for approved leave to be called off. */
export async function askLeaveOff(id: string): Promise<void> {
  const shown = structuredClone(allowed(id, lvMayAskOff));
  if (!shown) return;
  const why = await askText("연차를 취소해 달라고 요청할까요?", "", {
    desc: `${leaveText(shown)}\n승인될 때까지 근무표에는 연차로 남아 있어요`,
    ph: "예) 그날 촬영이 잡혔어요",
    ok: "요청",
    allowEmpty: true,
  });
  const leave = why === null ? undefined : await allowedWith(why, shown, lvMayAskOff);
  if (why === null || !leave) return;
  const request: Leave["change"] = {
    kind: "del",
    by: S.me,
    at: nowISO(),
    why,
    status: lvFirstStep(leave.staff),
  };
  const done = "취소 요청을 보냈어요 · 승인 전까지는 연차로 남아요";
  if (await decide(id, lvMayAskOff, { change: request }, done))
    lvChangeNotify(
      { ...leave, change: request },
      `연차 취소 요청 · ${personName(leave.staff)}`,
      dotted(shortText(leave), why),
    );
}

export async function acceptOff(id: string): Promise<void> {
  const leave = allowed(id, lvChangeMyTurn);
  if (!leave?.change) return;
  if (leave.change.status === "wait1") {
    const passed: Leave["change"] = { ...leave.change, status: "wait2", ok1By: S.me, ok1At: nowISO() };
    if (!(await decide(id, lvChangeMyTurn, { change: passed }, FIRST_PASSED))) return;
    lvChangeNotify(
      { ...leave, change: passed },
      `연차 취소 2차 결재 · ${personName(leave.staff)}`,
      `${periodText(leave)} · ${passedBy()}`,
    );
    return;
  }
  const outcome = await remove("leaves", id);
  if (stands(outcome)) tellPerson(leave, "연차 취소됨", leaveText(leave));
  toast(saveText(outcome, "연차를 취소했어요"));
}

export async function refuseOff(id: string): Promise<void> {
  const shown = structuredClone(allowed(id, lvChangeMyTurn));
  if (!shown) return;
  const about = `${personName(shown.staff)} · ${shortText(shown)}`;
  const reason = await askReason("취소 요청을 반려할까요?", about, "예) 이미 대체 인원을 뺐어요");
  const leave = reason === null ? undefined : await allowedWith(reason, shown, lvChangeMyTurn);
  if (reason === null || !leave) return;
  if (await decide(id, lvChangeMyTurn, { change: null }, "반려했어요"))
    tellPerson(leave, "연차 취소 요청이 반려됐어요", dotted(shortText(leave), reason));
}

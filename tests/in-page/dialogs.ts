import { go } from "../../apps/desktop/scripts/core/navigation";
import { render } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";
import { sendRequest } from "../../apps/desktop/scripts/domain/tasks/requests";
import { scheduleModal } from "../../apps/desktop/scripts/screens/attendance/hours-dialog";
import { leaveModal } from "../../apps/desktop/scripts/screens/attendance/leave-dialog";
import { chModal } from "../../apps/desktop/scripts/screens/channels/dialog";
import { ctSetSheet } from "../../apps/desktop/scripts/screens/contracts/document/settings";
import { crmModal } from "../../apps/desktop/scripts/screens/crm/list/brand-dialog";
import { relinkModal } from "../../apps/desktop/scripts/screens/files/relink-dialog";
import { gdModal, plModal } from "../../apps/desktop/scripts/screens/guides/dialogs";
import { tplEditModal } from "../../apps/desktop/scripts/screens/master-data/template-editor";
import { projModal } from "../../apps/desktop/scripts/screens/projects/dialog";
import { taskModal } from "../../apps/desktop/scripts/screens/tasks/editor";
import { rangeModal } from "../../apps/desktop/scripts/screens/tasks/range-dialog";
import { taskReqModal } from "../../apps/desktop/scripts/screens/tasks/request-dialog";
import { stModal } from "../../apps/desktop/scripts/screens/team/person-dialog";
import { uploadForm } from "../../apps/desktop/scripts/screens/uploads/state";
import { sugConfirm } from "../../apps/desktop/scripts/tools/suggestion";
import { askDate } from "../../apps/desktop/scripts/ui/layers/ask";

const DIALOGS = {
  tasks: taskModal,
  taskreqs: (id: string) => taskReqModal({}, id),
  projects: projModal,
  channels: chModal,
  guides: gdModal,
  publicLinks: plModal,
  crm: crmModal,
  templates: tplEditModal,
  files: relinkModal,
  staff: stModal,
  range: rangeModal,
  contracts: (id: string) => ctSetSheet(id),
  leaves: () => leaveModal(),
  schedules: () => scheduleModal({ day: 1 }),
  found: () => sugConfirm("task", "콘티 확인 부탁드려요", "김서아", "2026-08-11", "", "콘티 확인"),
  async asked() {
    const due = await askDate("언제까지 해드릴까요?", { value: "2040-12-01" });
    if (due !== null) await sendRequest({ to: S.me, text: "콘티 확인", due: due || null });
  },
  uploads() {
    const video = new File([], "본편.mp4");
    Object.assign(uploadForm(), { title: "본편", chans: ["yt-main"], when: "2040-12-01", video });
    void go("upload");
    render();
  },
};

export type Dialog = keyof typeof DIALOGS;

/** Opens the dialog in which a record of this kind is changed. */
export const open = (kind: Dialog, id: string): void => void DIALOGS[kind](id);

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
import { sugConfirm } from "../../apps/desktop/scripts/tools/suggestion";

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
};

export type Dialog = keyof typeof DIALOGS;

/** Opens the dialog in which a record of this kind is changed. */
export const open = (kind: Dialog, id: string): void => void DIALOGS[kind](id);

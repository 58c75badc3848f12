import { chModal } from "../../apps/desktop/scripts/screens/channels/dialog";
import { crmModal } from "../../apps/desktop/scripts/screens/crm/list/brand-dialog";
import { relinkModal } from "../../apps/desktop/scripts/screens/files/relink-dialog";
import { gdModal, plModal } from "../../apps/desktop/scripts/screens/guides/dialogs";
import { tplEditModal } from "../../apps/desktop/scripts/screens/master-data/template-editor";
import { projModal } from "../../apps/desktop/scripts/screens/projects/dialog";
import { taskModal } from "../../apps/desktop/scripts/screens/tasks/editor";
import { taskReqModal } from "../../apps/desktop/scripts/screens/tasks/request-dialog";
import { stModal } from "../../apps/desktop/scripts/screens/team/person-dialog";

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
};

export type Dialog = keyof typeof DIALOGS;

/** Opens the dialog in which a record of this kind is changed. */
export const open = (kind: Dialog, id: string): void => void DIALOGS[kind](id);

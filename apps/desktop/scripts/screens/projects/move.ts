import type { Project } from "../../../../../contracts";
import { canAssign } from "../../core/access";
import { staffOf } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { change, saveText, stands } from "../../core/records/save";
import { find, S } from "../../core/store";
import { logAct } from "../../domain/acts";
import { leftMeanwhile } from "../../domain/team/people";
import { type ProjectStatus, STATUS } from "../../domain/words";
import { idOf } from "../../ui/hand/actions";
import { type Cargo, wireCarry } from "../../ui/hand/carry";
import { toast } from "../../ui/layers/toast";
import { projModal } from "./dialog";
import { modeShown } from "./state";
import { tellAssignee } from "./tell";

/** The project when the person may change it so; else they hear why not. */
function movable(id: string, may: (project: Project) => boolean): Project | undefined {
  const project = findOrTell("projects", id);
  if (!project || canAssign() || may(project)) return project;
  toast("권한이 없습니다 — PM에게 요청하세요");
  return undefined;
}

async function moveTo(id: string, status: ProjectStatus): Promise<void> {
  const project = movable(id, ({ assignee }) => assignee === S.me);
  if (!project) return;
  const { title, crm } = project;
  const label = STATUS[status][0];
  const outcome = await change("projects", id, (one) => {
    one.status = status;
  });
  if (stands(outcome)) void logAct("deal", { crm, proj: id, title: `상태 변경 → ${label}`, desc: title });
  toast(saveText(outcome, `${title} → ${label}`));
}

async function giveTo(id: string, person: string): Promise<void> {
  const project = movable(id, () => false);
  if (!project) return;
  const left = await leftMeanwhile([person]);
  if (left) {
    toast(left);
    return;
  }
  const { title, crm } = project;
  const { name } = staffOf(person);
  const outcome = await change("projects", id, (one) => {
    one.assignee = person;
  });
  if (stands(outcome)) {
    void logAct("assign", { crm, proj: id, title: "담당자 변경", desc: `${title} → ${name}` });
    tellAssignee({ ...project, assignee: person });
  }
  toast(saveText(outcome, `${name}님에게 배정했어요`));
}

/** What the button for a new project carries in place of an id. */
const NEW = "__new";

/** Cards go to another column. A new project begins in the column on which its button is dropped. */
function carry(element: HTMLElement): Cargo {
  const id = idOf(element);
  const isThere = ({ dataset: { status, person } }: HTMLElement): boolean => {
    const project = find("projects", id);
    return !!project && (status ? project.status === status : project.assignee === person);
  };
  return {
    text: id || NEW,
    to: "[data-status], [data-person]",
    fits: (place) => !isThere(place),
    drop({ dataset }) {
      const status = dataset.status as ProjectStatus | undefined;
      const { person = "" } = dataset;
      if (!id) projModal(null, status ? { status } : { assignee: person });
      else if (status) void moveTo(id, status);
      else void giveTo(id, person);
    },
  };
}

/** Only boards have places to carry something to. */
export function wireMoves(view: HTMLElement, signal: AbortSignal): void {
  if (modeShown() !== "list") wireCarry(view, ".kcard, #sch-new", carry, signal);
}

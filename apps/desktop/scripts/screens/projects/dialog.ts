import type { Project } from "../../../../../contracts";
import { $, fill, write } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { canAssign, canSee, may } from "../../core/access";
import { hooks, type ProjectPreset } from "../../core/hooks";
import { findOrTell } from "../../core/records/missing";
import { DB, find } from "../../core/store";
import { newProject } from "../../domain/projects/projects";
import { leftMeanwhile } from "../../domain/team/people";
import { BMS, STATUS, statusCols, statusOf } from "../../domain/words";
import { dropZone, wireDrop } from "../../pieces/file-drop";
import { filesUsable } from "../../pieces/file-rows";
import { personChips } from "../../pieces/people";
import { pickLink, recordField } from "../../pieces/pickers";
import { typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, label, onSubmit } from "../../ui/fields/form";
import { option } from "../../ui/fields/options";
import { wireActions } from "../../ui/hand/actions";
import { askBeforeLeaving, closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { createProject, type ProjectForm, saveProject } from "./dialog-save";
import { firstTasks, firstTasksView, pickFace, wireFirstTasks } from "./first-tasks";
import { wirePull } from "./pull";
import { removeProject } from "./remove";

const OWN = "— 자체 콘텐츠 —";
/** The name a project has on record when its advertiser was deleted, or when there never was one. */
const KEPT = "kept";
const OWN_CONTENT = "자체";

const channelField = (chosen: string | null): Markup =>
  html`<select class="field pick" name="channel">${option("", "— 아직 안 정함 —", chosen)}${Object.values(BMS).flatMap(({ name, channels }) => channels.map((channel) => option(channel.id, `${name} · ${channel.name}`, chosen)))}</select>`;

/** What only a new project begins with. */
const beginnings = (): Markup => html`${firstTasksView()}<div class="below" id="pj-pull"></div>
  ${
    filesUsable() && hooks.classifyFor
      ? html`${label("내 컴퓨터에서 올리기")}${dropZone("파일을 끌어다 놓거나 눌러서 고르세요", "저장하면 올라갑니다")}<p class="hint" id="pj-files"></p>`
      : nothing
  }`;

const dialogView = (project: Project, isNew: boolean): Markup => html`<form novalidate>
  <h2 class="mdl-t">${isNew ? "프로젝트 배정" : "배정 수정"}</h2>
  <p class="mdl-s">담당자와 마감일을 지정하면 상대의 작업함·알림에 바로 표시됩니다</p>
  <label>${label("프로젝트명")}<input class="field" name="title" maxlength="200" autocomplete="off" value="${project.title}" data-focus></label>
  <div class="two">
    ${canSee("crm") && html`<label>${label("광고주 (고객관리 연결)")}${recordField("crm", isNew || find("crm", project.crm) ? project.crm : KEPT, OWN)}</label>`}
    <label>${label("발행 채널", "선택")}${channelField(project.channel)}</label>
  </div>
  ${label("담당자")}${chips(
    "assignee",
    // Members make projects of their own, and assign none.
    personChips(DB.staff.filter(({ id }) => canAssign() || id === project.assignee)),
    project.assignee ?? "",
  )}
  <div class="two">
    <label>${label("마감일")}<input type="date" class="field" name="due" max="9999-12-31" value="${project.due}"></label>
    <div>${label("상태")}${chips(
      "status",
      statusCols().map((key) => ({ value: key, label: STATUS[key][0] })),
      statusOf(project),
    )}</div>
  </div>
  <label>${label("메모")}<textarea class="field area" name="note">${project.note}</textarea></label>
  ${isNew && beginnings()}
  <div class="mdl-f">${
    !isNew &&
    may("delete", "projects", project) &&
    html`<button type="button" class="btn quiet danger left" data-a="delete">삭제</button>`
  }${closeButton("취소")}<button class="btn pri">저장</button></div>
</form>`;

const NAMED = 3;

/** Files of one's own, held until the project is there. */
function wireFiles(sheet: HTMLElement): readonly File[] {
  const held: File[] = [];
  askBeforeLeaving(() => held.length > 0);
  wireDrop($(".drop", sheet), (files) => {
    held.push(...files);
    const more = held.length - NAMED;
    const names = held.slice(0, NAMED).map(({ name }) => name);
    fill($("#pj-files", sheet), html`${names.join(", ")}${more > 0 && ` 외 ${more}개`}`);
  });
  return held;
}

/** The one dialog in which projects are made and changed. A preset is what a new one starts with. */
export function projModal(id?: string | null, preset: ProjectPreset = {}): void {
  const stored = id ? findOrTell("projects", id) : undefined;
  if (id && !stored) return;
  const before = stored && structuredClone(stored);
  const shown = before ?? newProject({ title: "", ...preset });
  const sheet = openModal(dialogView(shown, !before), true);
  const brandField = $<HTMLInputElement>("[name=crm]", sheet);
  if (brandField?.value === KEPT && shown.brand && shown.brand !== OWN_CONTENT)
    write(brandField.previousElementSibling, shown.brand);
  const files = wireFiles(sheet);
  const pull = wirePull($("#pj-pull", sheet));
  if (!before) pull.show(shown.crm ?? "");
  wireFirstTasks(sheet);
  wireOneChip(sheet, "assignee");
  wireOneChip(sheet, "status");
  wireActions(sheet, {
    face: pickFace,
    async link(_, button) {
      if (await pickLink(_, button)) pull.show(brandField?.value ?? "");
    },
    delete: () => before && removeProject(before.id),
  });
  const read = (): ProjectForm => {
    const text = (name: string): string => fieldText(sheet, name);
    const isKept = !brandField || brandField.value === KEPT;
    const crm = isKept ? shown.crm : brandField.value || null;
    return {
      title: text("title") || "제목 없음",
      crm,
      brand: (isKept ? shown.brand : find("crm", crm)?.brand) || (isKept && before ? "" : OWN_CONTENT),
      channel: text("channel") || null,
      assignee: chosenChips(sheet, "assignee")[0] ?? shown.assignee,
      due: text("due") || null,
      status: (chosenChips(sheet, "status")[0] ?? shown.status) as Project["status"],
      note: text("note"),
    };
  };
  const typed = typedSince(false, read);
  onSubmit(sheet, async () => {
    const changes = typed();
    const firsts = before ? [] : firstTasks(sheet);
    const given = before ? changes.assignee : read().assignee;
    const left = await leftMeanwhile([given ?? null, ...firsts.map(({ owner }) => owner)]);
    if (left) {
      toast(left);
      return;
    }
    if (before) closeModal(sheet);
    return before
      ? saveProject(before, changes)
      : createProject(read(), { preset, tasks: firsts, picked: pull.picked(), files }, sheet);
  });
}

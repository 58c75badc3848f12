import { 조사 } from "../../base/korean";
import { may } from "../../core/access";
import { findOrTell } from "../../core/records/missing";
import { delMsg } from "../../core/records/save";
import { trashNote } from "../../core/trash/list";
import { boardWarning, brandsLeftWithoutRounds } from "../../domain/campaigns/closing";
import { CHANGED_MEANWHILE, delProject, type ProjectContents, signedOf } from "../../domain/deletes";
import { askOk } from "../../ui/layers/ask";
import { closeModal, sheetNow } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

function sure(contents: ProjectContents, isAgain: boolean): Promise<boolean> {
  const { project, tasks, sketches, scripts, contracts, campaigns } = contents;
  const signed = signedOf(project).length;
  const parts = [
    tasks.length && `업무 ${tasks.length}개`,
    sketches.length && `스케치 ${sketches.length}장`,
    scripts.length && `대본 ${scripts.length}건`,
    contracts.length && `계약서 ${contracts.length}건`,
    campaigns.length && `진행표 ${campaigns.length}건`,
  ].filter(Boolean);
  const lines = [
    isAgain && CHANGED_MEANWHILE,
    parts.length && `${parts.join(" · ")}도 함께 삭제됩니다.`,
    signed && `서명된 계약서 ${signed}건은 그대로 남습니다 — 서명 뒤에는 고칠 수 없어요.`,
    boardWarning(brandsLeftWithoutRounds(campaigns)),
    trashNote(contents),
  ];
  return askOk(`${조사(`'${project.title || "이 프로젝트"}'`, "를")} 삭제할까요?`, {
    desc: lines.filter(Boolean).join("\n"),
    ok: "삭제",
    danger: true,
  });
}

/** Asks with what is there by now, deletes and tells. */
export async function removeProject(id: string): Promise<void> {
  const project = findOrTell("projects", id);
  if (!project) return;
  if (!may("delete", "projects", project)) {
    toast("권한이 없습니다 — PM에게 요청하세요");
    return;
  }
  const sheet = sheetNow();
  const deleted = await delProject({ id }, async (contents, isAgain) => {
    const yes = await sure(contents, isAgain);
    // A sheet whose record goes would tell of it as if a colleague had deleted it.
    if (yes) closeModal(sheet);
    return yes;
  });
  if (!deleted) return;
  const { n, fail, why } = deleted;
  toast(why ?? delMsg(fail, n ? `삭제했어요 · 업무 ${n}개 함께 삭제` : "삭제했어요"));
}

import { findOrTell } from "../../core/records/missing";
import { delMsg, remove } from "../../core/records/save";
import { isWrittenIn, waitsForButton } from "../../core/records/writing";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { logAct } from "../../domain/acts";
import { askDelete } from "../../domain/deletes";
import { scenesFilled } from "../../domain/scripts/scenes";
import { scTitle } from "../../domain/scripts/script";
import { throwAway } from "../../domain/trash/throw-away";
import { askLeaveDoc, forgetDocJustMade } from "../../tools/doc-guard";
import { askPick } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { saveByButton } from "./saving";

function showList(): void {
  S.script = undefined;
  render();
}

/** To the list. Only here may a new script be given up with what is written in it. */
export async function backToList(id: string): Promise<void> {
  if (!waitsForButton("scripts", id) || !isWrittenIn("scripts", id)) {
    if (await askLeaveDoc("script", id)) showList();
    return;
  }
  const way = await askPick(
    "저장하지 않고 나갈까요?",
    [
      { value: "save", label: "저장하고 나가기", desc: "대본 목록에 남습니다." },
      { value: "drop", label: "저장하지 않고 나가기", desc: "적으신 내용이 사라집니다.", danger: true },
    ],
    { no: "계속 쓰기" },
  );
  if (!way) return;
  if (way === "save") await saveByButton(id);
  else {
    S.script = undefined;
    forgetDocJustMade();
    void remove("scripts", id);
  }
  showList();
}

/** Its papers in the file box stay, and so do the rounds that name it. */
export async function deleteScript(id: string): Promise<void> {
  const script = findOrTell("scripts", id);
  if (!script) return;
  const { fil } = scenesFilled(script);
  const title = scTitle(script);
  const note = fil
    ? `씬 ${fil}개에 적어 둔 내용이 함께 사라집니다. 파일함에 저장해 둔 문서는 그대로 남아요.`
    : "아직 적은 내용이 없는 대본입니다. 파일함에 저장해 둔 문서는 그대로 남아요.";
  if (!(await askDelete(`'${title}'`, { script }, { note, keep: "", ok: "지우기" }))) return;
  const now = findOrTell("scripts", id);
  if (!now) return;
  const { crm } = now;
  const isKnown = !waitsForButton("scripts", id);
  forgetDocJustMade();
  S.script = undefined;
  const outcome = await throwAway({ kind: "scripts", label: title, contents: { script: now } });
  if (crm && isKnown && outcome !== "refused")
    void logAct("memo", { crm, title: "대본 문서 삭제", desc: title });
  toast(delMsg(outcome === "taken" ? [] : ["scripts"], "대본을 지웠어요"));
}

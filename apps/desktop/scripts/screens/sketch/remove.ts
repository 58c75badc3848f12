import { delMsg } from "../../core/records/save";
import { manyDeleted } from "../../core/records/save-many";
import { render } from "../../core/render";
import { find } from "../../core/store";
import { trashWarning } from "../../core/trash/list";
import { askDelete, delSketches } from "../../domain/deletes";
import { askOk } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { chosenNotes } from "./notes";
import { chosen } from "./state";

const NAMED = 4;

/** Deletes what is chosen, after naming the first of them. They can be brought back where a copy finds room. */
export async function deleteChosenNotes(): Promise<void> {
  const notes = chosenNotes();
  if (!notes.length) return;
  const rest = notes.length - NAMED;
  const lines = [
    ...notes.slice(0, NAMED).map(({ t }) => `· ${t}`),
    ...(rest > 0 ? [`· 외 ${rest}개`] : []),
    "",
    trashWarning({ sketches: notes }) ? "되돌릴 수 없어요" : "지운 자료는 되살릴 수 있어요.",
  ];
  const sure = await askOk(`스케치 ${notes.length}개를 삭제하시겠습니까?`, {
    desc: lines.join("\n"),
    ok: "삭제",
    danger: true,
  });
  if (!sure) return;
  chosen().clear();
  const ids = notes.map(({ id }) => id);
  const { fail, why } = await delSketches(ids);
  toast(why ?? manyDeleted("sketches", ids, "개", fail, (count) => `${count} 삭제했어요`));
}

export async function deleteNote(id: string): Promise<void> {
  const note = find("sketches", id);
  if (!note) return render();
  if (!(await askDelete("이 스케치", { sketches: [note] }))) return;
  const { fail, why } = await delSketches([id]);
  if (why || fail.length) toast(why ?? delMsg(fail, ""));
}

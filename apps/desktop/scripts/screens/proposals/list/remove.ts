import { may } from "../../../core/access";
import { add, stands } from "../../../core/records/save";
import { changeMany, manyText } from "../../../core/records/save-many";
import { type Collection, S } from "../../../core/store";
import { lightCopy } from "../../../core/trash/light";
import { trashNote } from "../../../core/trash/list";
import { newAct } from "../../../domain/acts";
import { leaveOut } from "../../../domain/sending/draft";
import { withCopy } from "../../../domain/trash/throw-away";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { type DocTab, docSel } from "../state";
import { docTabOf, listedPapers, type Paper } from "./kinds";

const NAMED = 8;
const REASONS = 3;
const isSigned = (paper: Paper): boolean => "bizFrom" in paper && paper.status === "signed";

/** Why the present person cannot delete a paper. */
const obstacleIn =
  (collection: Collection) =>
  (paper: Paper): string | undefined => {
    if (may("delete", collection, paper as never)) return undefined;
    return isSigned(paper) ? "서명 완료" : "담당자나 PM 만 지울 수 있어요";
  };

/** Asks, keeps copies, deletes what may be deleted and tells. */
export async function docBulkDelete(kind: DocTab, picked: readonly Paper[]): Promise<void> {
  const { n: label, called, collection, trash } = docTabOf(kind);
  const obstacle = obstacleIn(collection);
  const nameOf = (paper: Paper): string => called(paper as never);
  const going = picked.filter((paper) => !obstacle(paper));
  const staying = picked.filter(obstacle);
  if (!going.length) return toast(staying.length ? "지울 수 있는 것이 없어요" : "고른 것이 없어요");

  const contents = (papers: readonly Paper[]) => ({ [collection]: lightCopy(papers) });
  const lines = going.slice(0, NAMED).map((paper) => `· ${nameOf(paper)}`);
  if (going.length > NAMED) lines.push(`외 ${going.length - NAMED}건`);
  if (staying.length) lines.push("", `못 지우는 것 ${staying.length}건`);
  lines.push(...staying.slice(0, REASONS).map((paper) => `${nameOf(paper)} — ${obstacle(paper)}`));
  lines.push("", trashNote(contents(going)));
  const isSure = await askOk(`${label} ${going.length}건을 지울까요?`, {
    desc: lines.join("\n"),
    ok: "지우기",
    danger: true,
  });
  if (!isSure) return;

  // Colleagues may have deleted or signed some of them meanwhile.
  const wanted = new Set(going.map(({ id }) => id));
  const papers = listedPapers(kind).filter((paper) => wanted.has(paper.id) && !obstacle(paper));
  if (!papers.length) return toast("지울 수 있는 것이 없어요");
  const ids = papers.map(({ id }) => id);
  const attached = S.mailProposalId;
  const putBack = leaveOut("mailProposalId", ids);
  docSel().clear();
  const copy = { kind: trash, label: `${label} ${papers.length}건 삭제`, contents: contents(papers) };
  const each = await withCopy(changeMany, copy);
  if (attached && each.get(attached) === "refused") putBack();
  const acts = papers.flatMap((paper) =>
    paper.crm && stands(each.get(paper.id) ?? "refused")
      ? newAct("memo", { crm: paper.crm, title: `${label} 삭제`, desc: nameOf(paper) })
      : [],
  );
  if (acts.length) void add("acts", acts);
  const rest = staying.length && ` · ${staying.length}건은 못 지웠어요`;
  const words = { unit: "건", refused: "서버가 받지 않아 지우지 못했어요" };
  toast(manyText(each, words, (count) => `${label} ${count}을 지웠어요${rest || ""}`));
}

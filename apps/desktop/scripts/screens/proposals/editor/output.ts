import { dayInName } from "../../../base/dates";
import { $ } from "../../../base/dom";
import { dotted } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { letOutPaper, withNews } from "../../../domain/leaving/gate";
import { wordsOf } from "../../../domain/leaving/news";
import { aboutBlanks, PROPOSAL_FILE, ppTitle } from "../../../domain/proposals/proposal";
import { paperOf, savePage, standalone } from "../../../pieces/documents/print";
import { proposalPaper } from "../../../pieces/documents/proposal-paper";
import { toast } from "../../../ui/layers/toast";

const letOutProposal = (id: string, act: string) =>
  letOutPaper("proposals", id, act, (proposal) => wordsOf(proposalPaper(proposal, { prices: true }).text));

/** The paper as it stands now, on the screen and on the printer. */
export async function printProposal(id: string): Promise<void> {
  const passed = await letOutProposal(id, "인쇄");
  if (!passed || S.prop !== id) return;
  render();
  const told = dotted(...passed.news, aboutBlanks(passed.made));
  if (told) toast(told);
  // The browser names the file after the page, which stands still until it is printed.
  const { title } = document;
  document.title = ppTitle(passed.made);
  window.print();
  document.title = title;
}

/** Hands the paper to the person as a file, exactly as it is drawn. */
export async function saveAsPage(id: string): Promise<void> {
  const passed = await letOutProposal(id, "저장");
  if (!passed || S.prop !== id) return;
  render();
  const { made: proposal, news } = passed;
  const paper = $(".doc", $("#view") ?? document);
  if (!paper) return;
  try {
    const name = `${PROPOSAL_FILE}${proposal.brand || "미지정"}_${dayInName()}.html`;
    await savePage(standalone(ppTitle(proposal), paperOf(paper)), name);
    toast(dotted(withNews("제안서를 파일로 저장했어요", news), aboutBlanks(proposal)));
  } catch (error) {
    console.warn("[제안서] 파일 저장", error);
    toast("저장에 실패했어요");
  }
}

/** Hands the proposal to the mail being written. It counts as sent once that mail has left. */
export function handToMail(id: string): void {
  const crm = find("proposals", id)?.crm;
  void hooks.openMail?.({ proposal: id, ...(crm && { to: [crm] }) });
}

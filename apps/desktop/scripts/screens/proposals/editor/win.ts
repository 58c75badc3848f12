import type { ProposalBlock } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { saveText } from "../../../core/records/save";
import { PP_STEPS, pieceNumber } from "../../../domain/proposals/proposal";
import { ppSpawn } from "../../../domain/proposals/won";
import { withButton } from "../../../ui/fields/with-button";
import { wireActions } from "../../../ui/hand/actions";
import { confetti } from "../../../ui/layers/confetti";
import { closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";

const BURST_TOP = 160;

async function begin(id: string, sheet: HTMLElement): Promise<void> {
  const { outcome, projects, tasks, why } = await ppSpawn(id);
  closeModal(sheet);
  if (outcome === "taken") confetti(new DOMRect(innerWidth / 2, BURST_TOP), 40, 150);
  toast(
    why ??
      saveText(
        outcome,
        `${projects}개 프로젝트와 ${tasks}개 업무를 만들었어요`,
        "서버가 받지 않아 만들지 못했어요",
      ),
  );
}

/** Offers to make the work of a proposal that has just been won. */
export function ppSpawnConfirm(id: string): void {
  const proposal = findOrTell("proposals", id);
  if (!proposal) return;
  const { blocks, brand } = proposal;
  const line = ({ title }: ProposalBlock, at: number): Markup =>
    html`<li class="line"><span>${pieceNumber(at)}</span><span class="grow line-t">${brand} · ${title}</span><span class="note">${PP_STEPS.length}개 업무</span></li>`;
  const sheet = openModal(
    html`<h2 class="mdl-t">🎉 수주를 축하합니다</h2>
      <p class="mdl-s">이 제안의 콘텐츠 ${blocks.length}편을 제작 프로젝트로 만들까요? 각 편마다 표준 제작 단계(기획·촬영·편집·검수·업로드) 업무가 함께 생성됩니다.</p>
      <ul>${blocks.map(line)}</ul>
      <div class="mdl-f"><button type="button" class="btn" data-a="later">나중에</button><button type="button" class="btn pri" data-a="begin" data-focus>프로젝트 만들기</button></div>`,
    true,
  );
  wireActions(sheet, {
    later() {
      closeModal();
      toast("수주로 변경했어요 · 프로젝트는 나중에 만들 수 있어요");
    },
    begin: () => withButton($<HTMLButtonElement>("[data-a=begin]", sheet), () => begin(id, sheet)),
  });
}

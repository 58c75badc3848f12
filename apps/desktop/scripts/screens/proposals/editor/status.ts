import type { Proposal } from "../../../../../../contracts";
import { html } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { saveText } from "../../../core/records/save";
import { untilComplete } from "../../../core/records/until-complete";
import { find } from "../../../core/store";
import { ppOf } from "../../../domain/proposals/proposal";
import { setStatus } from "../../../domain/proposals/status";
import { PROP_STATUS } from "../../../domain/words";
import { tellSaved } from "../../../pieces/documents/saving";
import { chips, wireOneChip } from "../../../ui/fields/chips";
import { untilPause } from "../../../ui/hand/letters";
import { closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { ppSpawnConfirm } from "./win";

/** Whether an advertiser goes on hold depends on what else they have been offered. */
async function lookAtOthers(id: string): Promise<void> {
  const crm = find("proposals", id)?.crm;
  if (!crm) return;
  await untilComplete(["proposals"]);
  await lookAgain({ proposals: ppOf(crm).map((one) => one.id) });
}

async function choose(sheet: HTMLElement, id: string, status: Proposal["status"]): Promise<void> {
  closeModal(sheet);
  if (status === "lost") await lookAtOthers(id);
  const proposal = findOrTell("proposals", id);
  if (!proposal) return;
  const isNewlyWon = status === "won" && proposal.status !== "won" && !proposal.spawned;
  const outcome = await setStatus(proposal, status);
  tellSaved("proposals", id, outcome);
  // Work begins only with what the server has not refused.
  if (isNewlyWon && find("proposals", id)?.status === "won") {
    await untilPause();
    ppSpawnConfirm(id);
  } else toast(saveText(outcome, `${PROP_STATUS[status][0]}(으)로 바꿨어요`));
}

export function statusModal(id: string): void {
  const proposal = findOrTell("proposals", id);
  if (!proposal) return;
  const choices = Object.entries(PROP_STATUS).map(([value, [label]]) => ({ value, label }));
  const sheet =
    openModal(html`<h2 class="mdl-t">제안서 상태</h2><div class="below">${chips("status", choices, proposal.status)}</div>
    <div class="mdl-f">${closeButton()}</div>`);
  wireOneChip(sheet, "status", (status) => void choose(sheet, id, status as Proposal["status"]));
}

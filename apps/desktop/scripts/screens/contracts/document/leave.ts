import { hooks } from "../../../core/hooks";
import { goAfter, SETTLE_MS } from "../../../core/navigation";
import { findOrTell } from "../../../core/records/missing";
import { delMsg } from "../../../core/records/save";
import { isOpen, render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { trashNote } from "../../../core/trash/list";
import { logAct } from "../../../domain/acts";
import { ctCanDel, ctName } from "../../../domain/contracts/contract";
import { throwAway } from "../../../domain/trash/throw-away";
import { askLeaveDoc, forgetDocJustMade } from "../../../tools/doc-guard";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { ownWording, putEdit } from "./edits";

/**
 * To the card of its advertiser, or to the start where the person has no cards. An empty contract that was just made is
 * asked about on the way.
 */
export async function backToBrand(id: string): Promise<void> {
  if (!isOpen("crm")) {
    if (!(await askLeaveDoc("contract", id))) return;
    S.contract = undefined;
    return render();
  }
  const crm = find("contracts", id)?.crm;
  void goAfter("crm", (shown) => {
    if (shown !== "crm") return;
    S.contract = undefined;
    if (crm) setTimeout(() => hooks.crmSheet?.(crm), SETTLE_MS);
  });
}

export async function deleteContract(id: string): Promise<void> {
  const contract = findOrTell("contracts", id);
  if (!contract || !ctCanDel(contract)) return;
  const name = ctName(contract, contract.company || find("crm", contract.crm)?.brand || "상호 미정");
  const isSure = await askOk(`'${name}'를 지울까요?`, {
    desc: trashNote({ contract }),
    ok: "지우기",
    danger: true,
  });
  const now = isSure && findOrTell("contracts", id);
  if (!now || !ctCanDel(now)) return;
  const { crm } = now;
  const contents = { contract: { ...now, ...(ownWording(now) && { body: ownWording(now) }) } };
  putEdit(id, undefined);
  forgetDocJustMade();
  S.contract = undefined;
  const outcome = await throwAway({ kind: "contract", label: name, contents });
  if (crm && outcome !== "refused") void logAct("memo", { crm, title: "계약서 문서 삭제", desc: name });
  toast(delMsg(outcome === "taken" ? [] : ["contracts"], "계약서를 지웠어요"));
}

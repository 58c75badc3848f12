import type { Contract, ContractTemplate } from "../../../../../../contracts";
import { newRecord } from "../../../../../../contracts/new-record";
import { today } from "../../../base/dates";
import { $ } from "../../../base/dom";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { add, change, changeAll, type Outcome, saveText, stands } from "../../../core/records/save";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { ctTplOf, ctTplSigned, ctTplUsedBy, renewContract } from "../../../domain/contracts/contract";
import { ctPut, ctShown } from "../../../domain/contracts/fields";
import { ctWordOf } from "../../../domain/contracts/performer";
import { forgetDocJustMade } from "../../../tools/doc-guard";
import { askPick, askText } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { ctProgSheet } from "../programmes/sheet";
import { wireWording } from "../templates/surface";
import { cleanWording } from "../wording";
import { editOf, putEdit, wordingOf } from "./edits";
import { WIDE_PLACES } from "./paper";
import { ctSetSheet } from "./settings";
import { valuePills } from "./value-pills";
import { placeFault } from "./writing";

/** Writing the whole wording of one contract, and where it goes in the end. */

const REFUSED = "서버가 받지 않아 저장하지 못했어요";

export function startWriting(id: string): void {
  const contract = findOrTell("contracts", id);
  if (!contract) return;
  putEdit(id, { from: structuredClone(contract) });
  render();
  $(".ct-write")?.focus({ preventScroll: true });
  toast("조문까지 고칠 수 있어요");
  // One that shares its template may have been signed since the page was read, and is counted in the end.
  void lookAgain({ contracts: "all" });
}

/** Says what became of a step. The next one follows only when the server has this one. */
function isTaken(outcome: Outcome, refused = REFUSED): boolean {
  if (outcome !== "taken") toast(saveText(outcome, "", refused));
  return outcome === "taken";
}

const drawFrom = (id: string, tpl: string): Promise<Outcome> =>
  change("contracts", id, (one) => {
    one.tpl = tpl;
    if (one.body) one.body = null;
    renewContract(one);
  });

async function keepHere(id: string, body: string): Promise<boolean> {
  const edit = (one: Contract): void => {
    one.body = body;
    renewContract(one);
  };
  // Measured against the contract as it was when the writing began, not as the button was pressed.
  const outcome = await changeAll((step) => step.change("contracts", id, edit, editOf(id)?.from));
  toast(saveText(outcome, "이 계약서에만 담았어요", REFUSED));
  return stands(outcome);
}

async function keepInTemplate(id: string, tpl: string, body: string): Promise<boolean> {
  const seen = editOf(id)?.seen;
  const edit = (one: ContractTemplate): void => {
    one.body = body;
    renewContract(one);
  };
  const outcome = await changeAll((step) =>
    step.change("ctTemplates", tpl, edit, seen?.id === tpl ? seen : undefined),
  );
  // Wording of its own would go on hiding the template.
  if (!isTaken(outcome) || !isTaken(await drawFrom(id, tpl))) return false;
  toast(`「${ctTplOf(tpl)?.name ?? ""}」 틀을 바꿨어요`);
  return true;
}

async function keepAsTemplate(id: string, body: string): Promise<boolean> {
  const { company = "" } = find("contracts", id) ?? {};
  const name = await askText("새 틀 이름", company ? `${company} 틀` : "계약서 틀", { ok: "만들기" });
  if (!name) return false;
  const now = today();
  const fields = { name, body, status: "ready", updated: now };
  // The last attempt may have been under way still: it is not made twice.
  const made = ctTplOf(editOf(id)?.made);
  const template = made ?? newRecord("ctTemplates", { ...fields, by: S.me, at: now });
  const edit = editOf(id);
  if (edit) putEdit(id, { ...edit, made: template.id });
  const outcome = made
    ? await change("ctTemplates", made.id, (one) => Object.assign(one, fields))
    : await add("ctTemplates", template);
  if (!isTaken(outcome, "서버가 받지 않아 만들지 못했어요")) return false;
  if ((await drawFrom(id, template.id)) !== "taken") {
    toast("틀은 만들었는데 계약서에 걸지 못했어요");
    return false;
  }
  toast(`「${name}」 틀로 저장했어요`);
  return true;
}

/** Asks where the new wording goes. Until the server has it there, writing goes on. */
export async function finishWriting(id: string): Promise<void> {
  const contract = findOrTell("contracts", id);
  const text = editOf(id)?.text;
  if (!contract) return;
  if (!text || text === cleanWording(wordingOf(contract)).text) {
    putEdit(id, undefined);
    render();
    return;
  }
  const template = ctTplOf(contract.tpl);
  const signed = template ? ctTplSigned(template.id).length : 0;
  const way = await askPick("고친 글을 어디에 담을까요?", [
    { value: "here", label: "이 계약서만", desc: "다른 계약서는 그대로 둡니다" },
    template
      ? {
          value: "over",
          label: `「${template.name}」 틀에 덮기`,
          desc: `이 틀을 쓰는 계약서 ${ctTplUsedBy(template.id).length}건의 모양이 함께 바뀝니다${signed ? ` · 서명된 ${signed}건 포함` : ""}`,
        }
      : { value: "new", label: "새 틀로 저장", desc: "앞으로 이 모양으로 만들 수 있어요" },
  ]);
  if (!way || !findOrTell("contracts", id)) return;
  const isKept =
    way === "here"
      ? await keepHere(id, text)
      : template
        ? await keepInTemplate(id, template.id, text)
        : await keepAsTemplate(id, text);
  // Somebody may have written on meanwhile.
  if (!isKept || editOf(id)?.text !== text) return;
  putEdit(id, undefined);
  render();
}

async function askValue(id: string, key: string): Promise<void> {
  const contract = findOrTell("contracts", id);
  if (!contract) return;
  if (key === "program") return ctProgSheet(id);
  if (key === "signDate") return ctSetSheet(id, key);
  const options = { allowEmpty: true, multi: WIDE_PLACES.includes(key), ok: "저장" };
  const value = await askText(ctWordOf(contract)(key), ctShown(contract, key), options);
  if (value === null) return;
  const fault = placeFault(key, value);
  if (fault) return toast(fault);
  // Of a contract that a colleague has deleted meanwhile, the words are kept.
  const outcome = await change("contracts", id, (one) => {
    ctPut(one, key, value);
    renewContract(one);
  });
  toast(saveText(outcome, "저장했어요"));
}

/** Binds the wording that is being written, if it is. */
export function wireWhole(view: HTMLElement, id: string, signal: AbortSignal): void {
  const written = $(".ct-write", view);
  if (!written) return;
  wireWording(
    written,
    {
      id,
      read() {
        const contract = find("contracts", id);
        return editOf(id)?.text ?? (contract ? wordingOf(contract) : "");
      },
      write(text) {
        const edit = editOf(id);
        // Written in, the contract no longer counts as empty and just made.
        if (!edit?.text) forgetDocJustMade();
        const seen = edit?.seen ?? structuredClone(ctTplOf(find("contracts", id)?.tpl));
        if (edit) putEdit(id, { ...edit, text, seen });
      },
      pills(key) {
        const contract = find("contracts", id);
        return contract ? valuePills(contract)(key) : { text: key };
      },
      press: (key) => void askValue(id, key),
    },
    signal,
  );
}

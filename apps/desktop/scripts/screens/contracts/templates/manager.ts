import { type ContractTemplate, CT_CAST_NAMES } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { change, saveText } from "../../../core/records/save";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { trashPush } from "../../../core/trash/list";
import { ctIsCast, ctTplOf, ctTplSigned, ctTpls, renewContract } from "../../../domain/contracts/contract";
import { withButton } from "../../../ui/fields/with-button";
import { wireActions } from "../../../ui/hand/actions";
import { askOk, askPick } from "../../../ui/layers/ask";
import { closeButton, closeModal, isShown, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { ownWording, putEdit } from "../document/edits";
import { chosenTemplate } from "../start/view";
import { ctImport } from "./import";
import { askToTurn, BASIC_NAME, ctTplCopy, ctTplDel, ctTplOut, mayDelete, openTemplate } from "./template";
import { aboutTemplate, statusText } from "./view";

/** All templates, and the one that a contract, or the next one, is drawn from. */

const tool = (act: string, label: string, name: string, look = ""): Markup =>
  html`<button type="button" class="btn sm quiet ${look}" data-a="${act}" aria-label="${name} ${label}">${label}</button>`;

function entry(id: string, name: string, about: string, isChosen: boolean, tools: Markup): Markup {
  return html`<li class="row" data-id="${id}"><button type="button" class="it tap slim grow ${isChosen && "chosen"}" data-a="choose" aria-pressed="${String(isChosen)}">
    <span class="grow"><span class="it-t one">${name}</span><span class="it-s one">${about}</span></span></button>${tools}</li>`;
}

function templateEntry(template: ContractTemplate, now: string | undefined): Markup {
  const { id, name } = template;
  const tools = html`${tool("edit", "고치기", name)}${tool("copy", "복사", name)}${tool("export", "내보내기", name)}${mayDelete(template) && tool("delete", "지우기", name, "danger")}`;
  return entry(id, name, `${statusText(template)} · ${aboutTemplate(template)}`, id === now, tools);
}

const chosenText = (tpl: string): string => (tpl ? "이 틀로 바꿨어요" : "기본 틀로 돌아갔어요");

/** Draws a contract from a template. Wording of its own gives way to it, once the person knows. */
async function chooseFor(contractId: string, tpl: string): Promise<boolean> {
  const contract = findOrTell("contracts", contractId);
  if (!contract) return false;
  const toCast = ctIsCast({ tpl });
  if (toCast !== ctIsCast(contract) && !(await askToTurn(1, toCast))) return false;
  if (ownWording(contract)) {
    const name = ctTplOf(tpl)?.name ?? "기본 틀";
    const isSure = await askOk(`이 계약서를 「${name}」의 글로 바꿀까요?`, {
      desc: "이 계약서에서 따로 고친 글은 휴지통에 넣어 둡니다.",
      ok: "이 틀로 바꾸기",
    });
    if (!isSure) return false;
  }
  const now = findOrTell("contracts", contractId);
  if (!now || (tpl && !findOrTell("ctTemplates", tpl))) return false;
  const own = ownWording(now);
  if (own) {
    const label = `${now.company || "상호 미정"} 계약서의 글`;
    if (!trashPush("contract", label, { contract: { ...now, body: own } }, { fields: ["body", "tpl"] })) {
      toast("이 컴퓨터의 저장 공간이 모자라 휴지통에 넣지 못했어요");
      return false;
    }
    putEdit(contractId, undefined);
  }
  const saved = change("contracts", contractId, (one) => {
    one.tpl = tpl || null;
    if (one.body) one.body = null;
    renewContract(one);
  });
  void saved.then((outcome) => toast(saveText(outcome, chosenText(tpl))));
  return true;
}

/** Contracts are drawn from their template as it is now, signed ones too: whoever writes in it is told before. */
async function askToWrite({ id, name }: ContractTemplate): Promise<"copy" | "edit" | null> {
  const { length } = ctTplSigned(id);
  if (!length) return "edit";
  // Performers' contracts are begun on the template of this name.
  const desc = CT_CAST_NAMES.includes(name)
    ? `새 출연 계약서는 「${name}」 이름의 틀로 만들어집니다. 복사본을 쓰려면 다 고친 뒤 이 이름으로 바꿔 주세요.`
    : "";
  return askPick(
    `서명된 계약서 ${length}건이 이 틀을 쓰고 있어요`,
    [
      { value: "copy", label: "복사해서 고치기", desc: "서명된 계약서는 그대로 둡니다" },
      { value: "edit", label: "이 틀 고치기", desc: `서명된 계약서 ${length}건의 글도 함께 바뀝니다` },
    ],
    { desc },
  );
}

/** Without a contract, the choice is for the next one. */
export function ctTplSheet(contractId = ""): void {
  const contract = find("contracts", contractId);
  const chosen = contract ? (ctTplOf(contract.tpl)?.id ?? "") : chosenTemplate();
  // Wording of its own hides every template.
  const now = contract && ownWording(contract) ? undefined : chosen;
  const sheet = openModal(
    html`<h2 class="mdl-t">계약서 틀</h2>
    <p class="mdl-s">기본 틀은 그대로 두고, 복사한 뒤 조문 문장까지 고칠 수 있습니다.</p>
    <ul>${entry("", `기본 틀 · ${BASIC_NAME}`, "쓰고 있는 계약서 · 고칠 수 없음", now === "", tool("copy", "복사", "기본 틀"))}
      ${ctTpls().map((one) => templateEntry(one, now))}</ul>
    <div class="mdl-f">${closeButton()}
      <button type="button" class="btn" data-a="import">PDF로 틀 만들기</button>
      <button type="button" class="btn pri" data-a="new">기본 틀에서 새로 만들기</button></div>`,
    true,
  );
  const leaving = (run: (id: string) => void) => (id: string) => {
    closeModal();
    run(id);
  };
  wireActions(sheet, {
    async choose(id) {
      if (contract) {
        if (await chooseFor(contractId, id)) closeModal(sheet);
        return;
      }
      S.ctPickTpl = id;
      closeModal(sheet);
      render();
      toast(chosenText(id));
    },
    async edit(id, button) {
      // One may have been signed since the page was read.
      await withButton(button as HTMLButtonElement, () => lookAgain({ contracts: "all" }));
      const template = isShown(sheet) && findOrTell("ctTemplates", id);
      const way = template && (await askToWrite(template));
      if (!way) return;
      closeModal(sheet);
      if (way === "copy") void ctTplCopy(id);
      else openTemplate(id);
    },
    copy: leaving((id) => void ctTplCopy(id)),
    import: leaving(ctImport),
    new: leaving(() => void ctTplCopy()),
    export: ctTplOut,
    async delete(id, button) {
      await withButton(button as HTMLButtonElement, () => ctTplDel(id));
      if (!find("ctTemplates", id) && isShown(sheet)) ctTplSheet(contractId);
    },
  });
}

import { type ContractTemplate, CT_SEED } from "../../../../../../contracts";
import { newRecord } from "../../../../../../contracts/new-record";
import { today } from "../../../base/dates";
import { download } from "../../../base/download";
import { 조사 } from "../../../base/korean";
import { may } from "../../../core/access";
import { go } from "../../../core/navigation";
import { findOrTell } from "../../../core/records/missing";
import { lookAgain } from "../../../core/records/read-again";
import { changeAll, type Outcome, remove, saveText } from "../../../core/records/save";
import { find, S } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { ctTplOf, ctTpls, ctTplUsedBy } from "../../../domain/contracts/contract";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

/** What can be done with the company's own templates. */

export const BASIC_NAME = "PPL 광고 계약서";

/** Opens a template for writing, over whatever the contract screen shows. */
export function openTemplate(id: string): void {
  const take = (): void => {
    S.ctTpl = id;
    S.ctTplOver = S.contract;
  };
  void go("contract", { take });
}

function addTemplate(
  fields: Pick<ContractTemplate, "name" | "body" | "from">,
  title: string,
): { template: ContractTemplate; outcome: Promise<Outcome> } {
  const now = today();
  const template = newRecord("ctTemplates", { ...fields, status: "draft", by: S.me, at: now, updated: now });
  const outcome = changeAll((step) => {
    step.add("ctTemplates", template);
    step.add("acts", newAct("memo", { title, desc: fields.name }));
  });
  return { template, outcome };
}

function freeName(base: string): string {
  const taken = new Set(ctTpls().map(({ name }) => name));
  let name = `${base} 복사본`;
  for (let count = 2; taken.has(name); count++) name = `${base} 복사본 ${count}`;
  return name;
}

/** Copies a template, or the usual wording, and opens the copy. */
export async function ctTplCopy(id = ""): Promise<void> {
  const source = ctTplOf(id);
  const { template, outcome } = addTemplate(
    { name: freeName(source?.name ?? BASIC_NAME), body: source?.body ?? CT_SEED, from: source?.id ?? null },
    "계약서 틀 복사",
  );
  openTemplate(template.id);
  toast(saveText(await outcome, "복사했어요 — 이제 고칠 수 있어요"));
}

const LONGEST_NAME = 80;

/** A template from a file: unchecked, so no contract is begun on it before somebody calls it ready. */
export async function ctTplFromImport(name: string, body: string): Promise<void> {
  const { template, outcome } = addTemplate(
    { name: (name || "올린 계약서").slice(0, LONGEST_NAME), body, from: null },
    "계약서 틀 올리기",
  );
  openTemplate(template.id);
  toast(saveText(await outcome, "저장했어요 — 확인하고 고쳐 주세요"));
}

/** By its template's name alone, a contract is known to be with a performer. */
export const askToTurn = (count: number, toCast: boolean): Promise<boolean> =>
  askOk(`계약서 ${count}건이 ${toCast ? "출연 계약서" : "광고 계약서"}로 바뀌어요`, {
    desc: toCast
      ? "이 이름의 틀로 만든 계약서는 출연자와의 계약서로 봅니다."
      : "출연 계약서는 틀의 이름으로 알아봅니다. 다른 이름이면 PDF에 출연자의 주민등록번호와 계좌가 들어가지 않고, 진행표에는 계약서가 없는 것으로 나옵니다.",
    ok: "그래도 바꾸기",
    danger: true,
  });

export const mayDelete = (template: ContractTemplate): boolean => may("delete", "ctTemplates", template);

/** Contracts are drawn from their template, so one in use stays. */
function isUsed(id: string): boolean {
  const { length } = ctTplUsedBy(id);
  if (length) toast(`이 틀로 만든 계약서가 ${length}건 있어 지울 수 없어요`);
  return length > 0;
}

export async function ctTplDel(id: string): Promise<void> {
  const template = findOrTell("ctTemplates", id);
  if (!template || !mayDelete(template) || isUsed(id)) return;
  const isSure = await askOk(`${조사(`「${template.name}」`, "을")} 지울까요?`, {
    desc: "되돌릴 수 없습니다.",
    ok: "지우기",
    danger: true,
  });
  if (!isSure) return;
  // A colleague may have begun a contract on it since the page was read, which would lose its wording.
  await lookAgain({ contracts: "all" });
  if (!find("ctTemplates", id) || isUsed(id)) return;
  toast(saveText(await remove("ctTemplates", id), "지웠어요", "서버가 받지 않아 지우지 못했어요"));
}

/** A copy to keep or to take elsewhere. Nothing here reads it back. */
export function ctTplOut(id: string): void {
  const template = findOrTell("ctTemplates", id);
  if (!template) return;
  const { name, body, at } = template;
  download(`${name}.kvos-tpl.json`, JSON.stringify({ name, body, at }, null, 2), "application/json");
  toast("내려받았어요");
}

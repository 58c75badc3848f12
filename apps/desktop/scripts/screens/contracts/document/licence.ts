import type { Contract } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { findOrTell } from "../../../core/records/missing";
import { add, claim, saveText, stands } from "../../../core/records/save";
import { DB, find, S } from "../../../core/store";
import { newAct } from "../../../domain/acts";
import { renewContract } from "../../../domain/contracts/contract";
import { inquiriesFor } from "../../../domain/orders";
import { openFromServer } from "../../../pieces/stored-files";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

/** What a machine has read from a business licence waits until somebody has held it against the original. */

const isLicence = ({ kind, name }: { kind?: string; name?: string }): boolean =>
  /사업자|license/i.test(kind || name || "");

export const openLicence = (id: string, button: HTMLElement): Promise<void> =>
  openFromServer(button, async () => {
    const contract = find("contracts", id);
    const crm = contract?.crm;
    const order = crm ? inquiriesFor(crm)(contract) : undefined;
    const inquiries = DB.inquiries.filter(({ crmId }) => !!crm && crmId === crm);
    // The company may have another licence by now than at an earlier order.
    const files = [...(order ? [order] : []), ...inquiries].flatMap((inquiry) => inquiry.files ?? []);
    const licence = files.find((file) => isLicence(file) && file.path);
    if (!licence?.path) {
      toast("사업자등록증 파일을 찾을 수 없어요");
      return undefined;
    }
    return { path: licence.path, name: licence.name || "사업자등록증" };
  });

const comparedIn = ({ company, address, bizNum, ceo }: Contract): string =>
  Object.entries({ 상호: company, 주소: address, 사업자번호: bizNum, 대표: ceo })
    .map(([name, value]) => `${name} : ${value || "(비어 있음)"}`)
    .join("\n");

export async function confirmLicence(id: string): Promise<void> {
  const contract = findOrTell("contracts", id);
  if (!contract) return;
  const { crm, company, bizNum, ceo } = contract;
  const shown = comparedIn(contract);
  const isSure = await askOk("네 칸을 원본과 대조하셨나요?", {
    desc: `${shown}\n\n확인하면 PDF 를 만들 수 있게 됩니다.`,
    ok: "대조했습니다",
  });
  if (!isSure || !findOrTell("contracts", id)) return;
  const outcome = await claim("contracts", id, (one) => {
    if (comparedIn(one) !== shown) return false;
    Object.assign(one, { status: "confirmed", confirmedBy: S.me, confirmedAt: today() });
    renewContract(one);
    return true;
  });
  // A colleague has written there meanwhile: nobody has compared that.
  if (outcome === "late") return confirmLicence(id);
  const desc = `${company} · ${bizNum} · ${ceo} — 사업자등록증 원본과 대조 완료`;
  if (crm && stands(outcome)) void add("acts", newAct("memo", { crm, title: "계약서 정보 확인", desc }));
  toast(saveText(outcome, "확인했어요 — 이제 PDF 를 만들 수 있어요"));
}

import { 조사 } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { findOrTell } from "../../../core/records/missing";
import { claim, remove, saveText } from "../../../core/records/save";
import { find } from "../../../core/store";
import { advertiserOf } from "../../../domain/inquiries";
import { openAgain } from "../../../pieces/record-form";
import { closeSheetOf } from "../../../pieces/record-sheet";
import { openFromServer } from "../../../pieces/stored-files";
import { askOk, FOR_GOOD } from "../../../ui/layers/ask";
import { closeModal } from "../../../ui/layers/sheet";
import { copyAndTell, toast } from "../../../ui/layers/toast";

const PAPER_WORDS = {
  never: "이 버전에서는 자료를 열 수 없어요 · 앱을 업데이트해 주세요",
  failed: "자료를 열지 못했어요",
};

export async function openAttachment(id: string, at: number, button: HTMLElement): Promise<void> {
  const file = findOrTell("inquiries", id)?.files[at];
  if (file?.path)
    await openFromServer(button, async () => ({ ...file, name: file.name || "파일" }), PAPER_WORDS);
}

export async function copyDraft(id: string): Promise<void> {
  const script = findOrTell("inquiries", id)?.script;
  if (script) await copyAndTell(script, "대본을 복사했어요");
}

/** One that was registered can be put on hold as well: then it can be registered anew. */
export async function holdInquiry(id: string): Promise<void> {
  const was = find("inquiries", id)?.status;
  const sure = await askOk("이 문의를 보류할까요?", {
    desc: "문의함에는 남고, 확인 전 목록에서만 빠집니다.",
    ok: "보류",
  });
  if (!sure || !findOrTell("inquiries", id)) return;
  const outcome = await claim("inquiries", id, (inquiry) => {
    if (inquiry.status === "done" && was !== "done") return false;
    inquiry.status = "drop";
    return true;
  });
  if (outcome === "late") return toast("그 사이 고객관리에 등록된 문의예요");
  if (outcome !== "refused") closeSheetOf("inquiries", id);
  toast(saveText(outcome, "보류했어요", "서버가 받지 않아 보류하지 못했어요"));
}

const GONE = `문의함에서 사라지고 ${FOR_GOOD}`;
const REGISTERED = `${GONE}\n이미 고객관리에 등록한 건이에요. 광고주 쪽 기록은 그대로 남습니다.`;
const OPEN = `${GONE}\n받은 자료는 서버에 남으니 필요하면 먼저 열어 두세요.`;

export async function deleteInquiry(id: string): Promise<void> {
  const inquiry = findOrTell("inquiries", id);
  if (!inquiry) return;
  const sure = await askOk(`${조사(inquiry.brand || "이 문의", "를")} 지울까요?`, {
    desc: inquiry.status === "done" ? REGISTERED : OPEN,
    ok: "지우기",
    danger: true,
  });
  if (!sure || !findOrTell("inquiries", id)) return;
  // Left open, it would report its own record as missing.
  closeSheetOf("inquiries", id);
  const outcome = await remove("inquiries", id);
  if (outcome === "refused") void openAgain(() => hooks.inqSheet?.(id));
  toast(saveText(outcome, "문의를 지웠어요", "서버가 받지 않아 지우지 못했어요"));
}

export function showAdvertiser(id: string): void {
  const inquiry = findOrTell("inquiries", id);
  if (!inquiry) return;
  const brand = advertiserOf(inquiry);
  closeModal();
  if (brand) hooks.crmSheet?.(brand.id);
  else toast("연결된 광고주를 찾을 수 없어요");
}

import type { Brand, Inquiry } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { dotted, 조사 } from "../../../base/korean";
import { may } from "../../../core/access";
import { hooks } from "../../../core/hooks";
import { isRunning, once } from "../../../core/once";
import { addDerived } from "../../../core/records/derived";
import { findOrTell } from "../../../core/records/missing";
import { readAgain } from "../../../core/records/read-again";
import { RECORD_NAME } from "../../../core/records/record-names";
import {
  add,
  beforeChange,
  changeAll,
  claim,
  conclude,
  type Outcome,
  remove,
  saveText,
} from "../../../core/records/save";
import { untilComplete } from "../../../core/records/until-complete";
import { find } from "../../../core/store";
import { lookAtDeals } from "../../../domain/contracts/draft";
import {
  advertiserOf,
  inquiryPapers,
  lentBy,
  mayBeNamesake,
  namesAnotherBrand,
  otherContact,
  plannedDocs,
  readingLeft,
} from "../../../domain/inquiries";
import type { LeadDoc } from "../../../domain/words";
import { saveScriptDoc } from "../../../pieces/documents/script";
import { closeSheetOf, isSheetOpen, redrawSheet } from "../../../pieces/record-sheet";
import { askOk, askPick } from "../../../ui/layers/ask";
import { escapeTaken } from "../../../ui/layers/escape";
import { mdl } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { brandFromInquiry, type FirstOrder, fillBrand, hasOrder, registerFor } from "./order";

const DOC_NAMES: Readonly<Partial<Record<LeadDoc, string>>> = {
  script: RECORD_NAME.scripts,
  contract: RECORD_NAME.contracts,
  campaign: RECORD_NAME.campaigns,
};

interface Answer {
  /** The inquiry is added to the advertiser who is known already. */
  joins: boolean;
  /** The project and its documents are wanted. */
  documents: boolean;
}

/** What becomes of an inquiry. Nothing when the person would rather not. */
async function ask(inquiry: Inquiry, known: Brand | undefined): Promise<Answer | null> {
  if (!known) {
    const documents = await askDocuments(inquiry);
    return documents === null ? null : { joins: false, documents };
  }
  const title = `${known.brand} 에 이 내용을 더할까요?`;
  const desc = "비어 있는 칸만 채웁니다 · 이미 적힌 값은 그대로";
  const doubt = namesAnotherBrand(inquiry, known)
    ? "메일 주소는 같은데 브랜드 이름이 달라요"
    : mayBeNamesake(inquiry, known) && "이름으로만 찾았어요 — 다른 곳일 수 있어요";
  const joins = doubt
    ? await askPick(
        title,
        [
          { value: true, label: "등록" },
          { value: false, label: `${inquiry.brand} 새로 만들기` },
        ],
        { desc: `${desc}\n${doubt}` },
      )
    : (await askOk(title, { desc, ok: "등록" })) || null;
  if (joins === null) return null;
  return joins ? { joins, documents: true } : ask(inquiry, undefined);
}

/** Whether a new advertiser gets the project and its documents at once. */
async function askDocuments(inquiry: Inquiry): Promise<boolean | null> {
  const title = `${조사(inquiry.brand || "이 문의", "을")} 고객관리에 등록할까요?`;
  const { planned, made } = plannedDocs(inquiry);
  if (made.length) {
    const names = made.map((kind) => DOC_NAMES[kind]).join(" · ");
    return askPick(title, [
      { value: true, label: "등록하고 서류도 만들기", desc: `${names} · 폼 내용으로 채워서` },
      { value: false, label: "등록만 하기", desc: "서류는 나중에 광고주 카드에서" },
    ]);
  }
  const desc = planned.includes("proposal")
    ? "제안서는 광고주 카드에서 만드세요"
    : "리드로 들어갑니다 · 계약까지 가면 단계를 올려 주세요";
  return (await askOk(title, { desc, ok: "등록" })) || null;
}

const REGISTERED = "이미 고객관리에 등록한 건이에요";

/** The inquiry as the company has it now, with the advertiser it belongs to. Says what stands in the way. */
async function lookAnew(id: string): Promise<{ inquiry: Inquiry; known: Brand | undefined } | undefined> {
  const read = readAgain({ inquiries: [id], crm: "all" }).then(
    // Names and papers depend on what has been ordered and filed before.
    () => untilComplete(["files", "projects", "scripts"]),
    () => false,
  );
  if (!(await beforeChange(read))) {
    toast("서버에서 최신 내용을 읽지 못해 등록하지 않았어요 — 잠시 뒤 다시 해 주세요");
    return undefined;
  }
  const inquiry = findOrTell("inquiries", id);
  if (!inquiry) return undefined;
  if (inquiry.status === "done") {
    toast(REGISTERED);
    return undefined;
  }
  return { inquiry, known: advertiserOf(inquiry) };
}

const REFUSED = "서버가 받지 않아 등록하지 못했어요";
const NOT_TAKEN: Readonly<Record<Exclude<Outcome, "taken">, string>> = {
  refused: REFUSED,
  gone: REFUSED,
  waiting: "광고주를 서버가 아직 못 받았어요 — 잠시 뒤 다시 눌러 주세요",
};

/** A registration that broke off has filed the papers or not, and somebody may have thrown one away since. */
const fileLeftPapers = (inquiry: Inquiry, crm: string, anew: boolean): Promise<void> =>
  addDerived("files", may("create", "files") ? inquiryPapers(inquiry, crm, { anew }) : []).catch((error) =>
    console.warn("[문의] 자료", error),
  );

/** The copy that lies among the advertiser's papers. Nobody waits for it. */
function fileDraft({ script }: FirstOrder, inquiry: Inquiry, brand: Brand): void {
  if (!script || !inquiry.script || !find("scripts", script.id)) return;
  saveScriptDoc(script, brand).catch((error) => console.warn("[문의] 대본 문서", error));
}

/** Takes the inquiry for an advertiser. "late" where a colleague has done so meanwhile. */
const claimFor = (crm: string, { id, crmId: was, status }: Inquiry): Promise<Outcome | "late"> =>
  claim("inquiries", id, (one) => {
    const isFree = one.status === status && one.crmId === was;
    if (!isFree) return false;
    // Should this break off, the next try goes on with this advertiser, also where the inquiry was on hold.
    one.status = "new";
    // The script of an earlier one is none of theirs.
    if (was !== crm) one.scriptId = null;
    one.crmId = crm;
    return true;
  });

/** Adds the inquiry to the advertiser who is `known`, or makes one of it. */
async function register(inquiry: Inquiry, known: Brand | undefined, documents: boolean): Promise<void> {
  const { id } = inquiry;
  if (known) await lookAtDeals(known.id);
  if (readingLeft(inquiry)) return toast("사업자등록증을 아직 읽는 중이에요 — 잠시 뒤에 등록해 주세요");

  const brand = known ?? brandFromInquiry(inquiry);
  const lent = known && lentBy(inquiry, known);
  const arrived = known
    ? await conclude("crm", known.id, (one) => fillBrand(one, inquiry))
    : await add("crm", brand);
  // Without the advertiser on the server, all the rest would hang on nothing.
  if (arrived !== "taken") return toast(NOT_TAKEN[arrived]);
  // Once claimed, it names an advertiser in any case.
  const { crmId: was } = inquiry;
  if ((await claimFor(brand.id, inquiry)) === "late") {
    if (!known) await remove("crm", brand.id);
    return toast(REGISTERED);
  }

  if (was) await fileLeftPapers(inquiry, brand.id, was !== brand.id);
  let order: FirstOrder = { made: [] };
  const wanted = documents && !hasOrder(inquiry, brand.id) ? plannedDocs(inquiry).planned : [];
  const outcome = await changeAll((step) => {
    order = registerFor(step, find("inquiries", id) ?? inquiry, brand, { wanted, isNew: !known, was });
  });
  fileDraft(order, inquiry, brand);
  const made = order.made.length ? `등록하고 ${조사(order.made.join("·"), "을")} 만들었어요` : "등록했어요";
  const other = lent || (otherContact(inquiry, brand) && "문의한 담당자는 기록에 남겼어요");
  const done = known ? dotted("기존 광고주에 내용을 더했어요", other) : `고객관리에 ${made}`;
  // Whoever has gone on to something else stays there.
  if (isSheetOpen("inquiries", id) && !escapeTaken()) {
    closeSheetOf("inquiries", id);
    hooks.crmSheet?.(brand.id);
  }
  toast(saveText(outcome, done, "저장하지 못했어요"));
}

async function askAndRegister(id: string): Promise<void> {
  const shown = await lookAnew(id);
  const answer = shown && (await ask(shown.inquiry, shown.known));
  if (!answer) return;
  // The question may have stood there for a while, and colleagues see the same inquiry.
  const now = await lookAnew(id);
  if (!now) return;
  // The answer was about another advertiser.
  if (now.known?.id !== shown.known?.id) return askAndRegister(id);
  await register(now.inquiry, answer.joins ? now.known : undefined, answer.documents);
}

const workOn = (id: string): string => `inquiry ${id}`;
export const isRegistering = (id: string): boolean => isRunning(workOn(id));

/** Turns an inquiry into an advertiser, or adds it to one, with what the first order needs. */
export async function registerInquiry(id: string): Promise<void> {
  const running = once(workOn(id), () => askAndRegister(id));
  if (isSheetOpen("inquiries", id)) redrawSheet();
  await running;
  if (!isSheetOpen("inquiries", id)) return;
  redrawSheet();
  // Out of reach meanwhile, the button has lost the focus.
  if (!escapeTaken() && !mdl().contains(document.activeElement)) $("#inq-ok, #inq-go")?.focus();
}

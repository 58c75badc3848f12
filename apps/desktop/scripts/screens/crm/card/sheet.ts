import type { Brand } from "../../../../../../contracts";
import { $, fragmentOf } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { PICTURE_MS } from "../../../base/wait";
import { hooks } from "../../../core/hooks";
import { go } from "../../../core/navigation";
import { unread } from "../../../core/records/save";
import { markScrollables } from "../../../core/scrolling";
import { find } from "../../../core/store";
import { actsOf } from "../../../domain/acts";
import { followMails } from "../../../domain/sending/never-left";
import type { TIERS } from "../../../domain/words";
import { openFile } from "../../../pieces/file-rows";
import { closeSheetOf, recordSheet, redrawSheet } from "../../../pieces/record-sheet";
import { openFileRecord } from "../../../pieces/stored-files";
import { openDoc } from "../../../tools/open-record";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { closeModal, mdl } from "../../../ui/layers/sheet";
import { crmModal } from "../list/brand-dialog";
import { deleteBrand } from "../list/remove";
import { makeBrief } from "./brief/file";
import { businessPart, crmBizSheet } from "./business";
import { confirmBusiness, setGrade, setOwner, setStage } from "./changes";
import { deletePaperFile, documentsPart, materialsPart, wireDocuments } from "./documents";
import { headPart, showOwner } from "./head";
import { infoPart, isWritingInfo, wireInfo } from "./info";
import { openLog } from "./log-dialog";
import { makeBar, makePaper, makeProject, makeRound } from "./make";
import { marketingPart } from "./marketing";
import { papersPart, wireDocDrag } from "./papers";
import type { BrandCard } from "./parts";
import { timelinePart } from "./timeline";
import { openRoundOfBrand, projectsPart, roundsPart, tasksPart } from "./work";

const FOOT = html`<footer class="mdl-f">
  <button type="button" class="btn quiet danger left" data-a="delete">삭제</button>
  <button type="button" class="btn quiet" data-a="edit">정보 수정</button>
  <button type="button" class="btn" data-a="brief" title="이 회사를 한 장으로 정리해 서류함에 넣습니다">회사 브리프 <span class="tag">BETA</span></button></footer>`;

/** What has gathered over the years. It stands last, and is most of the card. */
const gathered = (brand: Brand, acts = actsOf(brand.id)): Markup =>
  html`${papersPart(brand)}${documentsPart(brand)}${materialsPart(brand.id)}${timelinePart(brand, acts)}`;

function view(brand: Brand, unfolded: boolean, whole: boolean): Markup {
  // The whole log is gone through once.
  const acts = actsOf(brand.id);
  return html`<div data-id="${brand.id}">
  ${headPart(brand, unfolded, acts[0])}${makeBar()}${roundsPart(brand.id)}${unfolded && infoPart(brand)}${businessPart(brand, unfolded)}
  ${projectsPart(brand.id)}${tasksPart(brand.id)}${marketingPart(brand.id)}${whole && gathered(brand, acts)}${FOOT}</div>`;
}

/** Completes a card that has just opened: at once where that is in sight, else after the first picture. */
function complete(root: HTMLElement, id: string, signal: AbortSignal): void {
  const sheet = mdl();
  const brand = find("crm", id);
  if (sheet.scrollHeight > sheet.clientHeight)
    // Any other draw has completed it by then.
    setTimeout(() => signal.aborted || redrawSheet(), PICTURE_MS);
  else if (brand) $(".mdl-f", root)?.before(fragmentOf(gathered(brand)));
}

/** Leaves the card for whatever is opened. */
const leave =
  (open: (id: string) => void) =>
  (id: string): void => {
    closeModal();
    open(id);
  };

const deleted = (links: number): string =>
  links ? `삭제했습니다 · 연결된 ${links}건은 남겨뒀어요` : "삭제했습니다";

/** Everything that hangs on one advertiser, over any screen. */
export function crmSheet(id: string): void {
  let unfolded = false;
  const card: BrandCard = {
    id,
    fold() {
      unfolded = false;
    },
  };
  const actions: Actions = {
    ...openFile,
    "log-call": () => openLog(id, "call"),
    "log-sms": () => openLog(id, "sms"),
    "log-meet": () => openLog(id, "meet"),
    "log-memo": () => openLog(id, "memo"),
    mail: leave(() => void hooks.openMail?.({ to: [id] })),
    info() {
      unfolded = !unfolded;
      redrawSheet();
    },
    stage: (stage) => setStage(card, stage as Brand["stage"]),
    owner: (staffId) => setOwner(card, staffId),
    grade: (grade) => setGrade(card, grade as keyof typeof TIERS),
    business: () => crmBizSheet(id),
    "confirm-business": () => void confirmBusiness(card),
    project: () => makeProject(id),
    "new-round": (_, button) => void makeRound(id, button as HTMLButtonElement),
    "new-proposal": () => void makePaper("proposal", id),
    "new-script": () => void makePaper("script", id),
    "new-contract": () => void makePaper("contract", id),
    "add-proposal": () => void makePaper("proposal", id),
    "add-script": () => void makePaper("script", id, "대본 문서를 만들었어요"),
    "add-contract": () => void makePaper("contract", id),
    "open-script": leave((paper) => openDoc("script", paper)),
    "open-proposal": leave((paper) => openDoc("proposal", paper)),
    "open-contract": leave((paper) => openDoc("contract", paper)),
    round: (round) => openRoundOfBrand(id, round),
    "open-project": leave((project) => hooks.projSheet?.(project)),
    task: leave((task) => hooks.taskModal?.(task)),
    schedule: leave(() => void go("sched")),
    "open-file": (file, button) => void openFileRecord(file, button),
    "delete-file": (file) => void deletePaperFile(file),
    edit: () => crmModal(id),
    brief: (_, button) => void makeBrief(id, button),
    delete: () => void deleteBrand(id, deleted, () => closeSheetOf("crm", id)),
  };
  let isNew = true;
  let isWhole = false;
  recordSheet("crm", id, {
    view(brand) {
      // A draw may have waited for the mouse, and its person has gone on to the next field.
      unfolded ||= isWritingInfo(id);
      // What is still to come from the server is waited for as a whole.
      isWhole = !isNew || unread().length > 0;
      return view(brand, unfolded, isWhole);
    },
    wire(root, _, signal) {
      if (isNew) {
        // Sizes are read here, before anything else changes.
        showOwner(root);
        if (!isWhole) complete(root, id, signal);
        void hooks.boardLook?.(id);
      }
      isNew = false;
      followMails();
      wireInfo(root, card, signal);
      wireActions(root, actions, signal);
      wireDocuments(root, id, signal);
      wireDocDrag(root, id);
      markScrollables(root);
    },
  });
}

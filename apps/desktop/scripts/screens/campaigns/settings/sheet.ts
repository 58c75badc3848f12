import { CAMP_STATUS, type Campaign } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { may } from "../../../core/access";
import { holdsDrafts } from "../../../core/drafts";
import { findOrTell } from "../../../core/records/missing";
import { change, saveText, stands } from "../../../core/records/save";
import { find, S } from "../../../core/store";
import type { Word } from "../../../domain/words";
import { saveForm } from "../../../pieces/record-form";
import { recordSheet } from "../../../pieces/record-sheet";
import { openDoc } from "../../../tools/open-record";
import { fieldText, onSubmit } from "../../../ui/fields/form";
import { option } from "../../../ui/fields/options";
import { withButton } from "../../../ui/fields/with-button";
import { wireActions } from "../../../ui/hand/actions";
import { closeButton, closeModal, isShown } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { offerUpdate } from "../share/offer-update";
import { channelFields, followChannel } from "./channel";
import {
  type Eyes,
  followPapers,
  linkedIn,
  PAPER_KINDS,
  paperRow,
  ROUND_PAPERS,
  type RoundPaper,
} from "./papers";
import { deleteRound } from "./remove";

const REFUSED = "서버가 받지 않아 저장하지 못했어요";
const TEXTS = ["round", "brand", "product", "note", "video"] as const;
type Text = (typeof TEXTS)[number];

function text(round: Campaign, field: Text, label: string, hint: string, more: Markup = nothing): Markup {
  return html`<label><span class="lbl">${label}</span><input class="field" name="${field}" data-keep maxlength="${field === "video" || field === "note" ? 2000 : 200}" placeholder="${hint}" autocomplete="off" value="${round[field]}"${more}></label>`;
}

const statusOf = (key: string): Word => {
  const [label, look] = CAMP_STATUS[key as Campaign["status"]] ?? CAMP_STATUS.ready;
  return [label, look];
};

function statusField({ status }: Campaign): Markup {
  const options = Object.entries(CAMP_STATUS).map(([key, [label]]) => option(key, label, status));
  return html`<label><span class="lbl">상태</span><span class="row keep"><select class="field pick grow" name="status" data-keep>${options}</select><span class="tag" id="cp-status-tag"></span></span></label>`;
}

const part = (title: string, content: Markup): Markup =>
  html`<section class="part"><h3 class="part-t">${title}</h3>${content}</section>`;

function view(round: Campaign): Markup {
  const { crm, brand, round: name, channel } = round;
  const advertiser = find("crm", crm)?.brand ?? "";
  return html`<form novalidate><h2 class="mdl-t">캠페인 설정</h2><p class="mdl-s">${brand || advertiser} ${name}</p>
    ${part(
      "무엇을 · 어디에",
      html`<div class="two">${text(round, "round", "회차", "1차", html` data-focus`)}${statusField(round)}</div>${channelFields(channel)}
      <div class="two"><div>${text(round, "brand", "브랜드", advertiser || "브랜드명")}<p class="hint">광고주 대시보드에 이 이름으로 보입니다</p></div>${text(round, "product", "제품", "예: 여름 파우치")}</div>`,
    )}
    ${part("이 회차에 걸어 둘 것", html`${PAPER_KINDS.map((kind) => paperRow(kind, round))}`)}
    ${part(
      "기타",
      html`${text(round, "note", "비고", "7/20 출시 예정")}${text(round, "video", "완성 영상 주소", "https://youtube.com/shorts/… 또는 인스타·틱톡 주소")}
      <p class="hint">유튜브는 대시보드에서 바로 재생됩니다. 인스타·틱톡은 눌러서 원본으로 갑니다.</p>`,
    )}
    <div class="mdl-f">${may("delete", "campaigns", round) && html`<button type="button" class="btn quiet danger left" data-a="delete">삭제</button>`}
      ${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;
}

/** Writes what was changed in the sheet, and nothing else: an untouched field keeps whatever it holds. */
function edit(sheet: HTMLElement, seen: Campaign, eyes: Eyes): (round: Campaign) => void {
  const field = (name: string) => fieldText(sheet, name);
  return (round) => {
    for (const name of TEXTS) {
      const typed = field(name);
      if (typed !== (seen[name] ?? "").trim() && (typed || name !== "round")) round[name] = typed;
    }
    const channel = field("channel");
    if (channel !== seen.channel.trim()) round.channel = channel;
    const status = field("status") as Campaign["status"];
    if (statusOf(status)[0] !== statusOf(seen.status)[0]) round.status = status;
    for (const kind of PAPER_KINDS) {
      const { share } = ROUND_PAPERS[kind];
      const linked = linkedIn(sheet, kind) || null;
      const isShown = !!linked && eyes[kind];
      if (linked !== (seen[kind] || null)) round[kind] = linked;
      if (isShown !== (seen[share] && !!seen[kind])) round[share] = isShown;
    }
  };
}

const shows = (round: Campaign, kind: RoundPaper): boolean =>
  round[ROUND_PAPERS[kind].share] && !!round[kind];

/** The eye is closed, and the advertiser may go on reading. */
async function tellOfHidden(before: Campaign, after: Campaign): Promise<void> {
  const hidden = PAPER_KINDS.filter((kind) => shows(before, kind) && !shows(after, kind));
  const names = hidden.map((kind) => ROUND_PAPERS[kind].name).join("·");
  if (names)
    await offerUpdate(
      after,
      `광고주 화면에 아직 ${조사(names, "이")} 보일 수 있어요`,
      "「내용 갱신」을 눌러야 감춰집니다.",
    );
}

type Texts = Readonly<Record<string, FormDataEntryValue>>;
const textsIn = (sheet: HTMLElement): Texts =>
  Object.fromEntries(new FormData($<HTMLFormElement>("form", sheet) ?? undefined));

interface Unsaved {
  texts: Texts;
  eyes: Eyes;
}

/** What was not saved yet when somebody went to look at a linked document, by round: it waits for these settings. */
const left = new Map<string, Unsaved>();
holdsDrafts("캠페인", () =>
  [...left].some(([id, { texts }]) => !!find("campaigns", id) && Object.keys(texts).length > 0),
);

/** Puts back what was written; closing the sheet asks about it as before. */
function writeAgain(sheet: HTMLElement, texts: Texts): void {
  for (const [name, text] of Object.entries(texts)) {
    const field = $<HTMLInputElement | HTMLSelectElement>(`[name=${name}]`, sheet);
    if (field) field.value = String(text);
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  }
}

/** Goes to a linked document. Its link is kept, and the way back leads to these settings again. */
async function openPaper(
  sheet: HTMLElement,
  id: string,
  kind: RoundPaper,
  keep: () => Unsaved,
): Promise<void> {
  const paper = linkedIn(sheet, kind);
  if (!paper) return;
  const links = { script: linkedIn(sheet, "script") || null, prop: linkedIn(sheet, "prop") || null };
  const round = find("campaigns", id);
  // What hangs there already opens at once, also without a line.
  const hangs = PAPER_KINDS.every((one) => links[one] === (round?.[one] || null));
  const outcome = hangs ? "taken" : await change("campaigns", id, (one) => void Object.assign(one, links));
  toast(saveText(outcome, "", REFUSED));
  if (!stands(outcome) || !isShown(sheet)) return;
  S.backTo = { kind: "campEdit", id };
  left.set(id, keep());
  closeModal(sheet);
  openDoc(kind === "prop" ? "proposal" : "script", paper);
}

/** What a round cannot work out by itself. Its days are entered on the card alone. */
export function campEdit(id: string): void {
  const found = findOrTell("campaigns", id);
  if (!found) return;
  const seen = structuredClone(found);
  const before = left.get(id);
  left.delete(id);
  const eyes: Eyes = before?.eyes ?? { script: seen.shareScript, prop: seen.shareProp };
  let shown: Texts | undefined;
  const unsaved = (sheet: HTMLElement): Unsaved => {
    // The links are saved by then.
    const changed = Object.entries(textsIn(sheet)).filter(
      ([name, text]) => !PAPER_KINDS.some((kind) => kind === name) && text !== shown?.[name],
    );
    return { texts: Object.fromEntries(changed), eyes };
  };
  recordSheet("campaigns", id, {
    view: () => view(seen),
    asOpened: true,
    wire(sheet, _, signal) {
      const follow = (): void => {
        followChannel(sheet);
        followPapers(sheet, seen, eyes);
        const tag = $("#cp-status-tag", sheet);
        const [label, look] = statusOf(fieldText(sheet, "status"));
        if (tag) Object.assign(tag, { textContent: label, className: `tag ${look}` });
      };
      sheet.addEventListener("change", follow, { signal });
      wireActions(
        sheet,
        {
          eye(_id, { dataset }) {
            const kind = dataset.k as RoundPaper;
            eyes[kind] = !eyes[kind];
            follow();
          },
          edit(_id, { dataset }) {
            const open = () => openPaper(sheet, id, dataset.k as RoundPaper, () => unsaved(sheet));
            // The links are sent first, and nobody is taken out of a sentence when that is done.
            void withButton($<HTMLButtonElement>(".mdl-f .pri", sheet), open);
          },
          delete: () => void deleteRound(id, () => campEdit(id)),
        },
        signal,
      );
      const save = async () => {
        const change = edit(sheet, seen, eyes);
        // What a colleague has hidden meanwhile, they were told of themselves.
        const chosen = structuredClone(seen);
        change(chosen);
        const outcome = await saveForm(sheet, "campaigns", { seen, isNew: false }, change, [
          "저장했어요",
          REFUSED,
        ]);
        if (stands(outcome)) void tellOfHidden(seen, chosen);
      };
      onSubmit(sheet, save, signal);
      follow();
      if (shown) return;
      shown = textsIn(sheet);
      if (!before) return;
      writeAgain(sheet, before.texts);
      follow();
    },
  });
}

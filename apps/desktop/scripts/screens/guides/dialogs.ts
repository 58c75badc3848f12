import type { Guide } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { may } from "../../core/access";
import { findOrTell } from "../../core/records/missing";
import { DB, S } from "../../core/store";
import { BRAND } from "../../domain/company";
import { askDelete } from "../../domain/deletes";
import {
  type Checked,
  gdNormalizeUrl,
  type PublicLink,
  plNormalizePath,
  plRows,
} from "../../domain/public-links";
import { removeShown, saveForm, typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { groupField, groupIn, wireGroups } from "../../ui/fields/group-field";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { ALL_GROUPS, guideGroups, seenGuides } from "./state";

interface Named {
  title: string;
  desc: string;
  group: string;
}

/** What both dialogs ask. The server takes so many letters, and no more. */
const common = (
  { title, desc, group }: Named,
  {
    heading,
    about,
    address,
    groups,
    more,
    canDrop,
  }: Record<"heading" | "about" | "address", string> & {
    groups: readonly string[];
    more: Markup;
    canDrop: boolean;
  },
): Markup => html`<form><h2 class="mdl-t">${heading}</h2><p class="mdl-s">${about}</p>
  <label><span class="lbl">이름</span><input class="field" name="title" value="${title}" maxlength="120" autocomplete="off" data-focus></label>
  <label><span class="lbl">주소</span><input class="field" name="address" value="${address}" inputmode="url" autocomplete="off" spellcheck="false"></label>
  <p class="hint" id="gd-seen" role="status"></p>
  <label><span class="lbl">설명</span><input class="field" name="desc" value="${desc}" maxlength="300" autocomplete="off"></label>
  <span class="lbl">묶음</span>${groupField(groups, group, "묶음")}${more}
  <div class="mdl-f">${canDrop && html`<button type="button" class="btn quiet danger left" data-a="delete">삭제</button>`}
    ${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;

/** Tells beside the address what would be stored, while it is being typed. */
function showAddress(
  sheet: HTMLElement,
  check: (typed: string) => Checked,
  whole: (value: string) => string,
) {
  const field = $<HTMLInputElement>("[name=address]", sheet);
  const seen = $("#gd-seen", sheet);
  const show = (): void => {
    const typed = field?.value ?? "";
    const { value, fault } = check(typed);
    // What a new one begins with is nobody's mistake.
    const isBegun = !!typed && !(fault && typed === field?.defaultValue);
    write(seen, fault ? (isBegun ? fault : "") : whole(value ?? ""));
    seen?.classList.toggle("bad", !!fault && isBegun);
  };
  field?.addEventListener("input", show);
  show();
}

/** What both forms hold, by the names of the record. */
const commonIn = (sheet: HTMLElement): Named => ({
  title: fieldText(sheet, "title"),
  group: groupIn(sheet),
  desc: fieldText(sheet, "desc"),
});

/** The address as it is stored, or as it was typed where it cannot be read. */
function readAs(check: (typed: string) => Checked, sheet: HTMLElement): string {
  const typed = fieldText(sheet, "address");
  return check(typed).value ?? typed;
}

/**
 * Whether something is missing, which is said at its field. An address that cannot be read is told of once somebody
 * writes it, not to those who change something else.
 */
function lacks(sheet: HTMLElement, address: Checked | undefined): boolean {
  const { title, group } = commonIn(sheet);
  const [field, fault] = !title
    ? ["title", "이름을 적어 주세요"]
    : group
      ? ["address", address?.fault]
      : ["newGroup", "묶음 이름을 적어 주세요"];
  if (!fault) return false;
  toast(fault);
  $(`[name=${field}]`, sheet)?.focus();
  return true;
}

/** An address of the company's own site. Without an id: a new one. */
export function plModal(id?: string): void {
  const last = Math.max(0, ...DB.publicLinks.map(({ ord }) => ord));
  const groups = [...new Set(plRows().map(({ group }) => group))];
  const found = id
    ? findOrTell("publicLinks", id)
    : newRecord("publicLinks", { group: groups[0] ?? "", ord: last + 10, by: S.me });
  if (!found) return;
  const [seen, isNew] = [structuredClone(found), !id];
  const sheet = openModal(
    common(seen, {
      heading: isNew ? "자사 주소 추가" : "주소 고치기",
      about: `${BRAND.site}/pricing`,
      address: seen.path,
      groups,
      canDrop: !isNew,
      more: html`<div class="two"><label><span class="lbl">순서</span><input type="number" class="field" name="ord" min="0" max="99999" step="1" required value="${seen.ord}"></label>
        <div><span class="lbl">보여 주는 방법</span>${chips(
          "show",
          [
            { value: "link", label: "링크" },
            { value: "note", label: "안내만" },
          ],
          seen.noLink ? "note" : "link",
        )}</div></div>`,
    }),
  );
  wireGroups(sheet);
  wireOneChip(sheet, "show");
  showAddress(sheet, plNormalizePath, (path) => BRAND.site + path);
  wireActions(sheet, { delete: () => id && dropLink(id) });
  const typed = typedSince(isNew, () => ({
    ...commonIn(sheet),
    path: readAs(plNormalizePath, sheet),
    ord: Number(fieldText(sheet, "ord")),
    noLink: chosenChips(sheet, "show")[0] === "note",
  }));
  onSubmit(sheet, () => {
    const fields = typed();
    if (lacks(sheet, fields.path === undefined ? undefined : plNormalizePath(fields.path))) return;
    const edit = (link: PublicLink): void => void Object.assign(link, fields);
    return saveForm(sheet, "publicLinks", { seen, isNew }, edit, [
      isNew ? "주소를 추가했어요" : "주소를 고쳤어요",
      "",
    ]);
  });
}

async function dropLink(id: string): Promise<void> {
  const link = findOrTell("publicLinks", id);
  if (!link) return;
  if (!may("delete", "publicLinks", link)) return toast("만든 사람이나 PM 만 지울 수 있어요");
  const open = () => plModal(id);
  await removeShown("publicLinks", link, link.title, open, ["주소를 지웠어요", ""], (copy) =>
    askDelete(`「${link.title}」 주소`, copy),
  );
}

const LEVELS: readonly { value: Guide["lock"]; label: string }[] = [
  { value: "", label: "전원" },
  { value: "lead", label: "팀장 이상" },
  { value: "pm", label: "PM만" },
];
/** Nobody closes a document to themselves. */
const levelsFor = (guide: Guide) =>
  LEVELS.filter(({ value }) => may("create", "guides", { ...guide, lock: value }));

/** A document of another site. Without an id: a new one. */
export function gdModal(id?: string): void {
  const found = id
    ? findOrTell("guides", id)
    : newRecord("guides", { url: "https://", group: "업무 가이드" });
  if (!found) return;
  const [seen, isNew] = [structuredClone(found), !id];
  const sheet = openModal(
    common(seen, {
      heading: isNew ? "바깥 문서 추가" : "바깥 문서 고치기",
      about: "구글 문서·노션처럼 우리 사이트 밖에 있는 자료",
      address: seen.url,
      groups: guideGroups(seenGuides()).filter((group) => group !== ALL_GROUPS),
      canDrop: !isNew && may("delete", "guides", seen),
      more: html`<span class="lbl">열람 범위</span>${chips("lock", levelsFor(seen), seen.lock)}`,
    }),
  );
  wireGroups(sheet);
  wireOneChip(sheet, "lock");
  showAddress(sheet, gdNormalizeUrl, (url) => url);
  wireActions(sheet, { delete: () => id && dropGuide(id) });
  const typed = typedSince(isNew, () => {
    const [lock = ""] = chosenChips(sheet, "lock") as Guide["lock"][];
    return { ...commonIn(sheet), url: readAs(gdNormalizeUrl, sheet), lock };
  });
  onSubmit(sheet, () => {
    const fields = typed();
    if (lacks(sheet, fields.url === undefined ? undefined : gdNormalizeUrl(fields.url))) return;
    const edit = (guide: Guide): void => void Object.assign(guide, fields);
    return saveForm(sheet, "guides", { seen, isNew }, edit, [
      isNew ? "바깥 문서를 추가했어요" : "바깥 문서를 고쳤어요",
      "",
    ]);
  });
}

async function dropGuide(id: string): Promise<void> {
  const guide = findOrTell("guides", id);
  if (!guide) return;
  const open = () => gdModal(id);
  await removeShown("guides", guide, guide.title, open, ["바깥 문서를 지웠어요", ""], (copy) =>
    askDelete(`「${guide.title}」 문서`, copy),
  );
}

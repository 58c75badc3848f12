/*
 * Adds, edits and deletes a channel in a modal form. `chModal` copies the record, draws the copy
 * with `view` and wires the chips, the group field and the buttons. On submit, `typed` reads the
 * form, an unreadable link stops the save, and otherwise `saveForm` writes the fields. The delete
 * button leads to `removeChannel`, which looks the record up again.
 */
import type { Channel } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { may } from "../../core/access";
import { findOrTell } from "../../core/records/missing";
import { S } from "../../core/store";
import { UNREADABLE } from "../../domain/public-links";
import { PLATS } from "../../domain/words";
import { pickLink, recordField } from "../../pieces/pickers";
import { removeShown, saveForm, typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { groupField, groupIn, wireGroups } from "../../ui/fields/group-field";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { channelLink } from "./link";
import { channelGroups } from "./view";

const FIRST_GROUP = "벤타 코리아";
const CLIENT_GROUP = "고객 채널";
const OTHER_GROUP = "기타";

/**
 * Starts in the first group that exists; `FIRST_GROUP` serves only while there are no channels.
 */
const newChannel = (): Channel =>
  newRecord("channels", { name: "", url: "", group: channelGroups()[0] ?? FIRST_GROUP, by: S.me });

const platforms = Object.entries(PLATS).map(([value, { n }]) => ({ value, label: n }));
const KINDS = [
  { value: "own", label: "자사" },
  { value: "client", label: "고객" },
];

function view({ name, plat, url, kind, group, crm }: Channel, isNew: boolean): Markup {
  // A new channel's group may not exist yet, as groups come from stored channels, so it is added
  // to have a choice to show. The set keeps it from appearing twice.
  const groups = [...new Set([...channelGroups(), ...(isNew ? [group] : [])])];
  // Any kind other than `client` is shown as `own`. The brand field is drawn in both cases and
  // merely hidden, so switching the kind can reveal it without drawing the form again.
  return html`<form><h2 class="mdl-t">${isNew ? "채널 추가" : "채널 수정"}</h2><p class="mdl-s">그룹으로 묶으면 화면에서 함께 표시됩니다</p>
    <label><span class="lbl">채널 이름</span><input class="field" name="name" value="${name}" placeholder="예: 벤타 뷰티" maxlength="120" autocomplete="off" data-focus></label>
    <span class="lbl">플랫폼</span>${chips("plat", platforms, plat)}
    <label><span class="lbl">링크</span><input class="field" name="url" value="${url}" placeholder="https://" inputmode="url" autocomplete="off" spellcheck="false"></label>
    <span class="lbl">구분</span>${chips("kind", KINDS, kind === "client" ? "client" : "own")}
    <span class="lbl">그룹</span>${groupField(groups, group, "그룹")}
    <div id="ch-brand"${kind !== "client" && html` hidden`}><span class="lbl">연결 광고주</span>${recordField("crm", crm)}</div>
    <div class="mdl-f">${!isNew && html`<button type="button" class="btn quiet danger left" data-a="delete">삭제</button>`}
      ${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;
}

async function removeChannel(id: string): Promise<void> {
  // Looked up at the press, since the channel may have gone while the form stood open.
  const channel = findOrTell("channels", id);
  if (!channel) return;
  // The button is drawn for each existing channel, so the right to delete has to be checked here.
  if (!may("delete", "channels", channel)) return toast("만든 사람이나 PM 만 지울 수 있어요");
  const words = ["삭제했습니다", "서버가 받지 않아 삭제하지 못했어요"] as const;
  await removeShown("channels", channel, channel.name, () => chModal(id), words);
}

/** Without an id: a new channel. */
export function chModal(id?: string): void {
  const found = id ? findOrTell("channels", id) : newChannel();
  if (!found) return;
  // The copy keeps the channel as it was when the form opened, even if the stored record changes
  // meanwhile; `saveForm` receives it as `seen`.
  const [seen, isNew] = [structuredClone(found), !id];
  const sheet = openModal(view(seen, isNew));
  wireOneChip(sheet, "plat");
  wireGroups(sheet);
  // Picking `client` reveals the brand field and presses the chip of the client group, if there is
  // one. Going back to `own` hides the field but leaves the group as chosen.
  wireOneChip(sheet, "kind", (kind) => {
    $("#ch-brand", sheet)?.toggleAttribute("hidden", kind !== "client");
    if (kind === "client") $(`[data-chips=group] [data-v="${CLIENT_GROUP}"]`, sheet)?.click();
  });
  wireActions(sheet, { link: pickLink, delete: () => id && removeChannel(id) });

  const typed = typedSince(isNew, () => {
    const [plat] = chosenChips(sheet, "plat") as Channel["plat"][];
    const [kind] = chosenChips(sheet, "kind") as Channel["kind"][];
    // Blank name and group get fallback words. The brand is kept only for a client channel, so
    // changing the kind to `own` clears it on saving, although the hidden field still holds a
    // value.
    return {
      name: fieldText(sheet, "name") || "무제 채널",
      plat,
      url: channelLink(plat, fieldText(sheet, "url")),
      kind,
      group: groupIn(sheet) || OTHER_GROUP,
      crm: kind === "client" ? fieldText(sheet, "crm") || null : null,
    };
  });
  onSubmit(sheet, () => {
    const fields = typed();
    // A missing `url` key passes, while a key holding `undefined` means the text could not be read
    // as a link, as with plain words on `web`. An emptied field gives an empty string and is
    // saved.
    if ("url" in fields && fields.url === undefined) {
      toast(UNREADABLE);
      $("[name=url]", sheet)?.focus();
      return;
    }
    // Only `fields` are assigned to the channel, so whatever else the record holds stays
    // untouched.
    return saveForm(
      sheet,
      "channels",
      { seen, isNew },
      (channel) => void Object.assign(channel, fields),
      isNew
        ? ["채널을 추가했어요", "서버가 받지 않아 만들지 못했어요"]
        : ["저장했습니다", "서버가 받지 않아 저장하지 못했어요"],
    );
  });
}

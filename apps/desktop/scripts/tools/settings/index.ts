import { $, $$ } from "../../base/dom";
import { html } from "../../base/html";
import { pruneAll, RET_LABEL, RET_OPTS } from "../../core/records/retention";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { type LogCollection, S, savePrefs } from "../../core/store";
import { option } from "../../ui/fields/options";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { chatPart } from "./chat";
import { emptyDocsPart, labPart, lockPart, noticesPart } from "./device";
import { accentPart, themePart } from "./look";
import { menusPart } from "./menus";
import { mountPart, type SettingsPart, settingCaption, settingLine, settingTitle } from "./part";
import { trashPart } from "./trash";
import { updatePart } from "./update";

/** The company server keeps what it has: nobody shall think that their log is gone after a month. */
const aboutKeeping = (): string =>
  server.client
    ? "서버에 있는 기록은 지우지 않습니다 — 서버 없이 쓸 때 이 브라우저에 남는 기록에만 적용됩니다"
    : "서버 없이 브라우저에 저장되는 기록입니다 — 기간이 지나면 자동 정리됩니다";

const retentionPart: SettingsPart = {
  view: () => html`
    ${settingTitle("데이터 보관 기간")}
    ${settingCaption(aboutKeeping())}
    ${Object.entries(RET_LABEL).map(([name, label]) =>
      settingLine(
        label,
        "",
        html`<select class="field pick sm fit" data-keep-log="${name}" aria-label="${label}">${Object.entries(
          RET_OPTS,
        ).map(([value, choice]) => option(value, choice.label, S.ret[name as LogCollection]))}</select>`,
      ),
    )}`,
};

const PARTS: readonly SettingsPart[] = [
  accentPart,
  themePart,
  menusPart,
  trashPart,
  labPart,
  chatPart,
  noticesPart,
  lockPart,
  emptyDocsPart,
  updatePart,
  retentionPart,
];

/** Everything acts at once, except how long logs are kept: that deletes, so it waits for its button. */
function saveRetention(sheet: HTMLElement): void {
  for (const choice of $$<HTMLSelectElement>("[data-keep-log]", sheet))
    S.ret[choice.dataset.keepLog as LogCollection] = choice.value;
  savePrefs();
  pruneAll();
  closeModal();
  render();
  toast("설정을 저장했어요");
}

/** Where each person arranges the application on this computer. */
export function settingsModal(): void {
  const sheet = openModal(html`
    <h2 class="mdl-t">설정</h2>
    <p class="mdl-s">화면 표시와 데이터 보관 기간을 설정합니다</p>
    ${PARTS.map(() => html`<section class="part"></section>`)}
    <div class="mdl-f">
      ${closeButton()}
      <button type="button" class="btn pri" data-save>저장 및 정리</button>
    </div>`);
  const boxes = $$(".part", sheet);
  PARTS.forEach((part, at) => {
    const box = boxes[at];
    if (box) mountPart(box, part);
  });
  $("[data-save]", sheet)?.addEventListener("click", () => saveRetention(sheet));
}

$("#set-btn")?.addEventListener("click", settingsModal);

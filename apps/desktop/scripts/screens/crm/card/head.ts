import type { Activity, Brand } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { isOpen } from "../../../core/render";
import { DB } from "../../../core/store";
import { daysFrom } from "../../../domain/acts";
import { isOnHold } from "../../../domain/brands/brands";
import { brandTile, freshPill, stageButtons } from "../../../pieces/brands";
import { av } from "../../../pieces/people";
import { icon } from "../../../ui/drawing/icons";
import { LOGS, type LogKind } from "./log-dialog";

const logButton = (kind: LogKind): Markup =>
  html`<button type="button" class="btn sm" data-a="log-${kind}">${LOGS[kind].label}</button>`;

const ownerPicker = ({ owner }: Brand): Markup =>
  html`<div class="strip" style="--w:216px" role="group" aria-label="내부 담당">${DB.staff.map(
    ({ id, name, role }) =>
      html`<button type="button" class="chip sm ${id === owner && "on"}" data-a="owner" data-id="${id}" title="${dotted(name, role)}" aria-pressed="${String(id === owner)}">${av(id, "sm")}${name}</button>`,
  )}</div>`;

/** Brings whoever is in charge into sight among many colleagues. */
export function showOwner(root: HTMLElement): void {
  const strip = $(".strip", root);
  const chosen = strip && $(".on", strip);
  // Clear of the fading edge
  if (chosen) strip.scrollLeft = chosen.offsetLeft - strip.offsetLeft - 44;
}

/** Who it is, what can be written down at once, and where they stand. */
export function headPart(brand: Brand, unfolded: boolean, last: Activity | undefined): Markup {
  const { contact, email } = brand;
  return html`<header class="row keep top">${brandTile(brand, "xl")}
    <div class="grow">
      <div class="row"><h2 class="mdl-t">${brand.brand || "무제"}</h2> ${freshPill(daysFrom(last?.at))}</div>
      <div class="note">${dotted(contact || "담당자 미정", email)}</div>
      <div class="row below">${logButton("call")} ${logButton("sms")}
        ${isOpen("mail") && html`<button type="button" class="btn sm" data-a="mail">메일 보내기</button>`}
        ${logButton("meet")} ${logButton("memo")}
        <button type="button" class="ib sm ${unfolded && "on"}" data-a="info" title="고객 정보" aria-label="고객 정보" aria-expanded="${String(unfolded)}">${icon("settings")}</button></div>
    </div>${ownerPicker(brand)}</header>
    <div class="below">${stageButtons(brand.stage)}</div>
    <p class="cap below">단계를 눌러 바로 변경할 수 있어요${isOnHold(brand) && " · 현재 진행 중단 상태"}</p>`;
}

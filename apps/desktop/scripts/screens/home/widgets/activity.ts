import type { Activity } from "../../../../../../contracts";
import { ago } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { personName } from "../../../core/people";
import { find } from "../../../core/store";
import { newestActs } from "../../../domain/brands/contacts";
import { actMeta } from "../../../domain/words";
import { widgetHead, widgetRows } from "./parts";

function row({ type, title, crm, by, at }: Activity): Markup {
  const [sign] = actMeta(type);
  const text = dotted(title, find("crm", crm)?.brand);
  return html`<li class="it slim"><span class="it-i" aria-hidden="true">${sign}</span>
    <span class="grow"><span class="it-t one">${text}</span><span class="it-s one">${personName(by)} · ${ago(at)}</span></span></li>`;
}

export const activity = (): Markup =>
  html`${widgetHead("최근 활동", "")}${widgetRows(newestActs().map(row), "기록이 없습니다")}`;

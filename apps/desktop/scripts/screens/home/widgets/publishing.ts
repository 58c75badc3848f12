import type { Upload } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { DB, find } from "../../../core/store";
import { chanOf } from "../../../domain/words";
import { arrowTo, widgetHead, widgetRows } from "./parts";

function row({ title, chan, proj, at, state }: Upload): Markup {
  const channel = chanOf(chan);
  const about = dotted(channel?.name, find("projects", proj)?.title, at);
  return html`<li class="it slim"><span class="it-i" aria-hidden="true">${channel?.plat.slice(0, 1) ?? "U"}</span>
    <span class="grow"><span class="it-t one">${title || "(제목 없음)"}</span><span class="it-s one">${about}</span></span>
    ${state === "published" || state === "live" ? html`<span class="tag ok">발행됨</span>` : html`<span class="tag warn">검수 대기</span>`}</li>`;
}

/** What was asked for last comes first; the upload centre has the rest. */
export function publishing(_cols: number, height: number): Markup {
  const { uploads } = DB;
  const newest = uploads.slice(-Math.max(2, (height - 1) * 2)).toReversed();
  return html`${widgetHead("발행 큐", uploads.length, arrowTo("upload", "업로드 센터"))}${widgetRows(newest.map(row), "발행 요청이 없습니다")}`;
}

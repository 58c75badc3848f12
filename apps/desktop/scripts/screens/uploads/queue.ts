import type { Upload } from "../../../../../contracts";
import { shortDay } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { dotted, 조사 } from "../../base/korean";
import { canAssign, may } from "../../core/access";
import { findOrTell } from "../../core/records/missing";
import { saveText } from "../../core/records/save";
import { changeMany, manyText } from "../../core/records/save-many";
import { DB, find, S } from "../../core/store";
import { trashWarning } from "../../core/trash/list";
import { MG_TARGETS } from "../../domain/magazine/magazine";
import { throwAway, withCopy } from "../../domain/trash/throw-away";
import { chanOf, type Word } from "../../domain/words";
import { tag } from "../../pieces/tags";
import { icon } from "../../ui/drawing/icons";
import { askOk } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

const SHOWN = 8;

const OUT: Word = ["발행됨", "ok"];
/** A magazine on the web is "live": it is before its readers without a review. */
const STATES: Readonly<Record<string, Word>> = { review: ["검수 대기", "warn"], published: OUT, live: OUT };
const WAITS: Word = ["대기", ""];

const isMagazine = ({ kind }: Upload): boolean => kind === "magazine";
const isOut = ({ state }: Upload): boolean => STATES[state] === OUT;
const mayDelete = (upload: Upload): boolean => may("delete", "uploads", upload);
/** What the present person may clear away. Colleagues' entries are theirs to delete. */
const clearable = (): Upload[] => DB.uploads.filter((upload) => isOut(upload) && mayDelete(upload));

/** What was asked for, and by whom: each has a line, which would break anywhere in between. */
function about(upload: Upload): [what: string, who: string] {
  const { target, meta, chan, proj, by, at, when } = upload;
  const place = isMagazine(upload)
    ? ["매거진", MG_TARGETS[target as keyof typeof MG_TARGETS], `${meta?.pages ?? 0}장`]
    : [chanOf(chan)?.name, find("projects", proj)?.title];
  const planned = when && `${[shortDay(when), meta?.time].filter(Boolean).join(" ")} 예약`;
  return [dotted(...place), dotted(planned, find("staff", by)?.name ?? by, at)];
}

function row(upload: Upload): Markup {
  const { id, title, chan, state } = upload;
  const mark = isMagazine(upload)
    ? html`<span class="it-i" style="--k:var(--purple)" aria-hidden="true">M</span>`
    : html`<span class="it-i" aria-hidden="true">${chanOf(chan)?.plat.slice(0, 1) ?? "U"}</span>`;
  return html`<li class="it slim" data-id="${id}">${mark}<span class="grow"><span class="row keep"><span class="it-t grow one">${title || "(제목 없음)"}</span>${tag(STATES[state] ?? WAITS)}</span>${about(upload).map((line) => html`<span class="it-s one">${line}</span>`)}</span>
    ${mayDelete(upload) && html`<button type="button" class="ib sm danger" data-a="drop" title="${title} 목록에서 지우기" aria-label="${title} 목록에서 지우기">${icon("x")}</button>`}</li>`;
}

/** Everything that was asked to be published, newest first. */
export function queuePart(): Markup {
  const { uploads } = DB;
  const shown = (S.upAll ? uploads : uploads.slice(-SHOWN)).toReversed();
  const [own, inReview] = [clearable().length, uploads.some(({ state }) => state === "review")];
  return html`<section class="card pad up-q" aria-label="발행 큐"><h2 class="part-t">발행 큐 <span class="sec-n">${uploads.length}</span>${uploads.length > SHOWN && html` <button type="button" class="link right" id="up-all" data-a="all">${S.upAll ? "최근 8건만 보기" : `전체 ${uploads.length}건 보기`}</button>`}</h2>
    ${shown.length ? html`<ul>${shown.map(row)}</ul>` : html`<p class="nil">아직 발행 요청이 없습니다</p>`}
    <div class="row below">${own > 0 && html`<button type="button" class="btn sm quiet" data-a="clear">발행 완료된 ${own}건 목록에서 지우기</button>`}
      ${inReview && canAssign() && html`<button type="button" class="btn sm" id="up-done" data-a="reviewed">검수 완료 처리 (발행 시뮬레이션)</button>`}</div></section>`;
}

const STAYS = "이미 발행된 내용은 그대로 남고 큐 목록에서만 사라집니다.";
const CALLED_OFF = "아직 발행되지 않은 요청입니다 — 지우면 이 요청은 없던 일이 됩니다.";
const question = (about: string, uploads: readonly Upload[]): string =>
  [about, trashWarning({ uploads })].filter(Boolean).join("\n");
const REFUSED = "서버가 받지 않아 지우지 못했어요";

export async function dropUpload(id: string): Promise<void> {
  const shown = findOrTell("uploads", id);
  if (!shown) return;
  const yes = await askOk(`${조사(`'${shown.title || "이 항목"}'`, "을")} 목록에서 지울까요?`, {
    desc: question(isOut(shown) ? STAYS : CALLED_OFF, [shown]),
    ok: "지우기",
    danger: true,
  });
  const upload = yes && findOrTell("uploads", id);
  if (!upload) return;
  const outcome = await throwAway({
    kind: "upload",
    label: upload.title || "(제목 없음)",
    contents: { upload },
  });
  toast(saveText(outcome, "목록에서 지웠어요", REFUSED));
}

export async function clearPublished(): Promise<void> {
  const asked = clearable().map(({ id }) => id);
  const yes = await askOk(`발행 완료된 ${asked.length}건을 목록에서 지울까요?`, {
    desc: question(STAYS, clearable()),
    ok: "지우기",
    danger: true,
  });
  const uploads = clearable().filter(({ id }) => asked.includes(id));
  if (!yes || !uploads.length) return;
  const label = `발행 완료 ${uploads.length}건`;
  const each = await withCopy(changeMany, { kind: "upload", label, contents: { uploads } });
  toast(manyText(each, { unit: "건", refused: REFUSED }, (count) => `${count}을 목록에서 지웠어요`));
}

import type { Campaign } from "../../../../../../contracts";
import { $, $$, fill, write } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { countBy } from "../../../base/numbers";
import { isOpen } from "../../../core/render";
import { DB, find } from "../../../core/store";
import { docLabel } from "../../../domain/campaigns/round";
import { campShareScriptText } from "../../../domain/campaigns/sharing";
import { currentFirst } from "../../../domain/current";
import { icon } from "../../../ui/drawing/icons";
import { option } from "../../../ui/fields/options";

/** What can hang on a round, and whether the advertiser sees it. */
export const ROUND_PAPERS = {
  script: {
    name: "대본",
    share: "shareScript",
    collection: "scripts",
    route: "script",
    none: "이 광고주의 대본이 아직 없어요 — 만들면 여기에서 고를 수 있어요",
  },
  prop: {
    name: "제안서",
    share: "shareProp",
    collection: "proposals",
    route: "prop",
    none: "제안서 없이 진행하는 건이에요 — 나중에 만들면 여기에서 걸 수 있어요",
  },
} as const;
export type RoundPaper = keyof typeof ROUND_PAPERS;
export const PAPER_KINDS = Object.keys(ROUND_PAPERS) as RoundPaper[];

/** Which eyes are open. A paper that is not linked shows to nobody, whatever its eye says. */
export type Eyes = Record<RoundPaper, boolean>;

/** The advertiser's own papers, and the one that is linked wherever it comes from. */
function choices(kind: RoundPaper, { crm, [kind]: linked }: Campaign): Markup[] {
  const { collection, name } = ROUND_PAPERS[kind];
  const own = currentFirst(
    (DB[collection] as { id: string; crm: string | null }[]).filter((paper) => !!crm && paper.crm === crm),
  );
  const ids = own.map(({ id }) => id);
  if (linked && !ids.includes(linked)) ids.push(linked);
  const labelOf = (id: string, year = false) => docLabel(find(collection, id), name, DB.campaigns, { year });
  const count = countBy(ids, (id) => labelOf(id));
  return ids.map((id) => option(id, labelOf(id, count(labelOf(id)) > 1), linked));
}

export function paperRow(kind: RoundPaper, round: Campaign): Markup {
  const { name, none, route } = ROUND_PAPERS[kind];
  const list = choices(kind, round);
  return html`<div><span class="lbl" id="cp-${kind}-name">${name}</span><div class="row keep">
    <select class="field pick grow" name="${kind}" data-keep aria-labelledby="cp-${kind}-name"${!list.length && html` disabled`}>${option("", "연결 안 함")}${list}</select>
    <button type="button" class="btn cp-eye" data-a="eye" data-k="${kind}" id="cp-eye-${kind}"></button>
    ${isOpen(route) && html`<button type="button" class="btn" data-a="edit" data-k="${kind}" id="cp-edit-${kind}" aria-label="${name} 수정하기">수정하기</button>`}</div>
    ${!list.length && html`<p class="hint">${none}</p>`}<p class="hint" id="cp-${kind}-about" role="status"></p></div>`;
}

export const linkedIn = (sheet: HTMLElement, kind: RoundPaper): string =>
  $<HTMLSelectElement>(`[name=${kind}]`, sheet)?.value ?? "";

function about(kind: RoundPaper, round: Campaign): string {
  if (kind === "prop") return "보낸 그대로 보입니다";
  return campShareScriptText(round)
    ? "초안 상태로 보이면 곤란하니 다듬은 뒤 켜주세요"
    : "지금은 대사가 비어 있어 켜도 안 보입니다 — 대본 문서에서 씬을 채워 주세요";
}

/** Draws the eyes as the choices stand now. */
export function followPapers(sheet: HTMLElement, round: Campaign, eyes: Eyes): void {
  for (const kind of PAPER_KINDS) {
    const { name } = ROUND_PAPERS[kind];
    const linked = linkedIn(sheet, kind);
    const isShown = !!linked && eyes[kind];
    const eye = $<HTMLButtonElement>(`#cp-eye-${kind}`, sheet);
    if (eye) {
      eye.disabled = !linked;
      eye.setAttribute("aria-pressed", String(isShown));
      eye.title = !linked
        ? `${조사(name, "을")} 먼저 걸어 주세요`
        : isShown
          ? `눌러서 감춥니다 — 지금은 광고주 대시보드에 ${조사(name, "이")} 열려 있어요`
          : `눌러서 보여 줍니다 — 지금은 광고주에게 ${조사(name, "이")} 안 보여요`;
      fill(
        eye,
        html`${icon(isShown ? "eye" : "eye-off", "s")}${isShown ? "브랜드에게 보이기" : "브랜드에게 감추기"}`,
      );
    }
    for (const edit of $$<HTMLButtonElement>(`#cp-edit-${kind}`, sheet)) edit.disabled = !linked;
    write($(`#cp-${kind}-about`, sheet), isShown ? about(kind, { ...round, [kind]: linked }) : "");
  }
}

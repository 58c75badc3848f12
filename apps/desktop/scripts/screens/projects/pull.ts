import { $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { canSee, may } from "../../core/access";
import { RECORD_NAME } from "../../core/records/record-names";
import { find } from "../../core/store";
import { filesOf } from "../../domain/files/links";
import { crmDocList, type PaperKind, PROJECT_PAPERS } from "../../domain/projects/projects";
import { redraw } from "../../ui/drawing/redraw";
import { wireActions } from "../../ui/hand/actions";

/** What an advertiser has already, to be taken into a new project. */
type PullKind = Exclude<PaperKind, "camp"> | "file";
interface Pullable {
  id: string;
  name: string;
  /** The project it would leave. */
  from?: string | undefined;
}
const KINDS: readonly PullKind[] = ["script", "prop", "ct", "file"];
const nameOf = (kind: PullKind): string => (kind === "file" ? "파일" : RECORD_NAME[PROJECT_PAPERS[kind]]);

function pullable(crmId: string): Record<PullKind, Pullable[]> {
  const papers = crmDocList(crmId).filter(({ kind }) => may("update", PROJECT_PAPERS[kind]));
  const ofKind = (kind: PaperKind): Pullable[] =>
    papers
      .filter((paper) => paper.kind === kind)
      .map(({ id, name, proj }) => ({ id, name, from: find("projects", proj)?.title }));
  const files = canSee("files") ? filesOf({ crm: crmId }).filter(({ proj }) => !proj) : [];
  return { script: ofKind("script"), prop: ofKind("prop"), ct: ofKind("ct"), file: files };
}

export interface Pull {
  show(crmId: string): void;
  /** What was ticked, by kind. */
  picked(): Record<PullKind, string[]>;
}

/** Draws what can be taken, anew for each advertiser. Ticks last from tab to tab. */
export function wirePull(place: HTMLElement | null): Pull {
  let things: Record<PullKind, Pullable[]> = { script: [], prop: [], ct: [], file: [] };
  let crm = "";
  let tab: PullKind = "script";
  const picked = new Set<string>();

  const tabButton = (kind: PullKind): Markup => {
    const count = things[kind].length;
    return html`<button type="button" class="tab ${kind === tab && "on"}" data-a="tab" data-id="${kind}" role="tab" aria-selected="${String(kind === tab)}"${!count && kind !== tab && html` disabled`}>${nameOf(kind)} <span class="sec-n">${count}</span></button>`;
  };
  const line = ({ id, name, from }: Pullable): Markup =>
    html`<li><label class="it slim tap"><input type="checkbox" class="ck-i" value="${id}"${picked.has(id) && html` checked`}><span class="grow"><span class="it-t one">${name}</span>${!!from && html`<span class="it-s one">현재 ${from}</span>`}</span></label></li>`;
  const paint = (): void => {
    if (!place) return;
    place.hidden = !crm;
    const brand = find("crm", crm)?.brand ?? "";
    const none = KINDS.every((kind) => !things[kind].length);
    const list = things[tab];
    redraw(
      place,
      none
        ? html`<span class="lbl">이 광고주에게 있는 것</span><p class="nil"><b class="strong">${brand}에게 아직 자료가 없습니다</b>대본·제안서·계약서를 만들면 여기서 골라 가져올 수 있어요</p>`
        : html`<span class="lbl">이 광고주에게 있는 것</span><div class="tabs" role="tablist">${KINDS.map(tabButton)}</div>${
            list.length
              ? html`<ul class="pj-pull">${list.map(line)}</ul>`
              : html`<p class="nil">이 종류는 아직 없어요</p>`
          }`,
    );
  };
  wireActions(place, {
    tab(kind) {
      tab = kind as PullKind;
      paint();
    },
  });
  place?.addEventListener("change", () => {
    for (const { value, checked } of $$<HTMLInputElement>(".ck-i", place))
      if (checked) picked.add(value);
      else picked.delete(value);
  });
  return {
    show(crmId) {
      crm = crmId;
      tab = "script";
      picked.clear();
      things = pullable(crmId);
      paint();
    },
    picked: () => {
      const chosen = (kind: PullKind) => things[kind].filter(({ id }) => picked.has(id)).map(({ id }) => id);
      return { script: chosen("script"), prop: chosen("prop"), ct: chosen("ct"), file: chosen("file") };
    },
  };
}

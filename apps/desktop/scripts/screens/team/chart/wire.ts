import { $ } from "../../../base/dom";
import { clamp } from "../../../base/numbers";
import { render } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { orgAbove } from "../../../domain/team/org";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { askText } from "../../../ui/layers/ask";
import { isFolded, zoom } from "../state";
import { addJob, addUnit } from "./changes";
import { wireChartDrags } from "./drags";
import { jobModal } from "./job-dialog";
import { unitModal } from "./unit-dialog";

const LEAST_ZOOM = 0.4;

function setZoom(factor: number): void {
  S.orgZoom = clamp(Math.round(factor * 100) / 100, LEAST_ZOOM, 1);
  delete S.orgLeft;
  render();
}

function showAll(): void {
  const [chart, all] = [$(".org"), $(".org-all")];
  if (!chart || !all) return;
  const width = all.getBoundingClientRect().width / zoom();
  // Rounded down, or the last pixels would still have to be scrolled to.
  setZoom(Math.floor((chart.clientWidth / width) * 100) / 100);
}

/** Every department that has others below it, or none. */
function foldAll(): void {
  const isAnyFolded = DB.org.some(({ id }) => isFolded(id));
  S.orgShut = isAnyFolded ? [] : [...new Set(DB.org.flatMap((unit) => orgAbove(unit)?.id ?? []))];
  render();
}

const actions: Actions = {
  fold(id) {
    const shut = S.orgShut ?? [];
    S.orgShut = shut.includes(id) ? shut.filter((other) => other !== id) : [...shut, id];
    render();
  },
  "fold-all": foldAll,
  zoom: (_, button) => setZoom(zoom() + Number(button.dataset.by)),
  "zoom-all": showAll,
  unit: (id) => void unitModal(id),
  job: (id, button) => jobModal(id, button.dataset.job ?? ""),
  async "add-job"(id) {
    const name = await askText("무슨 일을 하나요?", "", { ph: "예) 광고 상품 기획", ok: "추가" });
    if (name) await addJob(id, name);
  },
  async "add-unit"(id) {
    const name = await askText("아래 부서 이름", "", { ph: "예) 제작팀", ok: "추가" });
    if (name) await addUnit(id, name);
  },
  async "add-top"() {
    const name = await askText("최상위 부서 이름", "", { ph: "예) 대표", ok: "추가" });
    if (name) await addUnit(null, name);
  },
};

/** A chart wider than the window begins with its first department in the middle, and then stays where it was moved. */
function place(chart: HTMLElement): void {
  const box = $(".org-b", chart);
  if (S.orgLeft === undefined && box && chart.scrollWidth > chart.clientWidth) {
    const [outer, inner] = [chart.getBoundingClientRect(), box.getBoundingClientRect()];
    chart.scrollLeft += inner.left + inner.width / 2 - outer.left - outer.width / 2;
  } else chart.scrollLeft = S.orgLeft ?? 0;
}

export function wireOrg(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireChartDrags(view, signal);
  const chart = $(".org", view);
  if (!chart) return;
  place(chart);
  chart.addEventListener(
    "scroll",
    () => {
      S.orgLeft = chart.scrollLeft;
    },
    { signal, passive: true },
  );
}

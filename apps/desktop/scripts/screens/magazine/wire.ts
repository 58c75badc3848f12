import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { type Magazine, type MagPage, MG_SERIES, magInit } from "../../domain/magazine/magazine";
import { mgTemplate, mgTurnInto } from "../../domain/magazine/pages";
import { wireDrop } from "../../pieces/file-drop";
import { wireManyChips, wireOneChip } from "../../ui/fields/chips";
import { idOf, wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { FIELDS } from "../../ui/layers/focus";
import { toast } from "../../ui/layers/toast";
import { actions, editIssue, itemAt, pageAt, pageNow, showPage } from "./actions";
import { mgShotUpload } from "./intake";
import { drawSlides, mgLoop, wireLayout } from "./preview";
import { isTextField } from "./steps/fields";
import { playWord, seconds } from "./steps/video";
import { chooser, loop, mgSetVideo } from "./video";

/** Letters go into the issue, or into the item or page around their field. Nothing is drawn for them. */
function keepText({ target }: Event): void {
  const field = target as HTMLInputElement;
  const { field: name } = field.dataset;
  if (!isTextField(name)) return;
  const id = idOf(field);
  const holder = id ? (itemAt(id) ?? pageAt(id)) : magInit();
  if (holder && name in holder) Object.assign(holder, { [name]: field.value });
}

function changeKind({ target }: Event): void {
  const field = target as HTMLSelectElement;
  const page = "kind" in field.dataset && pageAt(idOf(field));
  if (!page) return;
  editIssue((mag) => {
    if (!mgTurnInto(page, field.value as MagPage["k"], mag))
      toast("남은 아이템이 없어 브랜드 카드에 담을 수 없어요");
  });
}

/** Another manner brings its own pages, and what was written on the old ones goes. */
async function mayReplacePages({ pages }: Magazine): Promise<boolean> {
  const written = pages.filter(({ cap, q1, q2 }) => cap || q1 || q2).length;
  return (
    !written ||
    askOk("페이지를 새로 구성할까요?", {
      desc: `${written}장에 적은 캡션과 질문이 사라집니다.`,
      ok: "새로 구성",
      danger: true,
    })
  );
}

const wireManner = (view: HTMLElement, name: "series" | "sub" | "orient"): void =>
  wireOneChip(view, `mg-${name}`, async (value) => {
    if (!(await mayReplacePages(magInit()))) return render();
    editIssue((mag) => {
      Object.assign(mag, { [name]: value });
      if (name === "series") mag.sub = MG_SERIES[mag.series].subs[0];
      mgTemplate(mag);
    });
  });

/** Puts the players into their places, and follows them. */
function wirePlayers(view: HTMLElement, mag: Magazine, signal: AbortSignal): void {
  const put = (player: HTMLElement, place: HTMLElement | null): void => {
    if (!place?.contains(player)) place?.append(player);
  };
  put(loop, $("#mg-loop", view));
  put(chooser, $("#mg-chooser", view));
  loop.play().catch(() => {});
  const slider = $<HTMLInputElement>("#mg-seek", view);
  const follow = (): void => {
    const { currentTime } = chooser;
    // The second of a cover that was cut belongs to it.
    if (!mag.poster) mag.posterT = currentTime;
    const [at, play] = [$("#mg-at", view), $("#mg-play", view)];
    if (at) at.textContent = seconds(currentTime);
    if (play) play.textContent = playWord();
    if (slider && !chooser.paused) slider.value = String(currentTime);
  };
  for (const type of ["timeupdate", "seeked", "play", "pause"])
    chooser.addEventListener(type, follow, { signal });
  const seek = (): void => {
    if (slider) chooser.currentTime = Number(slider.value);
  };
  slider?.addEventListener("input", seek, { signal });
}

/** What each step needs, by its number. */
const wireStep: Partial<Record<number, (view: HTMLElement, mag: Magazine, signal: AbortSignal) => void>> = {
  0: (view, mag, signal) => {
    wireDrop($("#mg-video > .drop", view), ([file]) => file && mgSetVideo(file), {
      accept: "video/*",
      one: true,
      signal,
    });
    wireDrop($("#mg-shots", view), mgShotUpload, { signal });
    if (mag.video) wirePlayers(view, mag, signal);
  },
  1: (view) => {
    for (const name of ["series", "sub", "orient"] as const) wireManner(view, name);
  },
  3: (view, _, signal) => {
    view.addEventListener("change", changeKind, { signal });
    view.addEventListener(
      "click",
      ({ target }) => {
        const row = (target as Element).closest<HTMLElement>(".mg-row[data-id]");
        if (row && !(target as Element).closest(`button, label, ${FIELDS}`)) showPage(idOf(row));
      },
      { signal },
    );
  },
  4: (view, mag, signal) => {
    mgLoop(view, mag, signal);
    const page = pageNow(mag);
    if (!page || !mag.layEdit) return;
    wireLayout(view, page, signal);
    const size = $<HTMLInputElement>("#mg-fs", view);
    const resize = (): void => {
      page.fs = Number(size?.value);
      drawSlides(view, mag, "current");
      const shown = $("#mg-fs-n", view);
      if (shown) shown.textContent = `${Math.round(page.fs * 100)}%`;
    };
    size?.addEventListener("input", resize, { signal });
  },
  5: (view) =>
    wireManyChips(view, "mg-targets", (chosen) =>
      editIssue((mag) => {
        const picked = chosen as Magazine["targets"];
        // In the order in which they were chosen.
        mag.targets = [...new Set([...mag.targets.filter((one) => picked.includes(one)), ...picked])];
      }),
    ),
};

export function wireMagazine(view: HTMLElement, signal: AbortSignal): void {
  const mag = magInit();
  if (mag.step !== 0) chooser.pause();
  // The video runs only where it is seen: beside its file, and on the slides.
  if (mag.step !== 0 && mag.step !== 4) loop.pause();
  wireActions(view, actions, signal);
  view.addEventListener("input", keepText, { signal });
  wireStep[mag.step]?.(view, mag, signal);
}

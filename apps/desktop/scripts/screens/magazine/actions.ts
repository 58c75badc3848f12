import { $ } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { render } from "../../core/render";
import {
  type Magazine,
  type MagItem,
  type MagPage,
  magInit,
  mgCat,
  mgItem,
} from "../../domain/magazine/magazine";
import { mgAddPage, mgDropItem, mgDropShot, mgTemplate } from "../../domain/magazine/pages";
import { pickFiles } from "../../ui/fields/pick-files";
import type { Actions } from "../../ui/hand/actions";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { draftCaptions } from "./captions";
import { mgCapture, mgPicture, mgShotCapture, mgShotUpload } from "./intake";
import { dropPicture } from "./pictures";
import { publishIssue } from "./publishing/publish";
import { chooser, mgDropVideo, putAwayVideo } from "./video";
import { LAST_STEP } from "./view";

const IMAGES = "image/jpeg,image/png,image/webp,image/gif,image/avif";

/** Changes the issue, and shows it. */
export const editIssue = (change: (mag: Magazine) => void): void => {
  change(magInit());
  render();
};
export const itemAt = (id: string): MagItem | undefined => magInit().items.find((item) => item.id === id);
export const pageAt = (id: string): MagPage | undefined => magInit().pages.find((page) => page.id === id);
const numberOn = ({ dataset }: HTMLElement): number => Number(dataset.v);

function goTo(step: number): void {
  editIssue((mag) => {
    mag.step = clamp(step, 0, LAST_STEP);
  });
  $("#view")?.scrollTo({ top: 0 });
}

const choosePicture = (which: "img" | "logo") => async (id: string) => {
  const files = await pickFiles({ accept: IMAGES, one: true });
  // The item may have gone while the files were looked through.
  const item = itemAt(id);
  if (item) mgPicture(item, which, files);
};

const setPage =
  (change: (page: MagPage, value: string) => void) =>
  (id: string, { dataset }: HTMLElement): void => {
    const page = pageAt(id);
    if (page) editIssue(() => change(page, dataset.v ?? ""));
  };

/** The page in the preview. Cover and outro are none. */
export const pageNow = ({ pages, cur }: Magazine): MagPage | undefined => pages[cur - 1];

const showSlide = (at: number): void =>
  editIssue((mag) => {
    mag.cur = at;
  });
/** Makes a page the one in the preview. */
export const showPage = (id: string): void =>
  showSlide(magInit().pages.findIndex((page) => page.id === id) + 1);

async function beginAnew(): Promise<void> {
  const sure = await askOk("만들던 매거진을 비우고 새로 만들까요?", {
    desc: `문구와 사진, 영상이 모두 비워져요. ${FOR_GOOD}`,
    ok: "새로 만들기",
    danger: true,
  });
  if (!sure) return;
  putAwayVideo(magInit());
  render();
}

export const actions: Actions = {
  anew: () => void beginAnew(),
  step: (_, button) => goTo(numberOn(button)),
  back: () => goTo(magInit().step - 1),
  next: () => goTo(magInit().step + 1),

  "drop-video": () =>
    editIssue((mag) => {
      mgDropVideo(mag);
      dropPicture(mag.poster);
      mag.poster = null;
    }),
  capture: mgCapture,
  shot: mgShotCapture,
  play: () => void (chooser.paused ? chooser.play().catch(() => {}) : chooser.pause()),
  upload: async () => mgShotUpload(await pickFiles({ accept: IMAGES })),
  "drop-shot": (id) =>
    editIssue((mag) => {
      dropPicture(mag.shots.find((shot) => shot.id === id));
      mgDropShot(id, mag);
    }),

  "add-item": () => editIssue((mag) => void mag.items.push(mgItem())),
  "drop-item": (id) => {
    const item = itemAt(id);
    dropPicture(item?.img);
    dropPicture(item?.logo);
    editIssue((mag) => mgDropItem(id, mag));
    toast("아이템을 삭제했어요");
  },
  photo: choosePicture("img"),
  logo: choosePicture("logo"),
  "drop-logo": (id) => {
    const item = itemAt(id);
    dropPicture(item?.logo);
    if (item) item.logo = null;
    render();
  },

  template() {
    const mag = magInit();
    if (!mag.items.length) return toast("아이템을 먼저 등록해 주세요");
    editIssue(mgTemplate);
    toast(`${mgCat(mag)} 양식대로 ${mag.pages.length}개 페이지를 구성했어요`);
  },
  "add-page": () => editIssue(mgAddPage),
  "drop-page": (id) => {
    editIssue((mag) => {
      mag.pages = mag.pages.filter((page) => page.id !== id);
    });
    toast("페이지를 삭제했어요");
  },
  show: showPage,
  cols: setPage((page, value) => {
    page.cols = Number(value) as MagPage["cols"];
  }),
  pos: setPage((page, value) => {
    page.pos = value as MagPage["pos"];
  }),
  scene: setPage((page, value) => {
    page.shot = Number(value);
  }),
  draft: draftCaptions,

  slide: (_, button) => showSlide(numberOn(button)),
  layout: () =>
    editIssue((mag) => {
      mag.layEdit = !mag.layEdit;
    }),
  "reset-layout": () => {
    const page = pageNow(magInit());
    if (!page) return;
    delete page.lay;
    delete page.fs;
    render();
    toast("기본 배치로 되돌렸어요");
  },
  publish: (_, button) => publishIssue(button),
};

import { copyText } from "../../base/clipboard";
import { $$ } from "../../base/dom";
import { hooks, type ShareCard } from "../../core/hooks";
import { saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { find, S } from "../../core/store";
import { BRAND } from "../../domain/company";
import { type PublicLink, plHref, plIsSeed, plRows, plSeedSave } from "../../domain/public-links";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, idOf, wireActions } from "../../ui/hand/actions";
import { untilPause } from "../../ui/hand/letters";
import { toast } from "../../ui/layers/toast";
import { wireFilters } from "../../ui/lists/filter-bar";
import { gdModal, plModal } from "./dialogs";
import { isUp } from "./links";

const linkAt = (element: HTMLElement): PublicLink | undefined => {
  const key = idOf(element);
  return plRows().find(({ id, path }) => (id || path) === key);
};

async function copy(button: HTMLElement): Promise<void> {
  const link = linkAt(button);
  const done = !!link && (await copyText(plHref(link)));
  toast(done ? "주소를 복사했어요" : "복사하지 못했어요 · 주소를 길게 눌러 복사해 주세요");
}

async function check(button: HTMLElement): Promise<void> {
  const { client } = server;
  if (!client?.checkPublicLinks) return toast("서버에 연결되어 있지 않아 확인할 수 없어요");
  const paths = plRows().flatMap(({ path, noLink }) => (path && !noLink ? path : []));
  try {
    const reply = await withButton(
      button as HTMLButtonElement,
      async () => client.checkPublicLinks?.(paths, BRAND.site),
      "확인 중…",
    );
    if (!reply) return;
    S.linkStates = reply.results;
    render();
    const down = paths.filter((path) => !isUp(reply.results[path])).length;
    toast(down ? `${down}개가 열리지 않아요 · 주소를 다시 봐 주세요` : "전부 정상이에요");
  } catch {
    toast("확인하지 못했어요 · 잠시 후 다시 시도해 주세요");
  }
}

async function storeSeed(): Promise<void> {
  const outcome = await plSeedSave();
  render();
  toast(saveText(outcome, "기본 목록 15개를 서버에 담았어요", "저장하지 못했어요"));
}

/**
 * The list to begin with is stored nowhere yet. That comes before the first change to one of its addresses.
 */
async function openStoredLink(path?: string): Promise<void> {
  if (plIsSeed()) {
    toast("기본 목록을 서버에 담는 중이에요");
    const outcome = await plSeedSave();
    if (outcome !== "taken") return toast(saveText(outcome, "", "저장하지 못했어요"));
    await untilPause();
  }
  plModal(path && plRows().find((row) => row.path === path)?.id);
}

const actions: Actions = {
  group(group) {
    S.guideGroup = group;
    render();
  },
  check: (_, button) => check(button),
  copy: (_, button) => copy(button),
  store: (_, button) => withButton(button as HTMLButtonElement, storeSeed),
  "add-link": () => openStoredLink(),
  "edit-link": (id, button) => (find("publicLinks", id) ? plModal(id) : openStoredLink(linkAt(button)?.path)),
  "add-guide": () => gdModal(),
  "edit-guide": gdModal,
};

const rowsOf = (...rows: [string, string][]): ShareCard["rows"] => rows.filter(([, value]) => value);

function linkCard(element: HTMLElement): ShareCard | undefined {
  const link = linkAt(element);
  if (!link) return undefined;
  const { title, group, desc, noLink } = link;
  const href = noLink ? "" : plHref(link);
  const where: [string, string] = noLink ? ["안내", "앱에서 광고주마다 만듭니다"] : ["주소", href];
  return { kind: "주소", title, rows: rowsOf(["묶음", group], ["설명", desc], where), link: href };
}

function guideCard(element: HTMLElement): ShareCard | undefined {
  const guide = find("guides", idOf(element));
  if (!guide) return undefined;
  const { title, group, desc, url } = guide;
  return { kind: "문서", title, rows: rowsOf(["묶음", group], ["설명", desc]), link: url };
}

export function wireGuides(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  const search = (words: string): void => {
    S.guideQ = words;
  };
  wireFilters(view, { "guide-q": search }, render, signal);
  for (const tile of $$(".pl-t", view)) hooks.slkDraggable?.(tile, () => linkCard(tile));
  for (const card of $$(".gd-c", view)) hooks.slkDraggable?.(card, () => guideCard(card));
}

import { $, write } from "../../base/dom";
import { canSee } from "../access";
import type { Route } from "../routes";
import { S, type UiState } from "../store";

/** Where the person has been in this window, so that one step back lands on the very record. */
const TRAIL_MAX = 30;
const TRAIL_KEYS = [
  "crm",
  "camp",
  "script",
  "prop",
  "contract",
  "proj",
  "task",
  "dir",
  "issue",
] as const satisfies readonly (keyof UiState)[];

/** Screens as the way back calls them. */
const TRAIL_NAME: Partial<Record<Route, string>> = {
  dash: "대시보드",
  tasks: "업무",
  sketch: "스케치",
  channels: "채널",
  master: "마스터",
  upload: "업로드",
  crm: "광고주",
  mail: "메일",
  guide: "가이드",
  files: "파일함",
  staff: "직원",
  prop: "제안서",
  script: "대본",
  contract: "계약서",
  campaign: "진행표",
};

interface Place {
  route: Route;
  at: Partial<Record<(typeof TRAIL_KEYS)[number], string>>;
  back: UiState["backTo"];
}

const places: Place[] = [];

function trailSnap(): Place {
  const set = TRAIL_KEYS.filter((key) => S[key]);
  return { route: S.route, at: Object.fromEntries(set.map((key) => [key, S[key]])), back: S.backTo };
}

const samePlace = (a: Place, b: Place): boolean =>
  a.route === b.route && TRAIL_KEYS.every((key) => a.at[key] === b.at[key]);

export function trailPush(): void {
  const here = trailSnap();
  const last = places.at(-1);
  if (!last || !samePlace(last, here)) places.push(here);
  if (places.length > TRAIL_MAX) places.shift();
}

/**
 * The last place other than the present one: moves that led to where one already stood are no steps. Nor is a screen
 * that has been closed to the person since.
 */
function lastElsewhere(): Place | undefined {
  const here = trailSnap();
  return places.findLast((place) => !samePlace(place, here) && canSee(place.route));
}

/** Puts the records of the last other place back into the window's state and tells its screen. */
export function stepBack(): Route | undefined {
  const place = lastElsewhere();
  if (!place) return undefined;
  places.splice(places.lastIndexOf(place));
  for (const key of TRAIL_KEYS) S[key] = place.at[key];
  S.backTo = place.back;
  return place.route;
}

export const hasTrail = (): boolean => !!lastElsewhere();

/** Belongs to each draw: what is open decides whether there is a way back. */
export function updateBackBtn(): void {
  const last = lastElsewhere();
  $("#nav-back")?.toggleAttribute("hidden", !last);
  if (last) write($("#nav-back-t"), TRAIL_NAME[last.route] ?? "전 화면");
}

import type { Guide } from "../../../../../contracts";
import { MENU_LABEL, permOf, permRank } from "../../core/access";
import { DB, S } from "../../core/store";

declare module "../../core/store" {
  interface UiState {
    guideGroup?: string;
    guideQ?: string;
    /** What the last check said of each path: the status of the answer, 0 for none. */
    linkStates?: Readonly<Record<string, number>>;
  }
}

export const ALL_GROUPS = "전체";
const GUIDE_BASE_GROUPS = [ALL_GROUPS, "공식 채널", "회사 자료", "업무 가이드", "바로 쓰는 양식"];

/** The documents that the present person may know of. */
export const seenGuides = (): Guide[] => DB.guides.filter(({ lock }) => permRank(lock) <= permRank(permOf()));

export const guideGroups = (guides: readonly Guide[]): string[] => [
  ...new Set([...GUIDE_BASE_GROUPS, ...guides.map(({ group }) => group)]),
];

export const guideMenu = ({ feature }: Guide): string => MENU_LABEL[feature as keyof typeof MENU_LABEL] ?? "";

/** The last document of a group may have been deleted, and the group with it. */
export const groupShown = (guides: readonly Guide[]): string =>
  guideGroups(guides).find((group) => group === S.guideGroup) ?? ALL_GROUPS;

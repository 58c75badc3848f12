import { device } from "../../base/device";
import { clamp } from "../../base/numbers";
import { isOpen } from "../../core/render";
import type { Route } from "../../core/routes";
import { S } from "../../core/store";

/** Columns and rows of the grid. */
export type Size = readonly [cols: number, rows: number];

interface Widget {
  n: string;
  /** A new one has the first. */
  sizes: readonly [Size, ...Size[]];
  /** The screen whose records it shows: without a way there, they are missing or none of the person's business. */
  of?: Route;
}

const table = <Key extends string>(widgets: Record<Key, Widget>): Readonly<Record<Key, Widget>> => widgets;

export const WIDGETS = table({
  deadline: {
    n: "다가오는 마감",
    sizes: [
      [3, 4],
      [6, 4],
    ],
  },
  focus: {
    n: "오늘 진행률",
    sizes: [
      [2, 2],
      [2, 3],
    ],
  },
  mytasks: {
    n: "내 업무",
    sizes: [
      [2, 3],
      [3, 3],
    ],
  },
  cal: {
    n: "캘린더",
    sizes: [
      [4, 7],
      [6, 7],
    ],
  },
  act: {
    n: "최근 활동",
    sizes: [
      [2, 3],
      [3, 3],
    ],
  },
  crmw: {
    n: "팔로업 필요",
    sizes: [
      [2, 3],
      [3, 3],
    ],
    of: "crm",
  },
  queue: {
    n: "발행 큐",
    sizes: [
      [2, 3],
      [3, 3],
    ],
    of: "upload",
  },
  reqlog: {
    n: "요청 히스토리",
    sizes: [
      [3, 3],
      [6, 3],
    ],
  },
  rosterw: {
    n: "이번 주 근무",
    sizes: [
      [3, 4],
      [6, 3],
    ],
  },
  quickw: {
    n: "오늘 할 일",
    sizes: [
      [3, 4],
      [6, 3],
    ],
  },
  teamprog: {
    n: "팀 진행률",
    sizes: [
      [2, 3],
      [3, 3],
    ],
  },
});
export type WidgetKey = keyof typeof WIDGETS;
export const WIDGET_KEYS = Object.keys(WIDGETS) as WidgetKey[];

/** A widget where the person wants it, and which of its sizes it has. */
export interface Placed {
  k: WidgetKey;
  s: number;
}

export const DASH_DEFAULT: readonly Placed[] = [
  { k: "quickw", s: 0 },
  { k: "reqlog", s: 0 },
  { k: "deadline", s: 0 },
  { k: "mytasks", s: 1 },
  { k: "cal", s: 1 },
  { k: "focus", s: 1 },
  { k: "crmw", s: 0 },
  { k: "teamprog", s: 0 },
  { k: "act", s: 1 },
  { k: "rosterw", s: 0 },
];

const isWidget = (key: unknown): key is WidgetKey => typeof key === "string" && Object.hasOwn(WIDGETS, key);

/** A layout as this device kept it. Older ones are plain keys, and some name widgets that are no more. */
export function normLayout(stored: unknown): Placed[] {
  const entries: unknown[] = Array.isArray(stored) ? stored : [];
  return entries.flatMap((entry) => {
    const { k, s }: { k?: unknown; s?: unknown } = typeof entry === "string" ? { k: entry } : (entry ?? {});
    if (!isWidget(k)) return [];
    return { k, s: clamp(Math.trunc(Number(s)) || 0, 0, WIDGETS[k].sizes.length - 1) };
  });
}

/** Whether the person gets to see it. Its place in the layout stays. */
export const isOffered = (key: WidgetKey): boolean => {
  const { of: route } = WIDGETS[key];
  return !route || isOpen(route);
};
const showsAny = (layout: readonly Placed[] | undefined): layout is readonly Placed[] =>
  !!layout?.some(({ k }) => isOffered(k));

const dashKey = (): string => `kovi8-dash-${S.me}`;
/** Everybody begins once with the standard layout, whatever an older version had kept. */
const begunKey = (): string => `kovi8-dashv2-${S.me}`;

function hold(layout: readonly Placed[]): readonly Placed[] {
  S.dashCache = layout.map((entry) => ({ ...entry }));
  S.dashOf = S.me;
  return S.dashCache;
}

export function saveDash(layout: readonly Placed[]): readonly Placed[] {
  device.write(dashKey(), layout);
  return hold(layout);
}

/** The widgets of the person in their order. Who has taken all of them away gets the standard ones back. */
export function dashLayout(): readonly Placed[] {
  // The page draws before the server has said whose it is.
  if (!S.me) return DASH_DEFAULT;
  if (S.dashOf === S.me && showsAny(S.dashCache)) return S.dashCache;
  if (!device.text(begunKey())) {
    device.setText(begunKey(), "1");
    return saveDash(DASH_DEFAULT);
  }
  const own = normLayout(device.read(dashKey()));
  return showsAny(own) ? hold(own) : DASH_DEFAULT;
}

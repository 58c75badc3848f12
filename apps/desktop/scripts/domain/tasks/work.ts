import type { Task } from "../../../../../contracts";
import { dDiff, shortDay, today } from "../../base/dates";

/** Colours are the theme's own, so that they hold in light and dark. */
export type Tone = "red" | "orange" | "accent" | "teal" | "purple" | "muted";
const TONE_COLOR: Record<Tone, string> = {
  red: "var(--red)",
  orange: "var(--orange)",
  accent: "var(--accent-text)",
  teal: "var(--teal)",
  purple: "var(--purple)",
  muted: "var(--ink-3)",
};

export const PRIO = {
  urgent: { label: "긴급", tone: "red" },
  high: { label: "중요", tone: "orange" },
  normal: { label: "보통", tone: "accent" },
  low: { label: "여유", tone: "teal" },
} as const satisfies Record<Task["prio"], { label: string; tone: Tone }>;

/** A task without a kind is an ordinary one and shows no mark. */
export const KIND = {
  meet: { label: "미팅", tone: "orange" },
  conf: { label: "회의", tone: "accent" },
  shoot: { label: "촬영", tone: "purple" },
} as const satisfies Record<string, { label: string; tone: Tone }>;
export type TaskKind = keyof typeof KIND;

export const hasMinutes = (kind: string | null): boolean => kind === "meet" || kind === "conf";
/** What is written down at a meeting goes by the name of its kind. */
export const minutesName = (kind: Task["kind"]): string => (kind === "conf" ? "회의록" : "미팅록");

export const ddCls = (days: number): "soon" | "warn" | "" => (days <= 2 ? "soon" : days <= 5 ? "warn" : "");
export const ddTxt = (days: number): string => (days < 0 ? `D+${-days}` : days === 0 ? "D-DAY" : `D-${days}`);

type Dated = Pick<Task, "start" | "due">;
export const tStart = (task: Dated): string | null => task.start || task.due || null;
export const tEnd = (task: Dated): string | null => task.due || task.start || null;

/** Days as somebody typed them, empty for none: the earlier one is the start. */
export const inOrder = (start: string, due: string): [start: string | null, due: string | null] =>
  start && due && start > due ? [due, start] : [start || null, due || null];

/** Days covered, both ends included; 0 for a task without dates. */
export function tSpan(task: Dated): number {
  const [start, end] = [tStart(task), tEnd(task)];
  return start && end ? Math.max(1, dDiff(start, end) + 1) : 0;
}

/** A task without dates is never "today": it is planned. */
export function coversToday(task: Dated): boolean {
  const [start, end, now] = [tStart(task), tEnd(task), today()];
  return !!start && !!end && start <= now && now <= end;
}

export function rangeTxt(task: Dated): string {
  const [start, end] = [tStart(task), tEnd(task)];
  if (!start || !end) return "";
  return start === end ? shortDay(start) : `${shortDay(start)} – ${shortDay(end)}`;
}

/** How soon a task is due, and how loudly to say so. */
export function dueMark(task: Dated): { text: string; cls: string } {
  const end = tEnd(task);
  if (!end) return { text: "기한 없음", cls: "" };
  const days = dDiff(today(), end);
  return { text: ddTxt(days), cls: ddCls(days) };
}

export function urgTone(task: Dated & Pick<Task, "done" | "prio">): Tone {
  if (task.done) return "muted";
  const end = tEnd(task);
  const left = end ? dDiff(today(), end) : 99;
  if (task.prio === "urgent" || left < 0) return "red";
  if (task.prio === "high" || left === 0) return "orange";
  if (left <= 2) return "accent";
  return task.prio === "low" || left <= 6 ? "teal" : "muted";
}
export const urgColor = (task: Parameters<typeof urgTone>[0]): string => TONE_COLOR[urgTone(task)];

/** "9시" for a whole hour, else the time as stored. */
export function timeTxt({ time }: { time: string | null }): string {
  if (!/^\d{2}:\d{2}$/.test(time ?? "")) return "";
  return time?.endsWith(":00") ? `${Number(time.slice(0, 2))}시` : (time ?? "");
}

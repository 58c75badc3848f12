import { newRecord } from "../../../../../contracts/new-record";
import { nowISO } from "../../base/dates";
import { $, write } from "../../base/dom";
import { hooks } from "../../core/hooks";
import { changeAll } from "../../core/records/save";
import { find, S } from "../../core/store";
import { SK_EDGE, SK_GAP, SK_H, SK_W, skMine } from "../../domain/sketches/sketches";
import { wireWholeKeys } from "../../ui/fields/whole-keys";
import { askOk } from "../../ui/layers/ask";
import { drawBoard } from "./list";
import { forgetRun, PIN } from "./state";

const IN_ROW = 4;
const NAMED = 5;

export const input = (): HTMLInputElement | null => $<HTMLInputElement>("#skp-in");

const showRun = (): void =>
  write($("#skp-run"), PIN.run.length ? `${PIN.run.length}장 모았어요 · Enter 로 업무 만들기` : "");

/** Below everything on the board, four in a row. */
function nextSpot(): { x: number; y: number } {
  const down = SK_H + SK_GAP;
  PIN.chain ??= { x: SK_EDGE, y: Math.max(SK_EDGE, ...skMine().map(({ y }) => y + down)), n: 0 };
  const { chain } = PIN;
  const across = (chain.n % IN_ROW) * (SK_W + SK_GAP);
  const spot = { x: chain.x + across, y: chain.y + Math.floor(chain.n / IN_ROW) * down };
  chain.n++;
  return spot;
}

function keep(t: string): void {
  const note = newRecord("sketches", { t, by: S.me, at: nowISO(), ...nextSpot() });
  PIN.run.push(note.id);
  void changeAll((step) => step.add("sketches", note), { draw: false });
  drawBoard();
  $("#skp-list")?.scrollTo({ top: 0 });
  showRun();
}

async function askTask(): Promise<void> {
  // Those that have become a task on the board would leave it again.
  const ids = PIN.run.filter((id) => find("sketches", id)?.used === null);
  PIN.run = ids;
  showRun();
  if (!ids.length) return;
  const texts = ids.map((id) => `· ${find("sketches", id)?.t ?? ""}`);
  const rest = texts.length - NAMED;
  const lines = [
    ...texts.slice(0, NAMED),
    ...(rest > 0 ? [`· 외 ${rest}개`] : []),
    "",
    "아니오를 누르면 이어서 더 적을 수 있어요",
  ];
  const sure = await askOk(`스케치 ${ids.length}개를 업무로 등록할까요?`, {
    desc: lines.join("\n"),
    ok: "업무로",
    no: "더 적을게요",
  });
  if (!sure) {
    input()?.focus();
    return;
  }
  forgetRun();
  showRun();
  hooks.skGroup?.(ids);
}

/** Tab keeps a note and waits for the next; Enter makes a task of those written since the last one. */
export function wireInput(): void {
  const field = input();
  wireWholeKeys(field, (key) => {
    if (!field) return false;
    if (key === "Escape") {
      forgetRun();
      showRun();
      field.blur();
      return true;
    }
    const text = field.value.trim();
    field.value = "";
    if (text) keep(text);
    if (key === "Enter") void askTask();
    return true;
  });
}

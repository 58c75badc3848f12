import type { Campaign } from "../../../../../contracts";
import { change, saveText, sGet } from "../../core/records/save";
import { changeMany, manyText } from "../../core/records/save-many";
import { find } from "../../core/store";
import { brandsLeftWithoutRounds, CLOSES_BOARD, closeBoards } from "../../domain/campaigns/closing";
import { campStale } from "../../domain/campaigns/old";
import { NOT_READ } from "../../domain/deletes";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

const NAMED = 8;

function question(old: readonly Campaign[]): string {
  const counts = new Map<string, number>();
  for (const { crm } of old) {
    const name = find("crm", crm)?.brand || "(광고주 없음)";
    counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  const lines = [...counts].map(([name, count]) => `${name} · ${count}편`);
  return [
    `업로드가 끝난 지 30일이 지났어요. 정리하면 ${FOR_GOOD}`,
    "",
    ...lines.slice(0, NAMED),
    ...(lines.length > NAMED ? ["…"] : []),
    "",
    CLOSES_BOARD,
  ].join("\n");
}

const idsOf = (rounds: readonly Campaign[]): string[] => rounds.map(({ id }) => id);

async function keep(ids: readonly string[]): Promise<void> {
  const outcome = await change("campaigns", ids, (round) => {
    round.keep = true;
  });
  toast(saveText(outcome, "그대로 두었어요", "서버가 받지 않아 저장하지 못했어요 — 다음에 다시 물어봅니다"));
}

/** Rounds whose board stays open stay too, and are offered again. */
async function clear(asked: ReadonlySet<string>): Promise<void> {
  // A colleague may have added a round, or chosen to keep one, while the question stood there.
  if (!(await sGet("campaigns"))) return toast(NOT_READ);
  const old = campStale().filter(({ id }) => asked.has(id));
  const open = new Set(await closeBoards(brandsLeftWithoutRounds(old)));
  const going = old.filter(({ crm }) => !crm || !open.has(crm));
  const left = open.size ? ` · ${open.size}곳은 공유를 못 끊어 남겨 뒀어요` : "";
  const each = await changeMany((step) => step.remove("campaigns", idsOf(going)));
  const words = { unit: "건", refused: "저장하지 못했어요" };
  toast(manyText(each, words, (count) => `${count}을 정리했어요${left}`));
}

/** Offers to clear away what is long over. */
export async function campSweep(): Promise<void> {
  const old = campStale();
  if (!old.length) return;
  const sure = await askOk(`오래된 진행표 ${old.length}건을 정리할까요?`, {
    desc: question(old),
    ok: "정리하기",
    no: "더 두기",
    danger: true,
    unasked: true,
  });
  if (sure) await clear(new Set(idsOf(old)));
  else await keep(idsOf(old));
}

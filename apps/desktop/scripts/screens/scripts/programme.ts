import { PROGRAM_KEYS, type ProgramKey, programOf, type Script } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { 조사 } from "../../base/korean";
import { findOrTell } from "../../core/records/missing";
import { stands } from "../../core/records/save";
import { find } from "../../core/store";
import { scenesFilled } from "../../domain/scripts/scenes";
import { scHead, scHeadSet } from "../../domain/scripts/script";
import { programmeScenes, switchProgramme, writtenScenes } from "../../domain/scripts/switch";
import { askOk, askPick } from "../../ui/layers/ask";
import { modalOpen } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { changeScript } from "./saving";

export const PROGRAMME = "sc-preset";
const field = (): HTMLSelectElement | null => $<HTMLSelectElement>(`#${PROGRAMME}`);

export const presetOf = ({ blocks }: Pick<Script, "blocks">): string => blocks?.[0]?.preset ?? "";

const SHOWN = 3;

/** What becomes of the written scenes, in the words of the question before it. */
function movingText(count: number, names: readonly string[]): string {
  const first = names.slice(0, SHOWN).map((name, at) => `${at + 1}. ${name}`);
  const over = count - names.length;
  return [
    `적어 둔 대사 ${count}개가 있습니다.`,
    `앞 씬부터 순서대로 옮깁니다 — ${first.join(" · ")}${names.length > SHOWN ? " …" : ""}`,
    "",
    over > 0
      ? `새 포맷은 씬이 ${names.length}개라 ${over}개는 전체 메모로 내립니다 — 지우지 않습니다.`
      : "지워지는 것은 없습니다.",
  ].join("\n");
}

/** Gives a script the scenes of another programme. What is written in the old ones moves along. */
export async function chooseProgramme(id: string, preset: string): Promise<void> {
  const script = findOrTell("scripts", id);
  const program = programOf(preset);
  if (!script || !program || preset === presetOf(script)) return;
  const key = PROGRAM_KEYS.find((one) => one === preset) as ProgramKey;
  const written = writtenScenes(script).length;
  const isSure =
    !written ||
    (await askOk(`${조사(program.n, "으로")} 바꿀까요?`, {
      desc: movingText(written, programmeScenes(key)),
      ok: "바꾸고 옮기기",
      no: "그대로 두기",
    }));
  if (!isSure) {
    const select = field();
    const before = presetOf(find("scripts", id) ?? script);
    if (select && before) select.value = before;
    return;
  }
  let told = "";
  const outcome = await changeScript(id, (one) => {
    const { moved, noted } = switchProgramme(one, key);
    if (moved) told = `${moved}개를 옮겼어요${noted ? ` · ${noted}개는 전체 메모로` : ""}`;
  });
  if (stands(outcome)) toast(told);
}

const CALLS_MS = 2200;

/** An inquiry names channels, not programmes: a person says once whether the guess is right. */
export async function askFormat(id: string): Promise<void> {
  const script = find("scripts", id);
  const program = script && programOf(presetOf(script));
  if (!script?.inq || !program || scHead(script, "fmtOk") || modalOpen()) return;
  const isWritten = scenesFilled(script).fil > 0;
  const answer = await askPick(
    `${조사(program.n, "으로")} 쓸까요?`,
    [
      {
        value: "keep",
        label: `${program.n} 그대로`,
        desc: "폼의 채널을 보고 고른 포맷 · 씬이 이미 깔려 있어요",
      },
      { value: "other", label: "다른 포맷으로 바꾸기", desc: "오른쪽 「프로그램」에서 고릅니다" },
    ],
    {
      desc: `광고주가 폼에서 고른 것이 아니라, 채널 이름을 보고 정한 포맷이에요${isWritten ? "\n적어 둔 대사는 바꿔도 순서대로 옮깁니다" : ""}`,
      no: "나중에",
    },
  );
  if (!answer || !find("scripts", id)) return;
  void changeScript(id, (one) => scHeadSet(one, "fmtOk", "1"));
  if (answer !== "other") return;
  const select = field();
  select?.focus();
  select?.animate(
    { boxShadow: ["0 0 0 4px var(--accent)", "0 0 0 4px var(--accent)", "0 0 0 4px transparent"] },
    CALLS_MS,
  );
}

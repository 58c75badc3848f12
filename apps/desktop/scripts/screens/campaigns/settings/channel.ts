import { PP_PRESETS, PROGRAM_KEYS, type Program } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { option } from "../../../ui/fields/options";

/** The choice for typing a channel oneself. No channel is called that. */
const OWN_WORDS = "__free";

const nameOf = ({ ch, n }: Program): string => `${ch}/${n}`;
const GROUPS: Readonly<Record<string, string>> = { ppl: "PPL 광고", seeding: "씨딩" };

function programs(): Map<string, Program[]> {
  const groups = new Map<string, Program[]>();
  for (const key of PROGRAM_KEYS) {
    const program: Program = PP_PRESETS[key];
    if (program.kind !== "program" || !program.n) continue;
    const name = program.bm ? (GROUPS[program.bm] ?? program.bm) : "기타";
    groups.set(name, [...(groups.get(name) ?? []), program]);
  }
  return groups;
}

/** Which product a round is, and so where it appears; older rounds and special ones have words of their own. */
export function channelFields(stored: string): Markup {
  const groups = programs();
  const all = [...groups.values()].flat();
  const now = stored.trim();
  const isKnown = !now || all.some((program) => nameOf(program) === now);
  // A programme's name alone, as older rounds have it, stays what it is until somebody chooses.
  const isBare = !isKnown && all.some(({ n }) => n === now);
  const chosen = isKnown || isBare ? now : OWN_WORDS;
  const list = [...groups].map(
    ([name, own]) =>
      html`<optgroup label="${name}">${own.map((program) => option(nameOf(program), `${program.n} · ${program.ch}`, chosen))}</optgroup>`,
  );
  return html`<label><span class="lbl">상품 · 채널</span><select class="field pick" name="program" data-keep>
      ${option("", "— 고르세요 —")}${isBare && option(now, now, chosen)}${list}${option(OWN_WORDS, "직접 적기", chosen)}</select></label>
    <p class="hint">채널은 상품에 딸려 옵니다 — 따로 고르지 않아요</p>
    <div id="cp-own"><label><span class="lbl">직접 적기</span><input class="field" name="channel" data-keep maxlength="200" placeholder="벤타 뷰티/포켓룩 메인 콘텐츠" autocomplete="off" value="${stored}"></label>
    <p class="hint">「채널/콘텐츠」 꼴로 적어 주세요</p></div>`;
}

/** The field for one's own words shows only while they are wanted, and is what counts all along. */
export function followChannel(sheet: HTMLElement): void {
  const program = $<HTMLSelectElement>("[name=program]", sheet);
  const channel = $<HTMLInputElement>("[name=channel]", sheet);
  if (!program || !channel) return;
  const isOwn = program.value === OWN_WORDS;
  $("#cp-own", sheet)?.toggleAttribute("hidden", !isOwn);
  if (!isOwn) channel.value = program.value;
}

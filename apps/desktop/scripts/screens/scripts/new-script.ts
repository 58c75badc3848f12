import {
  type Program,
  type ProgramKey,
  programRows,
  type Script,
  sceneNames,
} from "../../../../../contracts";
import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { dotted, 조사 } from "../../base/korean";
import { saveText } from "../../core/records/save";
import { addUnsent } from "../../core/records/writing";
import { find } from "../../core/store";
import { crmBrandKey } from "../../domain/brands/names";
import { addMade } from "../../domain/made";
import { sortDraft } from "../../domain/scripts/draft";
import { scriptablePresets } from "../../domain/scripts/programme";
import { scSet } from "../../domain/scripts/scenes";
import { newScript, renewScript, scHeadSet } from "../../domain/scripts/script";
import { pickLink, recordField } from "../../pieces/pickers";
import { makeDoc } from "../../tools/make-doc";
import { label, onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { saveWhenLeft } from "./opening";

type Choice = readonly [ProgramKey, Program];

const OTHERS = "그 밖의 채널";
const scenesIn = (key: string): string[] => sceneNames(programRows(key)) ?? [];

/** By channel. Those that are alone in theirs stand together at the end. */
function byChannel(choices: readonly Choice[]): [name: string, choices: Choice[]][] {
  const channels = new Map<string, Choice[]>();
  for (const choice of choices) {
    const channel = choice[1].ch || "그 밖";
    channels.set(channel, [...(channels.get(channel) ?? []), choice]);
  }
  const groups = [...channels].filter(([, own]) => own.length > 1);
  const alone = [...channels.values()].filter((own) => own.length === 1).flat();
  return alone.length ? [...groups, [OTHERS, alone]] : groups;
}

function programmes(choices: readonly Choice[], chosen: string | undefined): Markup {
  const one = ([key, { n, ch }]: Choice, isAlone: boolean): Markup =>
    html`<label class="sc-prog"><input type="radio" name="preset" value="${key}"${key === chosen && html` checked`}><span class="it-t">${n}</span><span class="it-s">${isAlone && `${ch} · `}씬 ${scenesIn(key).length}개</span></label>`;
  return html`${byChannel(choices).map(
    ([name, own]) =>
      html`<div class="cap below">${name}</div><div class="sc-progs">${own.map((choice) => one(choice, name === OTHERS))}</div>`,
  )}`;
}

const dialog = (choices: readonly Choice[]): Markup => html`<form novalidate>
  <h2 class="mdl-t">대본 추가</h2>
  <p class="mdl-s">고른 프로그램의 씬 구성으로 시작합니다 — 만든 뒤 자유롭게 고칠 수 있어요</p>
  <fieldset>${label("프로그램", "어느 채널에 올릴 콘텐츠인가요")}${programmes(choices, choices[0]?.[0])}</fieldset>
  <p class="hint" id="sc-about"></p>
  <div class="two"><label>${label("브랜드")}<input class="field" name="brand" maxlength="200" autocomplete="off" placeholder="예: 보람상점" data-focus></label>
    <label>${label("제품")}<input class="field" name="product" maxlength="200" autocomplete="off" placeholder="예: 뷰티 세럼"></label></div>
  <div>${label("광고주 연결", "· 선택")}${recordField("crm", "", "연결 안 함")}<p class="hint">연결하면 그 광고주 카드에서도 이 대본이 보입니다</p></div>
  <label>${label("소구 포인트", "· 선택")}<textarea class="field area" name="usp" rows="3" placeholder="브랜드가 강조하고 싶은 것 — 씬을 쓸 때 옆에 두고 봅니다"></textarea></label>
  <label><span class="lbl" id="sc-first">첫 씬</span><input class="field" name="line" autocomplete="off" placeholder='예: "요즘 이거 쓰는 사람 많던데"'></label>
  <p class="hint">지금 안 적어도 됩니다 — 만든 뒤 문서에서 채워도 돼요</p>
  <div class="mdl-f">${closeButton("취소")}<button class="btn pri">만들기</button></div></form>`;

interface Typed {
  preset: ProgramKey | undefined;
  brand: string;
  product: string;
  crm: string | null;
  usp: string;
  line: string;
}

function begun({ brand, line, ...typed }: Typed): Script {
  const script = newScript({ ...typed, brand });
  // The typed name counts, also beside a linked advertiser of another one. Spelled otherwise, it is still theirs.
  if (crmBrandKey(script.brand) !== crmBrandKey(brand)) scHeadSet(script, "brand", brand);
  script.brand = brand;
  const [first] = script.blocks;
  if (line && first) scSet(script, first.id, 0, "line", line);
  sortDraft(script);
  if (line) renewScript(script);
  return script;
}

/** With a first scene it is somebody's work, and saved at once. Else it waits for its button. */
async function make(typed: Typed): Promise<void> {
  let told = "대본을 만들었어요 — 씬을 채워보세요";
  const written = !!typed.line;
  const made = await makeDoc("script", async () => {
    const script = begun(typed);
    if (!written) {
      addUnsent("scripts", script);
      return script;
    }
    const outcome = await addMade("scripts", script);
    told = saveText(outcome, told, "서버가 받지 않아 대본을 만들지 못했어요 — 다시 눌러 주세요");
    return outcome === "refused" ? undefined : script;
  });
  if (made && !written) saveWhenLeft(made.id);
  if (made || written) toast(told);
}

/** Whether the scenes of the programme are the right ones: changing them later moves what is written. */
async function isSure(key: ProgramKey | undefined, name: string): Promise<boolean> {
  const scenes = key ? scenesIn(key) : [];
  if (!scenes.length) return true;
  const order = scenes.map((scene, at) => `${at + 1}. ${scene}`);
  return askOk(`${조사(name, "으로")} 만들까요?`, {
    desc: [
      `씬 ${scenes.length}개가 이 차례로 깔립니다.`,
      "",
      ...order,
      "",
      "나중에 프로그램을 바꾸면 씬 이름이 바뀌어, 적어 둔 대사가 엉뚱한 씬에 붙습니다.",
    ].join("\n"),
    ok: "이걸로 만들기",
    no: "다시 고르기",
  });
}

export function scAddModal(): void {
  const choices = scriptablePresets();
  const sheet = openModal(dialog(choices), true);
  const input = (name: string) => $<HTMLInputElement>(`[name="${name}"]`, sheet);
  const chosen = (): Choice | undefined => {
    const key = $<HTMLInputElement>("[name=preset]:checked", sheet)?.value;
    return choices.find(([own]) => own === key);
  };
  const showChosen = (): void => {
    const [key = "", program] = chosen() ?? [];
    write($("#sc-about", sheet), program?.d ?? "");
    write($("#sc-first", sheet), dotted("첫 씬", scenesIn(key)[0], "선택"));
  };
  showChosen();
  sheet.addEventListener("change", ({ target }) => {
    if ((target as HTMLInputElement).name === "preset") showChosen();
  });
  wireActions(sheet, {
    async link(_, button) {
      if (!(await pickLink(_, button))) return;
      const brand = input("brand");
      const linked = find("crm", input("crm")?.value);
      if (brand && !brand.value.trim() && linked) brand.value = linked.brand;
    },
  });
  onSubmit(sheet, async (field) => {
    const brand = field("brand");
    if (!brand) {
      toast("브랜드를 적어주세요");
      input("brand")?.focus();
      return;
    }
    const [preset, program] = chosen() ?? [];
    const typed: Typed = {
      preset,
      brand,
      product: field("product"),
      crm: field("crm") || null,
      usp: field("usp"),
      line: field("line"),
    };
    if (await isSure(preset, program?.n ?? "")) await make(typed);
  });
}

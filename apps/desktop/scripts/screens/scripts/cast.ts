import type { Influencer } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { may } from "../../core/access";
import { add, stands } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { newInfluencer } from "../../domain/influencers/influencer";
import { knownByAccount } from "../../domain/influencers/known";
import { scHeadSet } from "../../domain/scripts/script";
import { entriesOf } from "../../pieces/pickers";
import { searchPick } from "../../ui/fields/search-pick";
import { withButton } from "../../ui/fields/with-button";
import { toast } from "../../ui/layers/toast";
import { changeScript } from "./saving";

const newcomer = (): Markup => html`<div class="part"><h3 class="part-t">목록에 없나요</h3>
  <div class="two"><input class="field" name="name" placeholder="이름" aria-label="이름" maxlength="100" autocomplete="off">
    <input class="field" name="account" placeholder="@계정 · 선택" aria-label="@계정 · 선택" maxlength="100" autocomplete="off"></div>
  <div class="row below"><button type="button" class="btn" data-new>새로 만들기</button></div>
  <p class="hint">만들면 인플루언서 목록에도 들어갑니다</p></div>`;

/** Enters somebody into the registry. Nobody comes back where that did not work. */
async function register(box: HTMLElement): Promise<Influencer | undefined> {
  const field = (name: string) => $<HTMLInputElement>(`[name="${name}"]`, box);
  const name = field("name")?.value.trim() ?? "";
  if (!name) {
    toast("이름을 적어주세요");
    field("name")?.focus();
    return undefined;
  }
  const instagram = field("account")?.value.trim() ?? "";
  const known = await knownByAccount(instagram);
  if (known) return known;
  const person = newInfluencer({ name, instagram, manager: S.me });
  if ((await add("influencers", person)) !== "refused") return person;
  toast("서버가 받지 않아 만들지 못했어요");
  return undefined;
}

/** Writes a performer into the head of the paper: as text, which stays whatever becomes of the registry. */
export async function pickCast(id: string): Promise<void> {
  const chosen = await searchPick("출연자 고르기", entriesOf("influencers"), {
    desc: "인플루언서 목록에서 고릅니다 · 없으면 아래에서 새로 만드세요",
    ph: "이름·계정으로 찾기",
    empty: DB.influencers.length
      ? "찾는 사람이 없어요 — 아래에서 새로 만드세요"
      : "등록된 인플루언서가 없습니다",
    below: may("create", "influencers") ? newcomer() : nothing,
    wire(box, close) {
      const button = $<HTMLButtonElement>("[data-new]", box);
      const make = async () => {
        const person = await register(box);
        if (person) close(person.id);
      };
      button?.addEventListener("click", () => void withButton(button, make));
    },
  });
  const person = find("influencers", chosen);
  if (!person) return;
  const { name, instagram, followers } = person;
  const text = dotted(name, instagram, followers);
  const outcome = await changeScript(id, (script) => scHeadSet(script, "cast", text));
  if (stands(outcome)) toast("출연자를 적었어요");
}

import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { featureHidden } from "../../core/access";
import { staffOf } from "../../core/people";
import { DB, find, S } from "../../core/store";
import { av } from "../../pieces/people";
import { redraw } from "../../ui/drawing/redraw";
import { wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

export const ownersView = (): Markup => html`
  <div class="lbl">함께 할 사람 <span class="note">여러 명 선택 가능 · 나는 항상 들어갑니다</span></div>
  <div class="chips even" id="tm-owners" data-strip></div>
  ${
    !featureHidden("taskRequest") &&
    html`<p class="hint">나를 빼고 남에게만 시키려면 업무 목록의 <b>업무 요청</b> 을 쓰세요 — 상대가 수락해야 그 사람 업무가 됩니다.</p>`
  }`;

const lockedTitle = (): string =>
  featureHidden("taskRequest")
    ? "나는 뺄 수 없어요"
    : "나는 뺄 수 없어요 — 남에게만 시키려면 아래 「업무 요청」 을 쓰세요";

interface Owners {
  /** Main owner first. Changed in place. */
  people: string[];
  /** The maker of a new task stays in it. */
  locked: boolean;
  onChange(): void;
  /** The work is meant for others alone. */
  onRequest(): void;
}

async function offerRequest({ people, onRequest }: Owners): Promise<void> {
  if (featureHidden("taskRequest") || DB.staff.length < 2) {
    toast("나는 뺄 수 없어요");
    return;
  }
  const others = people.filter((id) => id !== S.me).map((id) => staffOf(id).name);
  const to = others.length ? `받을 사람 : ${others.join(" · ")}` : "받을 사람은 다음 창에서 고릅니다";
  const yes = await askOk("남에게만 시키는 일인가요?", {
    desc: `「업무 요청」 으로 보내드릴게요.\n상대가 수락하면 그 사람 업무가 됩니다.\n\n${to}`,
    ok: "요청으로 보내기",
    no: "그냥 둘게요",
  });
  if (yes) onRequest();
}

/** Gives a function that takes out whoever has left the company meanwhile: they have no button of their own to press. */
export function wireOwners(form: HTMLElement, owners: Owners): () => void {
  const { people, locked, onChange } = owners;
  const row = $("#tm-owners", form);
  const paint = (): void =>
    redraw(
      row,
      html`${DB.staff.map(({ id, name }) => {
        const on = people.includes(id);
        const own = id === S.me && locked;
        return html`<button type="button" class="chip ${on && "on"}" data-a="owner" data-id="${id}" aria-pressed="${String(on)}"${own && html` title="${lockedTitle()}"`}>${av(id, "sm")}<span class="one">${name}</span>${on && people[0] === id && html`<span class="cap">담당</span>`}</button>`;
      })}`,
    );
  const staying = (): string[] => people.filter((one) => find("staff", one));
  const become = (next: readonly string[]): void => {
    people.splice(0, people.length, ...next);
    paint();
    onChange();
  };
  wireActions(row, {
    owner(id) {
      if (id === S.me && locked) return void offerRequest(owners);
      // Who has left the company makes way for the first who is chosen.
      const present = staying();
      const at = present.indexOf(id);
      if (at < 0) present.push(id);
      else if (present.length > 1) present.splice(at, 1);
      become(present);
    },
  });
  paint();
  return () => {
    const present = staying();
    become(present.length ? present : [S.me]);
  };
}

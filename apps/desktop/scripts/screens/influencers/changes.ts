import { 조사 } from "../../base/korean";
import { findOrTell } from "../../core/records/missing";
import { add, change, remove, saveText } from "../../core/records/save";
import { untilComplete } from "../../core/records/until-complete";
import { render } from "../../core/render";
import { DB, S } from "../../core/store";
import { INF_GENDER, newInfluencer } from "../../domain/influencers/influencer";
import { payoutHas } from "../../domain/influencers/payouts";
import { letOut, withNews } from "../../domain/leaving/gate";
import { lineupBlock, mailLineup } from "../../domain/sending/lineup";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { copyAndTell, toast } from "../../ui/layers/toast";
import { showRow } from "../../ui/lists/long-list";
import { NOBODY, STEP } from "./state";
import { PEOPLE_LIST } from "./table";

/** Somebody new, first in the list, with the caret in their name: whatever would hide them is let go. */
export async function addPerson(): Promise<void> {
  const { infMgr = "all" } = S;
  const person = newInfluencer({ manager: ["all", NOBODY].includes(infMgr) ? "" : infMgr });
  Object.assign(S, { infTierF: "all", infMailOnly: false, infPayoutOnly: false, infQ: "", infMore: STEP });
  S.infSort = undefined;
  S.infEdit = true;
  const added = add("influencers", person);
  showRow(PEOPLE_LIST, person.id, "[data-field=name]");
  toast(saveText(await added, ""));
}

export async function deleteInfluencer(id: string): Promise<void> {
  if (!(await untilComplete(["campaigns"]))) return;
  const person = findOrTell("influencers", id);
  if (!person) return;
  const what = person.name ? 조사(person.name, "을") : "이 행을";
  // Where somebody stands there twice, this tells the row in use from the other.
  const rounds = DB.campaigns.filter(({ cast }) => cast === id).length;
  const lines = [
    rounds && `진행표 ${rounds}건의 출연자예요.`,
    payoutHas(person) && "받은 정산 정보도 함께 지워집니다.",
    FOR_GOOD,
  ];
  const desc = lines.filter(Boolean).join("\n");
  if (!(await askOk(`${what} 삭제할까요?`, { desc, ok: "삭제", danger: true }))) return;
  // What is known of them is personal: no copy stays on this device.
  toast(saveText(await remove("influencers", id), ""));
}

const GENDERS = Object.keys(INF_GENDER);

export async function turnGender(id: string): Promise<void> {
  const outcome = await change("influencers", id, (person) => {
    person.gender = GENDERS[GENDERS.indexOf(person.gender) + 1] ?? "";
  });
  toast(saveText(outcome, ""));
}

const MOST = 99;

/** Everybody whom the next mail would introduce, for one that is written elsewhere. */
export async function copyLineup(): Promise<void> {
  const passed = await letOut({
    concerns: () => ({ influencers: "all" }),
    make() {
      const { length } = mailLineup(undefined, MOST).shown;
      if (length) return { length, text: lineupBlock(undefined, { max: MOST }) };
      toast("메일 대상(✉)으로 체크한 인플루언서가 없어요");
      return undefined;
    },
    pieces: ({ text }) => [{ id: "lineup", name: "라인업", text }],
    act: "복사",
    isLocal: true,
  });
  if (!passed) return;
  const { length, text } = passed.made;
  await copyAndTell(
    text,
    withNews(`✉ ${length}명 복사됨 — 메일 본문에 붙여넣으세요`, passed.news),
    "복사하지 못했어요",
  );
}

export function toggleEdit(): void {
  S.infEdit = !S.infEdit;
  render();
  toast(S.infEdit ? "표에서 바로 고칠 수 있어요" : "읽기로 돌아왔어요");
}

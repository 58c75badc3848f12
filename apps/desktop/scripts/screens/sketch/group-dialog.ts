import { html } from "../../base/html";
import { saveText } from "../../core/records/save";
import { moveNotes } from "../../domain/sketches/bonds";
import { nameAfter } from "../../domain/sketches/names";
import { skMine } from "../../domain/sketches/sketches";
import { parseWhen } from "../../domain/tasks/parse-when";
import { newTask } from "../../domain/tasks/task";
import { onSubmit } from "../../ui/fields/form";
import { confetti } from "../../ui/layers/confetti";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { type NameQuestion, nameField, wireNaming } from "./naming";
import { chosen } from "./state";

const LONGEST = 22;

const ABOUT: NameQuestion = {
  lead: "아래는 한 사람이 적어 둔 업무 메모다. 이 메모들을 묶어 할 일 목록에 올릴 이름을 짓는다.",
  rules: [
    "띄어쓰기를 포함해 15자 이내. 곁가지는 버린다",
    "메모에 나온 낱말만 쓴다",
    "고객사나 브랜드 이름이 있으면 맨 앞에 둔다",
    "대표가 되는 메모 한두 개만 남기고, '·'는 많아야 한 번 쓴다",
    "끝은 반드시 수정, 정리, 제작, 편집, 작성, 검토, 발행, 회신, 섭외, 촬영, 확인, 업로드, 협의, 보고 가운데 하나",
    "서로 상관없는 메모가 섞여 있으면 가장 큰 줄기만 이름으로 삼는다",
    "한국어로만 쓴다",
  ],
  examples: [
    {
      parts: ["헤더 좀 바꿔야할듯", "버튼 색 이상함", "메인 글씨 너무 작음"],
      core: "메인 화면의 헤더와 버튼을 고친다",
      name: "메인 헤더·버튼 수정",
    },
    {
      parts: ["보람상점 단가 다시", "보람상점 제안서 표지"],
      core: "보람상점에 보낼 제안서를 고친다",
      name: "보람상점 제안서 수정",
    },
    {
      parts: ["인터뷰 질문 뽑기", "질문 순서", "마지막 질문 빼기"],
      core: "인터뷰 질문을 추려 순서를 정한다",
      name: "인터뷰 질문 정리",
    },
    {
      parts: ["다솜하우스 컷 고르기", "자막 오타", "배경음 줄이기"],
      core: "다솜하우스 영상의 컷과 자막을 다듬는다",
      name: "다솜하우스 영상 편집",
    },
    {
      parts: ["모델 세 명 연락", "일정 되는지 묻기", "회식 장소"],
      core: "촬영할 모델을 구한다",
      name: "모델 섭외",
    },
  ],
  heading: "메모",
  system:
    "너는 한국 회사의 실무자다. 동료가 급히 적은 메모를 읽고 할 일 목록에 올릴 이름을 지어 준다. 한국어로만 답한다.",
  failed: "제목을 짓지 못했어요",
};

const firstName = (texts: readonly string[]): string => {
  const shortest = texts.reduce((short, text) => (text.length < short.length ? text : short));
  return nameAfter(shortest, texts.length, LONGEST);
};

const notesOf = (ids: readonly string[]) => skMine().filter(({ id, hide }) => !hide && ids.includes(id));

/** Several notes become one task, and each of them an item of its checklist. */
export function skGroup(noteIds: readonly string[]): void {
  const texts = notesOf(noteIds).map(({ t }) => t);
  if (!texts.length) {
    toast("먼저 쪽지를 골라주세요");
    return;
  }
  const sheet = openModal(
    html`<form>
    <h2 class="mdl-t">업무로 만들기</h2>
    <p class="mdl-s">쪽지 ${texts.length}장을 하나의 업무로 묶어요</p>
    ${nameField("업무 이름", firstName(texts), "예: 앱 프론트 디자인 개선")}
    <div class="lbl">체크리스트로 들어갈 ${texts.length}개</div>
    <ul class="checks sk-parts vscroll">${texts.map((text) => html`<li class="check">${text}</li>`)}</ul>
    <div class="mdl-f">${closeButton("취소", { asks: true })}<button class="btn pri" data-make>업무로 만들기</button></div>
  </form>`,
    true,
  );
  wireNaming(sheet, ABOUT, texts);
  onSubmit(sheet, (field) => {
    const name = field("name");
    if (name) return void make(noteIds, name, sheet);
    toast("업무 이름을 적어주세요");
    sheet.querySelector<HTMLElement>("#sk-name")?.focus();
  });
}

async function make(noteIds: readonly string[], name: string, sheet: HTMLElement): Promise<void> {
  const spot = sheet.querySelector("[data-make]")?.getBoundingClientRect();
  // A note may have been deleted, or got other words, while the dialog was open.
  const notes = notesOf(noteIds);
  if (!notes.length) return toast("먼저 쪽지를 골라주세요");
  const { crm } = parseWhen(name);
  const task = newTask({ text: name, crm, subs: notes.map(({ t }) => ({ t, done: false })) });
  chosen().clear();
  closeModal(sheet);
  const outcome = await moveNotes(notes, task.id, task);
  if (outcome === "taken") confetti(spot, 18);
  toast(saveText(outcome, `"${name}" 업무를 만들었어요 · 기한은 내 업무에서 정해주세요`));
}

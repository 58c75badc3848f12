import type { Staff } from "../../../../../contracts";
import { html, type Markup, safeColor, safePicture } from "../../base/html";
import { isPM, PERMS, type Perm, PUB_LABEL, type PubKind, pubOn } from "../../core/access";
import { ACCENTS, DB, S } from "../../core/store";
import { BRAND } from "../../domain/company";
import { annualOf, annualTxt } from "../../domain/team/leave";
import { chips } from "../../ui/fields/chips";
import { label } from "../../ui/fields/form";
import { closeButton } from "../../ui/layers/sheet";
import { permTag } from "./cards";
import { menuPicker } from "./menu-picker";

const PERSON_COLORS = [...ACCENTS.map(({ color }) => color), "#e8590c", "#0ca678"];
const EMPLOYED = [
  { value: "full", label: "정규직" },
  { value: "part", label: "프리랜서 · 단기" },
];
const BY_PM = "PM 이 정합니다";

/** Folders at the top of the file box: rights are given for these, and reach all that lies in them. */
export const topFolders = () => DB.files.filter(({ type, parent }) => type === "folder" && !parent);

/** A person's face as it will look once the dialog is saved. */
export function staffFace({ name, color, photo }: Pick<Staff, "name" | "color" | "photo">): Markup {
  const picture = safePicture(photo);
  const look = picture ? `background-image:url("${picture}")` : `--c:${safeColor(color)}`;
  return html`<span class="av xl" style="${look}">${picture ? "" : name.trim().slice(0, 1) || "?"}</span>`;
}

const photoPart = (person: Staff): Markup => html`<div class="row person-f">
  <span data-face>${staffFace(person)}</span>
  <div class="grow"><div class="strong">프로필 사진</div><div class="note">팀 현황·업무·캘린더에 함께 보여요</div></div>
  <button type="button" class="btn sm quiet" data-a="no-photo"${!person.photo && html` hidden`}>지우기</button><button type="button" class="btn sm" data-a="photo">사진 고르기</button></div>`;

function leavePart({ id, emp, leaveAdj }: Staff): Markup {
  const annual = annualTxt(annualOf(id));
  const none = emp === "full" ? "입사일을 먼저 넣어주세요" : "프리랜서는 연차가 없어요";
  const words = annual.length ? annual.map(({ text, bold }) => (bold ? html`<b>${text}</b>` : text)) : none;
  return html`<div>${label("연차 조정", "법정 일수에 더하거나(+) 뺍니다(−) · 0.5 단위")}
    <div class="row"><input type="number" class="field fit num person-d" name="leaveAdj" step="0.5" min="-30" max="30" value="${leaveAdj}" aria-label="연차 조정"><span class="note">${words}</span></div></div>`;
}

function workPart(person: Staff, byPM: boolean): Markup {
  const { role, dept, emp, joinDate } = person;
  const off = !byPM && html` disabled`;
  const text = (name: string, title: string, value: string) =>
    html`<label>${label(title, byPM ? "" : BY_PM)}<input class="field" name="${name}" value="${value}" autocomplete="off"${off}></label>`;
  const employed = byPM
    ? chips("emp", EMPLOYED, emp)
    : html`<input class="field" value="${EMPLOYED.find(({ value }) => value === emp)?.label}" aria-label="고용 형태" disabled>`;
  return html`<div class="two">${text("role", "직책", role)}${text("dept", "부서", dept)}</div>
    <div class="two"><div>${label("고용 형태", byPM ? "근무표가 달라져요" : BY_PM)}${employed}</div>
    <label>${label("입사일", byPM ? "연차 계산에 쓰여요" : BY_PM)}<input type="date" class="field" name="joinDate" max="9999-12-31" value="${joinDate}"${off}></label></div>`;
}

function signInPart({ workEmail, googleEmail }: Staff, byPM: boolean): Markup {
  const hint = byPM
    ? `회사 메일(@${BRAND.emailDomain})과 @gmail.com 주소를 모두 쓸 수 있어요`
    : "변경은 PM 에게 요청하세요";
  return html`<label>${label("로그인할 Google 이메일", hint)}<input type="email" class="field" name="workEmail" value="${workEmail}" autocomplete="off" spellcheck="false"${!byPM && html` disabled`}></label>
    ${googleEmail && html`<p class="hint">연결된 계정: ${googleEmail}</p>`}`;
}

const tick = (group: string, value: string, text: string, on: boolean): Markup =>
  html`<label class="ck"><input type="checkbox" class="ck-i" data-${group}="${value}" ${on && "checked"}>${text}</label>`;

export const pubTicks = (person: Pick<Staff, "perm" | "pub">): Markup =>
  html`${(Object.keys(PUB_LABEL) as PubKind[]).map((kind) => tick("pub", kind, PUB_LABEL[kind], pubOn(person, kind)))}`;

function rightsPart(person: Staff): Markup {
  const { id, perm, folders } = person;
  const own = id === S.me;
  const roles = (Object.keys(PERMS) as Perm[]).map((value) => ({ value, label: PERMS[value] }));
  const top = topFolders();
  return html`<section class="part person-r"><h3 class="part-t">역할</h3>
      <fieldset${own && html` disabled`}>${chips("perm", roles, perm)}</fieldset>
      <p class="hint">PM은 모든 데이터·폴더에 항상 접근합니다. 역할은 "무엇을 열 수 있나", 아래 메뉴는 "그중 무엇을 사이드바에 둘까" 예요${own && " (본인 역할은 여기서 바꿀 수 없어요)"}</p></section>
    <section class="part"><h3 class="part-t">이 사람에게 보일 메뉴 <span class="note">체크를 풀면 사이드바에서 사라져요</span></h3>${menuPicker()}</section>
    <section class="part" data-not-pm${top.length === 0 && html` data-none`}><h3 class="part-t">폴더 접근 권한</h3><p class="part-s">체크를 푼 폴더는 파일함에서 아예 보이지 않습니다</p>
      <div class="picks">${top.map((folder) => tick("folder", folder.id, `${folder.glyph || "📁"} ${folder.name}`, !folders || folders.includes(folder.id)))}</div></section>
    <section class="part" data-not-pm><h3 class="part-t">광고주에게 보낼 자료를 올릴 수 있나요</h3>
      <p class="part-s">체크를 풀면 그 자료는 올라가지 않고, 메일 보낼 때 미리 알려 줍니다. 회사 소개서·단가표는 모든 광고주가 보는 화면이라 아무나 바꾸면 위험해요. PM은 항상 전부 올릴 수 있습니다</p>
      <div class="picks" data-pubs>${pubTicks(person)}</div></section>`;
}

const swatch = (color: string, on: boolean): Markup =>
  html`<button type="button" class="swatch ${on && "on"}" style="--c:${color}" data-a="color" data-color="${color}" aria-label="${color}" aria-pressed="${String(on)}"></button>`;

/** One's own record opens for photo and colour; a PM sets everything. */
export function personView(person: Staff, isNew: boolean): Markup {
  const byPM = isPM();
  const { id, name, color } = person;
  return html`<form novalidate>
    <h2 class="mdl-t">${isNew ? "직원 등록" : "직원 정보"}</h2><p class="mdl-s">사번은 직원 관리용 ID이며 로그인은 Google 계정으로 합니다</p>
    ${photoPart(person)}
    <div class="two"><label>${label("사번")}<input class="field" name="id" value="${id}" maxlength="6" inputmode="numeric" autocomplete="off" ${isNew ? "data-focus" : "disabled"}></label>
      <label>${label("이름", byPM ? "" : BY_PM)}<input class="field" name="name" value="${name}" autocomplete="off" ${byPM ? !isNew && "data-focus" : "disabled"}></label></div>
    ${workPart(person, byPM)}${byPM && leavePart(person)}${signInPart(person, byPM)}
    <div>${label("컬러")}<div class="row swatches">${PERSON_COLORS.map((one) => swatch(one, one === color))}</div></div>
    ${byPM ? rightsPart(person) : html`<div>${label("권한", "권한 변경은 PM만 가능해요")}${permTag(person)}</div>`}
    <div class="mdl-f">${byPM && !isNew && id !== S.me && html`<button type="button" class="btn quiet danger left" data-a="delete">삭제</button>`}
      ${closeButton("취소")}<button class="btn pri">저장</button></div>
  </form>`;
}

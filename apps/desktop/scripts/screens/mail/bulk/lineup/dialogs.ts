import { copyText } from "../../../../base/clipboard";
import { fmtPhone } from "../../../../base/contact";
import { $ } from "../../../../base/dom";
import { html, type Markup } from "../../../../base/html";
import { isPM } from "../../../../core/access";
import { findOrTell } from "../../../../core/records/missing";
import { render } from "../../../../core/render";
import { S } from "../../../../core/store";
import { infTier } from "../../../../domain/influencers/followers";
import { managerName } from "../../../../domain/influencers/influencer";
import { priceText } from "../../../../domain/influencers/payouts";
import { profile } from "../../../../pieces/documents/mail/lineup";
import { onSubmit } from "../../../../ui/fields/form";
import { type Actions, wireActions } from "../../../../ui/hand/actions";
import { busy } from "../../../../ui/layers/busy";
import { closeButton, closeModal, openModal } from "../../../../ui/layers/sheet";
import { toast } from "../../../../ui/layers/toast";
import { chosenBrands } from "../people";
import { chooseFor } from "./choose";

/** Takes somebody into the lineup, or out of it. True when they are in it now. */
export function toggle(id: string): boolean {
  const chosen = S.mailInf ?? [];
  const isIn = chosen.includes(id);
  S.mailInf = isIn ? chosen.filter((one) => one !== id) : [...chosen, id];
  render();
  return !isIn;
}

const copyable = (text: string, what: string): Markup | "" =>
  text &&
  html`${text} <button type="button" class="link" data-a="${what}" aria-label="${what === "phone" ? "연락처" : "주소"} 복사">복사</button>`;

/** Who somebody is, before they are taken into the lineup. */
export function showPerson(id: string): void {
  const person = findOrTell("influencers", id);
  if (!person) return;
  const { name, instagram, followers, gender, progress, price, phone, address, note } = person;
  const ofPM: [string, Markup | string | null | undefined][] = [
    ["단가", priceText(price)],
    ["연락처", copyable(fmtPhone(phone), "phone")],
    ["주소", copyable(address ?? "", "address")],
  ];
  const facts: [string, Markup | string | null | undefined][] = [
    ["등급", infTier(followers).label],
    ["팔로워", followers || "—"],
    ["성별", gender],
    ["담당", managerName(person)],
    ["진행", progress],
    ...(isPM() ? ofPM : []),
    ["메모", note],
  ];
  const account = profile(person);
  const sheet = openModal(
    html`<h2 class="mdl-t">${name}</h2><p class="mdl-s">${instagram}</p>
    <div class="kv even">${facts.map(([key, value]) => !!value && html`<span class="kv-k">${key}</span><span class="lines">${value}</span>`)}</div>
    <div class="mdl-f">${account && html`<a class="btn left" href="${account.href}" target="_blank" rel="noopener noreferrer">인스타에서 보기 ↗</a>`}
      ${closeButton()}
      <button type="button" class="btn pri" data-a="toggle" data-focus>${S.mailInf?.includes(id) ? "라인업에서 빼기" : "라인업에 담기"}</button></div>`,
    true,
  );
  const copy = async (text: string | null | undefined): Promise<void> =>
    toast(
      text && (await copyText(text))
        ? "복사했어요 — 화면에는 안 떴지만 원본이 들어갔어요"
        : "복사하지 못했어요",
    );
  const actions: Actions = {
    phone: () => void copy(phone),
    address: () => void copy(address),
    toggle() {
      closeModal();
      toast(`${name} ${toggle(id) ? "담았어요" : "뺐어요"}`);
    },
  };
  wireActions(sheet, actions);
}

const FIELDS = ["뷰티", "패션", "스포츠", "모터스", "타투"];

function firstWords(): string {
  const [brand] = chosenBrands();
  if (!brand) return "";
  const { industry = [] } = brand.tags ?? {};
  const tags = industry.length ? ` (${industry.join("·")})` : "";
  return `${brand.brand}${tags} 캠페인에 어울리는 인플루언서`;
}

async function choose(request: string): Promise<void> {
  busy.on("픽셈이 고르는 중", request);
  // Whoever does not wait chooses by hand, asks again or begins another mail: all of them put another list here.
  const before = [...(S.mailInf ?? [])];
  S.mailInf = before;
  try {
    const chosen = await chooseFor(request);
    if (S.mailInf !== before) return;
    if (!chosen.length) return toast("조건에 맞는 사람을 못 찾았어요");
    S.mailInf = chosen.map(({ id }) => id);
    render();
    toast(`${chosen.length}명을 담았어요`);
  } catch (error) {
    console.error("[픽셈 라인업]", error);
    const isOff = error instanceof Error && error.message.includes("두뇌");
    toast(isOff ? "픽셈 두뇌가 꺼져 있어요" : "고르지 못했어요");
  } finally {
    busy.off();
  }
}

/** Asks in plain words who would suit. */
export function askForLineup(): void {
  const sheet = openModal(
    html`<form><h2 class="mdl-t">✦ 픽셈에게 맡기기</h2><p class="mdl-s">어떤 인플루언서가 필요한지 말로 적어주세요.</p>
    <label class="lbl" for="m-wish">어떤 분들이 필요하세요?</label>
    <input class="field" id="m-wish" name="wish" data-focus value="${firstWords()}" placeholder="예) 20대 여성이 좋아할 뷰티 인플루언서 10명" autocomplete="off">
    <div class="chips below">${FIELDS.map((field) => html`<button type="button" class="chip sm" data-id="${field}" data-a="field">${field}</button>`)}</div>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">골라줘</button></div></form>`,
    true,
  );
  wireActions(sheet, {
    field(name) {
      const wish = $<HTMLInputElement>("#m-wish", sheet);
      if (wish) wish.value = `${name} 브랜드에 어울리는 인플루언서`;
      wish?.focus();
    },
  });
  onSubmit(sheet, (field) => {
    const request = field("wish");
    if (!request) return toast("어떤 분이 필요한지 적어주세요");
    closeModal();
    void choose(request);
  });
}

import type { Inquiry } from "../../../../../../contracts";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { hasLicence, hasReading, LICENCE } from "../../../domain/inquiries";
import { facts, part } from "../card/parts";

interface State {
  head: string;
  about: string;
  warns?: true;
}

const WAIT: State = { head: "읽는 중이에요", about: "20~30초쯤 걸려요. 다 되면 저절로 나타납니다" };
/** Why there is nothing to show of a licence. */
const STATES: Readonly<Record<string, State>> = {
  nofile: {
    head: "사업자등록증을 안 받았어요",
    about: "광고주에게 요청하거나, 받은 뒤 광고주 카드에서 직접 적어 주세요",
  },
  nokey: {
    head: "읽지 못했어요",
    about: "AI 열쇠가 없어 자동으로 읽지 못했습니다. 광고주 카드에서 직접 적어 주세요",
  },
  empty: {
    head: "글자를 읽지 못했어요",
    about: "사진이 흐리거나 다른 서류일 수 있어요. 원본을 열어 직접 적어 주세요",
    warns: true,
  },
  fail: {
    head: "읽다가 실패했어요",
    about: "광고주 카드에서 직접 적어 주시면 계약서까지 그대로 이어집니다",
    warns: true,
  },
};

function stateOf(inquiry: Inquiry): State {
  const { bizState, bizInfoError } = inquiry;
  const state = bizState || (!hasLicence(inquiry) ? "nofile" : bizInfoError ? "fail" : "wait");
  return (Object.hasOwn(STATES, state) && STATES[state]) || WAIT;
}

function reading({ bizInfo }: Inquiry): Markup {
  const missing = LICENCE.filter(({ from }) => !bizInfo?.[from]).map(({ label }) => label);
  return html`${facts(LICENCE.map(({ from, label }) => [label, bizInfo?.[from]]))}
    ${missing.length > 0 && html`<p class="note t-warn">${조사(missing.join(" · "), "은")} 못 읽었어요 — 원본을 보고 직접 적어 주세요</p>`}
    <p class="note t-warn">AI 가 읽은 값입니다 — 계약서에 쓰기 전에 원본과 대조해 주세요</p>`;
}

/** What a machine has read from the licence, or why it has not. Creators send none. */
export function licencePart(inquiry: Inquiry): Markup {
  const isRead = hasReading(inquiry);
  if (!isRead && inquiry.source !== "form") return nothing;
  const { head, about, warns } = stateOf(inquiry);
  const { bizInfoError } = inquiry;
  return part(
    "사업자등록증에서 읽은 내용",
    isRead
      ? reading(inquiry)
      : html`<p class="nil"><b class="strong ${warns && "t-warn"}">${head}</b> ${about}${bizInfoError && html`<br>사유 · ${bizInfoError}`}</p>`,
  );
}

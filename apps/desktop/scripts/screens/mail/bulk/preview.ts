import { html, type Markup } from "../../../base/html";
import { mailAtt } from "../../../domain/sending/draft";
import { wireActions } from "../../../ui/hand/actions";
import { closeButton, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { showFile } from "../../../ui/layers/viewer";
import { designOf, type Letter, makeLetter } from "../letter/letter";
import { documentsFor, materialNames } from "./materials";
import { pageFrame } from "./page-frame";
import { everybody } from "./people";
import { goesDirectly, writingNow } from "./post/post";

const closing = (more: Markup | false = false): Markup =>
  html`<div class="mdl-f">${closeButton()}${more}</div>`;

function showDesign(name: string, { to, subject, html: page = "" }: Letter, extras: readonly string[]): void {
  const about = extras.length
    ? html`<b>🔗 자료 ${extras.length}개</b> — ${extras.join(", ")} <span class="note">(맨 아래 <b>함께 보실 자료</b>에 들어갑니다)</span>`
    : html`<span class="note">추가 자료 없음 — 회사소개서·상품안내는 기본 링크로 들어갑니다</span>`;
  const sheet = openModal(
    html`<h2 class="mdl-t">미리보기 · ${name}</h2><p class="mdl-s">${to} · <b>${subject}</b></p>
    <div data-page></div><p class="hint">받는 분에게 이 화면 그대로 발송됩니다.</p><p class="hint">${about}</p>
    ${closing(html`<button type="button" class="btn" data-a="open">크게 보기</button>`)}`,
    true,
  );
  const address = pageFrame(sheet, page, "메일 미리보기");
  wireActions(sheet, { open: () => void showFile(address, subject) });
}

function showText(name: string, { to, subject, text }: Letter, extras: readonly string[]): void {
  openModal(
    html`<h2 class="mdl-t">미리보기 · ${name}</h2><p class="mdl-s">${to}</p>
    <h3 class="sec-t">${subject}</h3><div class="lines below m-read">${text}</div>${
      extras.length > 0 &&
      html`<div class="tip below"><div><b>🔗 본문 링크 ${extras.length}개</b>${extras.map((one) => html`<div>· ${one}</div>`)}</div></div>`
    }${closing()}`,
    true,
  );
}

/** The mail as its first recipient will read it, made by the same hands as the one that leaves. */
export async function previewMail(): Promise<void> {
  const writing = writingNow();
  const design = await designOf(writing);
  const people = everybody();
  const [first] = people;
  if (!first) return toast("수신 대상을 먼저 선택해 주세요");
  const isDirect = goesDirectly(people);
  const { links } = isDirect ? documentsFor(first) : { links: {} };
  const letter = makeLetter(first, writing, { design, links });
  const files = isDirect ? mailAtt().files.map(({ name }) => name) : [];
  const extras = [...materialNames(links), ...files];
  if (letter.html) showDesign(first.brand, letter, extras);
  else showText(first.brand, letter, extras);
}

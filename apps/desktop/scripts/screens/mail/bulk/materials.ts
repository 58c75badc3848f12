import { dayInName } from "../../../base/dates";
import { download } from "../../../base/download";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { mayPublish } from "../../../core/access";
import { render } from "../../../core/render";
import { S } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { letOut } from "../../../domain/leaving/gate";
import { wordsOf } from "../../../domain/leaving/news";
import { mailConcerns } from "../../../domain/sending/concerns";
import { mailAtt } from "../../../domain/sending/draft";
import { mailedKey } from "../../../domain/sending/public-key";
import type { Recipient } from "../../../domain/sending/recipients";
import { MAIL_ASSETS } from "../../../pieces/documents/mail/papers";
import { icon } from "../../../ui/drawing/icons";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { closeButton, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { showFile } from "../../../ui/layers/viewer";
import { fileChips } from "../extras";
import type { OwnLinks } from "../letter/letter";
import type { MailPaper } from "../letter/mail-program";
import { pageFrame } from "./page-frame";
import { chosenBrands } from "./people";

type Material = keyof typeof MAIL_ASSETS;

const MATERIALS = Object.keys(MAIL_ASSETS) as Material[];

/** Documents that the person may publish. Others would only fail with each mail. */
const offered = (): Material[] => MATERIALS.filter(mayPublish);

/** A template may tick what its person may not publish. */
export const tickedMaterials = (): Material[] =>
  mailAtt().std.flatMap((key) => MATERIALS.find((kind) => kind === key) ?? []);
const chosenMaterials = (): Material[] => tickedMaterials().filter(mayPublish);

/** Documents made for one recipient alone, and where the mail leads to them. */
export interface Documents {
  papers: MailPaper[];
  links: OwnLinks;
}

export function documentsFor(recipient: Recipient, kinds = chosenMaterials()): Documents {
  const made: Documents = { papers: [], links: {} };
  S.mailFor = recipient;
  try {
    for (const kind of kinds) {
      const page = MAIL_ASSETS[kind].build();
      if (!page) continue;
      const key = mailedKey(kind, recipient);
      made.papers.push({ name: MAIL_ASSETS[kind].n, key, page });
      made.links[kind] = `${BRAND.site}/${key}`;
    }
  } finally {
    S.mailFor = undefined;
  }
  return made;
}

/** Names of the documents that a mail leads to. */
export const materialNames = (links: OwnLinks): string[] =>
  (Object.keys(links) as Material[]).map((kind) => MAIL_ASSETS[kind].n);

/** Which documents of the mail stay behind, as its person may not publish them. */
export function aboutWithheld(people: readonly Recipient[]): string | false {
  const kinds = tickedMaterials().filter((kind) => !mayPublish(kind));
  const names = new Set(people.flatMap((one) => documentsFor(one, kinds).papers.map(({ name }) => name)));
  return names.size > 0 && `올릴 권한이 없어 ${조사([...names].join(", "), "은")} 빠지고 나가요`;
}

function chip(kind: Material, isOn: boolean): Markup {
  const { n, d } = MAIL_ASSETS[kind];
  return html`<span class="row keep m-mat" data-id="${kind}"><button type="button" class="chip sm ${isOn && "on"}" data-a="material" title="${d}" aria-pressed="${String(isOn)}">${isOn && "✓ "}${n}</button><button type="button" class="ib sm" data-a="material-look" title="${n} 미리보기" aria-label="${n} 미리보기">${icon("eye")}</button></span>`;
}

const priceChip = (isShown: boolean, label: string, more: Markup = nothing): Markup => {
  const isOn = !!S.prodPrice === isShown;
  return html`<button type="button" class="chip sm ${isOn && "on"}" data-id="${String(isShown)}" data-a="price" aria-pressed="${String(isOn)}">${label}${more}</button>`;
};

const aboutPrices = (): Markup =>
  S.prodPrice
    ? html`💰 링크로 여는 제안서·판매 플랜에 모든 상품 <b>가격이 그대로 노출</b>됩니다 — 이미 협의 중이거나 견적을 요청한 상대에게만 권장해요.`
    : html`🔒 링크로 여는 제안서·판매 플랜은 가격을 감추고 <b>“견적 문의”</b>로 표기됩니다 — 처음 접촉하는(콜드) 상대에게 안전해요.`;

/** What goes with the mail, and whether it names prices. */
export function materialsPart(): Markup {
  const { files } = mailAtt();
  const chosen = chosenMaterials();
  const count = chosen.length + files.length;
  return html`<section class="part"><h2 class="part-t"><span class="step-n">4</span>보내기 <span class="note">첨부 ${count}</span> <button type="button" class="link right" id="m-file" data-a="file-on">＋ 파일 첨부</button></h2>
    <div class="chips">${offered().map((kind) => chip(kind, chosen.includes(kind)))}${fileChips(files)}</div>
    <p class="hint">템플릿에 따라 자동 설정됩니다 · 필요하면 수동 변경</p>
    <div class="chips below">${priceChip(false, "단가 숨김", html` <span class="cap">견적 문의로 표기</span>`)}${priceChip(true, "단가 공개")}</div>
    <p class="hint">${aboutPrices()}</p><p class="hint">발송 시점의 최신 정보로 자동 생성됩니다</p></section>`;
}

async function saveMaterial(kind: Material, name: string): Promise<void> {
  const passed = await letOut({
    concerns: () => mailConcerns(chosenBrands().slice(0, 1), ""),
    make: () => MAIL_ASSETS[kind].build(),
    pieces: (page) => [{ id: kind, name: MAIL_ASSETS[kind].n, text: wordsOf(page) }],
    act: "저장",
    isLocal: true,
  });
  if (!passed) return;
  download(name, passed.made, "text/html;charset=utf-8");
  toast(passed.news.join(" · ") || "내려받았어요");
}

/** Shows a document as it would be made now. */
function showMaterial(kind: Material): void {
  const { n, d, build } = MAIL_ASSETS[kind];
  const page = build();
  const name = `코바리_${n}_${dayInName()}.html`;
  const sheet = openModal(
    html`<h2 class="mdl-t">${n}</h2><p class="mdl-s">${d} — 발송 시점의 채널·금액으로 새로 만들어집니다</p>
    <div data-page></div>
    <div class="mdl-f">${closeButton()}${
      page &&
      html`<button type="button" class="btn" data-a="open">크게 보기</button><button type="button" class="btn pri" data-a="save">파일로 저장</button>`
    }</div>`,
    true,
  );
  const address = pageFrame(sheet, page, "미리보기");
  wireActions(sheet, {
    open: () => void showFile(address, name),
    save: () => void saveMaterial(kind, name),
  });
}

export const materialActions: Actions = {
  material(kind) {
    const extras = mailAtt();
    const isOn = extras.std.includes(kind);
    extras.std = isOn ? extras.std.filter((one) => one !== kind) : [...extras.std, kind];
    render();
  },
  "material-look": (kind) => showMaterial(kind as Material),
  price(isShown) {
    S.prodPrice = S.mailPrices = isShown === "true";
    render();
    toast(S.prodPrice ? "상품 안내에 단가를 넣습니다" : "단가를 감추고 “견적 문의”로 보냅니다");
  },
};

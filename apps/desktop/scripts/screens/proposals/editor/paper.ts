import type { Proposal, ProposalBlock } from "../../../../../../contracts";
import { html, type Markup, safePicture } from "../../../base/html";
import { type PaperTools, proposalPaper } from "../../../pieces/documents/proposal-paper";
import { icon } from "../../../ui/drawing/icons";

/** A button that takes something off the paper. It shows under the pointer, and when it has the focus. */
const remover = (act: string, { id }: ProposalBlock, title: string, at = 0): Markup =>
  html`<button type="button" class="ib sm doc-x no-print" id="${act}-${id}-${at}" data-a="${act}" data-at="${at}" title="${title}" aria-label="${title}">${icon("x", "s")}</button>`;

/** Places for pictures: each is pressed to fill it. Without any, they are no part of the paper that leaves. */
function shots({ id, title, shots: pictures }: ProposalBlock): Markup {
  const slot = (picture: string | null, at: number): Markup => {
    const address = safePicture(picture);
    const name = at ? `컷 ${at + 1}` : "대표 컷";
    return html`<button type="button" class="doc-shot" data-a="picture" data-at="${at}" id="shot-${id}-${at}" title="이미지 넣기" aria-label="${title} ${name}"${address && html` style="background-image:url(&quot;${address}&quot;)"`}>${!address && name}</button>`;
  };
  return html`<div class="doc-shots ${!pictures.some(Boolean) && "no-print"}">${pictures.map(slot)}</div>`;
}

const tools: PaperTools = {
  shots,
  piece: (block) => remover("drop-piece", block, "이 콘텐츠 빼기"),
  link: (block, at) => html` ${remover("drop-link", block, "이 링크 빼기", at)}`,
};

export const editedPaper = (proposal: Proposal): Markup => proposalPaper(proposal, { tools });

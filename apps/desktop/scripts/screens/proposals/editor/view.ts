import type { Proposal } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { may, mayPublish } from "../../../core/access";
import { hooks } from "../../../core/hooks";
import { isOpen } from "../../../core/render";
import { find } from "../../../core/store";
import { scOf } from "../../../domain/scripts/script";
import { PROP_STATUS } from "../../../domain/words";
import { savingOf } from "../../../pieces/documents/saving";
import { tag } from "../../../pieces/tags";
import { docTool, paperScreen } from "../../../ui/fields/paper";
import { editedPaper } from "./paper";
import { proposalSide } from "./side";

function tools(proposal: Proposal): Markup {
  const { id, crm, status } = proposal;
  const brand = find("crm", crm);
  const scripts = crm ? scOf(crm) : [];
  return html`${docTool("back", "← 목록")} ${tag(PROP_STATUS[status])} ${savingOf("proposals", id)}
    ${brand && hooks.crmSheet && isOpen("crm") && docTool("brand", `${brand.brand} 광고주 카드`)}
    ${scripts.length === 1 && isOpen("script") && docTool("script", "대본 열기")}
    ${docTool("status", "상태")}${docTool("save-page", "HTML 저장")}${docTool("print", "인쇄 · PDF")}
    ${isOpen("mail") && docTool("mail", `메일에 담기${mayPublish("proposal") ? " (본문 + 디자인 첨부)" : ""}`, { look: "pri" })}
    ${may("delete", "proposals", proposal) && docTool("delete", "삭제", { look: "quiet danger", title: "이 제안서 삭제" })}`;
}

/** The proposal as its advertiser will read it, to be written on. */
export const editorView = (proposal: Proposal): Markup =>
  paperScreen(proposal.id, {
    tools: tools(proposal),
    paper: editedPaper(proposal),
    side: proposalSide(proposal),
  });

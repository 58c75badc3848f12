import { html } from "../../../base/html";
import { S } from "../../../core/store";
import { lineupSource } from "../../../domain/sending/lineup";
import { mailProposalObj } from "../../../domain/sending/offer";
import { lineupTableHTML } from "../lineup-page";
import { proposalHTML } from "../proposal-page";

const chooseFirst = html`<!doctype html><html lang="ko"><head><meta charset="utf-8"></head><body style="color:#888"><p>메일에서 <b>제안 프로그램</b>을 먼저 선택하거나,<br>아래 <b>기존 제안서 끌어오기</b>로 불러오세요.</p></body></html>`;

/**
 * Whether the mail is being filled for a recipient. Hints that tell staff what to choose are left out then.
 */
const isLeaving = (): boolean => !!S.mailFor;

interface MailAsset {
  n: string;
  d: string;
  ext: string;
  /** A whole document, made for the mail as it stands at this moment. Empty when there is nothing to send. */
  build(): string;
}

/** Documents that are made for each recipient and stand in the mail as links. */
export const MAIL_ASSETS: Readonly<Record<"proposal" | "lineup", MailAsset>> = {
  proposal: {
    n: "제안서 · 견적서",
    d: "선택한 제안 프로그램으로 만든 디자인 제안서 — 본문에 링크로 들어갑니다 · 단가 표시는 아래 설정을 따릅니다",
    ext: "html",
    build() {
      const proposal = mailProposalObj();
      if (!proposal) return isLeaving() ? "" : chooseFirst.text;
      return proposalHTML(proposal);
    },
  },
  lineup: {
    n: "인플루언서 라인업",
    d: "선택한 인플루언서 전체를 표로 정리 — 본문에 링크로 들어갑니다 · 인플루언서형 메일 기본",
    ext: "html",
    build() {
      const lineup = lineupSource();
      return !lineup.length && isLeaving() ? "" : lineupTableHTML(lineup);
    },
  },
};

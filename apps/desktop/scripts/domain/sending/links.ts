import { server } from "../../core/server";
import { find, S } from "../../core/store";
import { BRAND } from "../company";
// Declares where a recipient's own documents stand.
import "./draft";

/** Documents of the guide centre that every mail names. None: a long list would bury the proposal. */
const MAIL_LINK_IDS: readonly string[] = [];

interface MailLink {
  title: string;
  /** Where text calls it otherwise. */
  inText?: string;
  url: string;
}

/** The public sales plan: with prices for whoever reads them in the documents of this mail. */
export const salesPlan = () =>
  S.prodPrice
    ? { mark: " · 단가 포함", url: `${BRAND.site}/sales-plan-price`, label: "단가 포함 플랜 보기" }
    : { mark: "", url: `${BRAND.site}/sales-plan`, label: "플랜·견적 문의 보기" };

/** Documents that were made for the recipient alone. */
function ownLinks(): MailLink[] {
  const { proposal = "", lineup = "" } = S.mailLinkUrls ?? {};
  const links = [
    { title: "제안서 · 견적서", url: proposal },
    { title: "인플루언서 라인업", url: lineup },
  ];
  return links.filter(({ url }) => !!url);
}

/** What a recipient can open from the mail. */
export function mailLinks(): MailLink[] {
  const { mark, url } = salesPlan();
  const company: MailLink[] = [
    {
      title: `${BRAND.short} 소개서`,
      inText: "코바리 소개서 (바로보기)",
      url: `${BRAND.site}/deck/kovarin/`,
    },
    { title: `VANTU 판매 플랜${mark}`, url },
  ];
  const guides = MAIL_LINK_IDS.flatMap((id) => find("guides", id) ?? []);
  return [...(server.client?.connected ? company : []), ...ownLinks(), ...guides].filter(
    (link) => !!link.url,
  );
}

const inLines = (links: readonly MailLink[]): string =>
  links.map(({ title, inText = title, url }) => `- ${inText} : ${url}`).join("\n");

export const ownLinksBlock = (): string => inLines(ownLinks());

export const stdLinksBlock = ({ sent = false } = {}): string =>
  inLines(mailLinks()) || (sent ? "" : "- (가이드 센터의 회사 자료 링크가 자동으로 들어갑니다)");

import { EXAMPLE_VIDEOS, MAIL_SENDER } from "../../../contracts/settings";

export { REPLY_WITHIN } from "../../../contracts/settings";

/** Base address of the company's public gateway. Empty means the host that serves the page. */
export const GATEWAY = "";
/** Gets what advertisers write by themselves. */
export const MAILBOX = MAIL_SENDER;

/** Cloudflare Turnstile tells people from programs. Without a site key nobody is asked. */
export const TS_KEY: string = "";
export const TS_LOADER = "https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit";

export const FONT =
  "https://cdn.jsdelivr.net/npm/pretendard@1.3.9/dist/web/variable/pretendardvariable-dynamic-subset.min.css";

/** The advertising video that stands for the brand. */
export const VIDEO = {
  url: EXAMPLE_VIDEOS.street,
  views: "412만",
  caption: "길거리 인터뷰 한 편의 누적 조회수",
};

/** Where the figures of the page come from. */
export const STUDIES = {
  cart: {
    title: "장바구니 이탈률 조사",
    by: "Baymard Institute",
    url: "https://baymard.com/lists/cart-abandonment-rate",
  },
  trust: {
    title: "광고 신뢰도 조사",
    by: "Nielsen, 2021",
    url: "https://www.nielsen.com/insights/2021/beyond-martech-building-trust-with-consumers-and-engaging-where-sentiment-is-high/",
  },
  reviews: {
    title: "온라인 후기와 구매",
    by: "Northwestern University, Spiegel Research Center",
    url: "https://spiegel.medill.northwestern.edu/how-online-reviews-influence-sales/",
  },
  answers: {
    title: "문의에 답하는 속도",
    by: "Harvard Business Review, 2011",
    url: "https://hbr.org/2011/03/the-short-life-of-online-sales-leads",
  },
};

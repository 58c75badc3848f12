import type { Inquiry } from "../../../../../../contracts";
import { html, joined, type Markup, nothing } from "../../../base/html";
import { DB } from "../../../core/store";
import { inquiryOf } from "../../../domain/brands/brands";
import { caption, facts, part } from "./parts";

const says = ({ marketing }: Inquiry): boolean =>
  !!marketing && !!(marketing.target || marketing.insight || marketing.recommend?.length);

/** What the assistant made of an inquiry, for staff alone. */
export function noteOf(inquiry: Inquiry, about: string): Markup {
  if (!inquiry.marketing || !says(inquiry)) return nothing;
  const { target, insight, recommend, hook, caution } = inquiry.marketing;
  const offers = recommend?.map(({ name, why }) => html`<b>${name}</b> ${why}`);
  return part(
    "AI 마케팅 제안",
    facts([
      ["타겟", target],
      ["짚을 점", insight],
      ["추천", offers?.length ? joined(offers, "\n") : ""],
      ["후킹", hook],
      ["주의", caution && html`<span class="t-warn">${caution}</span>`],
    ]),
    caption(about),
  );
}

/** The same on the advertiser's card: of their newest inquiry that has any. */
export function marketingPart(crm: string): Markup {
  const inquiry = inquiryOf(crm, DB.inquiries.filter(says));
  return inquiry ? noteOf(inquiry, "우리끼리 보는 메모") : nothing;
}

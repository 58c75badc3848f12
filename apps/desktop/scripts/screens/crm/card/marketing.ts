import type { Inquiry } from "../../../../../../contracts";
import { html, joined, type Markup, nothing } from "../../../base/html";
import { DB } from "../../../core/store";
import { inquiryOf } from "../../../domain/brands";
import { caption, facts, part } from "./parts";

const says = ({ marketing }: Inquiry): boolean =>
  !!marketing && !!(marketing.target || marketing.insight || marketing.recommend?.length);

/** What the assistant made of the advertiser's newest inquiry, for staff alone. */
export function marketingPart(crm: string): Markup {
  const { marketing } = inquiryOf(crm, DB.inquiries.filter(says)) ?? {};
  if (!marketing) return nothing;
  const { target, insight, recommend, hook, caution } = marketing;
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
    caption("우리끼리 보는 메모"),
  );
}

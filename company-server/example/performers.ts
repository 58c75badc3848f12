/*
 * Seeds 48 performers and then the public showcase drawn from them and from the orders. A
 * performer is linked to an order when the generated id equals the order's performer id; that link
 * decides progress, payout details and several dates. Performers without an order get a progress
 * from a fixed list instead. fillShowcase receives the same performers and orders, so the public
 * entries agree with the internal ones.
 */
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { phoneOf } from "./brands";
import { at, type Days, dice, numbered } from "./days";
import type { Order } from "./orders";
import { SCOUTS } from "./people";
import { pictureOf } from "./pictures";

/**
 * Ten names times five styles give 50 pairs, enough for 48 performers. The style index is
 * Math.floor(index / 10), so that 10 has to follow the number of names if the list changes.
 */
const NICKS = [
  ["소담", "sodam"],
  ["유리온", "yurion"],
  ["해미르", "haemir"],
  ["다솜빛", "dasombit"],
  ["이루", "iru"],
  ["노아린", "noarin"],
  ["봄날결", "bomnalgyeol"],
  ["하루온", "haruon"],
  ["여울", "yeoul"],
  ["미소담", "misodam"],
] as const;
const STYLES = [
  ["", ""],
  [" 스튜디오", ".studio"],
  ["의 하루", ".daily"],
  [" 로그", ".log"],
  ["네 집", ".home"],
] as const;
const FIELDS = ["뷰티", "패션", "뷰티·패션", "스포츠", "모터스", "벤타", "광고추천"];
/**
 * The empty entries are dropped by filter(Boolean) when the note is put together, so no stray
 * separator is left behind.
 */
const WISHES = ["오전 촬영 선호", "", "반려견과 함께 촬영 가능", "", "경쟁 제품 광고 중"];
/**
 * Used for performers without an order. "미컨택" also makes `contacted` false and leaves the contact
 * date empty.
 */
const IDLE = ["미컨택", "촬영한적있음", "컨택중", "회신대기", "촬영한적없음", "보류", "취소"];

/**
 * Takes the order's index, not the performer's. Index 4 is a business with the number 0008120004;
 * index 3 is a person with the mask 930401-1******. The digit after the hyphen agrees with the
 * gender set in fillPerformers: the performer's index is twice the order's, and doubling does not
 * change whether a number divides by 3.
 */
const payoutOf = (index: number, nick: string): Partial<Seed<"influencers">> =>
  index % 5 === 4
    ? { payeeType: "business", bizNum: `00081${20_000 + index}`, bizName: `${nick} 미디어` }
    : { payeeType: "person", rrnMask: `9${index % 9}0${1 + (index % 9)}01-${index % 3 ? 2 : 1}******` };

/** Those of the performers whom the company's own site shows, and what was filmed for clients. */
function fillShowcase(
  company: Company,
  performers: readonly Seed<"influencers">[],
  orders: readonly Order[],
) {
  // Embeds the whole PNG in the row as a data URL, so no separate file has to be stored or served
  // for it.
  const image = (hue: number) => `data:image/png;base64,${pictureOf(hue).toString("base64")}`;
  seed(
    company,
    "publicInfluencers",
    performers.slice(0, 6).map(({ id, name, gender, followers, instagram }, index) => {
      // Six entries at steps of 60 go once round the colour circle, from 0 to 300.
      const imageUrl = image(index * 60);
      return {
        id: `public-${id}`,
        activityName: name ?? "",
        category: at(FIELDS, index),
        gender: gender ?? "",
        followers: followers ?? "",
        instagram: instagram ?? "",
        imageUrl,
        thumbUrl: imageUrl,
        status: index === 5 ? "pending" : "approved",
      };
    }),
  );
  // The first five orders have uploads from 36 to 20 days ago, so each of them is already live.
  // Reordering the orders could put unpublished work on show.
  seed(
    company,
    "references",
    orders.slice(0, 5).map(({ client, product, format, index }) => {
      const imageUrl = image(client.hue ?? 0);
      // The first industry tag is the category; a client without tags gets an empty one.
      const [category = ""] = client.tags?.industry ?? [];
      return {
        id: numbered("ref", index),
        title: client.brand,
        work: `${product} ${format.word}`,
        category,
        categories: [category],
        imageUrl,
        thumbUrl: imageUrl,
        modalImageUrl: imageUrl,
      };
    }),
  );
}

/** Performers: those in our rounds have told how they are paid, the others are somewhere on the way there. */
export function fillPerformers(company: Company, orders: readonly Order[], { day, time }: Days): void {
  const roll = dice(33);
  const performers = Array.from({ length: 48 }, (_, index): Seed<"influencers"> => {
    const id = numbered("inf", index);
    // Orders hand out the ids of even indexes, one per planned order, so at most one order
    // matches. With the present orders these are indexes 0 to 28, well inside the 48.
    const order = orders.find(({ performer }) => performer === id);
    // Filming counts as finished once the video is live. A payout is marked done just for such
    // orders with an index below 7, which leaves the live orders 7 and 8 unpaid.
    const isFilmed = order?.status === "live";
    const progress = order ? (isFilmed ? "완료" : "진행중") : at(IDLE, index);
    // Twelve days before the upload, but yesterday at the latest, so details are never submitted
    // in the future. An upload 20 days ahead would give day 8 and is held at -1. payoutDoneFor
    // repeats this same value.
    const submitted = time(Math.min(-1, (order?.upload ?? 0) - 12), "20:15");
    const [[nick, latin], [style, latinStyle]] = [at(NICKS, index), at(STYLES, Math.floor(index / 10))];
    return {
      id,
      name: nick + style,
      manager: index % 12 === 11 ? "" : at(SCOUTS, index),
      gender: index % 3 ? "여" : "남",
      instagram: `@${latin}${latinStyle}.example`,
      followers: at(["3.2만", "12만", "5만~", "28만", "8,400", "1.1만", "54만", "132만", ""], index),
      price: index % 8 === 7 ? "" : String((3 + roll(15)) * 100_000),
      phone: phoneOf(index + 300).replaceAll("-", ""),
      address: `서울특별시 예시구 모델로 ${index + 3}`,
      progress,
      contacted: progress !== "미컨택",
      contactedAt: progress === "미컨택" ? "" : day(Math.min(-index, (order?.upload ?? 0) - 30)),
      mailing: index % 4 === 0,
      added: day(-index * 3 - (order ? 90 : 5)),
      note: [`분야: ${at(FIELDS, index)}`, at(WISHES, index)].filter(Boolean).join(" · "),
      ...(order
        ? {
            ...payoutOf(order.index, nick),
            bankMask: `110-***-****${10 + order.index}`,
            bankName: at(["예시은행", "가온은행", "보기은행"], index),
            payoutAt: submitted,
            proposalOk: order.index % 3 ? true : null,
            ...(isFilmed && order.index < 7
              ? { payoutDoneAt: time(-1, "11:00"), payoutDoneFor: submitted }
              : {}),
          }
        : {}),
      // Two want to hear of no more offers.
      ...(index === 13 || index === 37 ? { proposalOk: false, mailing: false } : {}),
    };
  });
  seed(company, "influencers", performers, { at: ({ added }) => added });
  fillShowcase(company, performers, orders);
}

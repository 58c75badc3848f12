/*
 * Seeds the sales side: rates, templates, proposals, scripts and campaign rounds. Each order
 * yields a won proposal, a round and, once it has a script id, a script, joined by the ids the
 * order already carries. Proposals without an order come from brands in negotiation or lost.
 * blockOf gives proposals and scripts the same kind of program block, and the order's status
 * decides how much of a script is written and which fields of a round are filled.
 */
import { MAIL_SENDER, PP_PRESETS, type ProgramKey, programRows, sceneNames } from "../../contracts";
import { EXAMPLE_VIDEOS } from "../../contracts/settings";
import type { Company } from "../company";
import { readingsOf } from "../public/inquiry-readings";
import { type Seed, seed } from "../seed";
import { type Brand, uspOf } from "./brands";
import { at, type Days, numbered } from "./days";
import { RATES, TEMPLATES } from "./offers";
import type { Order } from "./orders";
import { SELLERS } from "./people";

/**
 * Builds one program block from its preset. A preset with no shots, or zero, gets four empty
 * places. The links are copied into a new array, so a change to one block does not reach the
 * shared preset.
 */
const blockOf = (key: ProgramKey, id: string) => {
  const { n, optional, price, priceNote, shots, links, note } = PP_PRESETS[key];
  return {
    id,
    preset: key,
    title: n,
    optional: optional === true,
    price,
    priceNote: priceNote ?? "",
    shots: Array.from({ length: shots || 4 }, () => null),
    rows: programRows(key),
    links: [...links],
    note: note ?? "",
  };
};

/**
 * Holds what won and open proposals have in common. Block ids are the proposal id plus a number
 * from 1. The package discount of 500,000 applies from two programs on, the same rule and sum as
 * in ordersOf; change both together, or the proposal will no longer add up to the order's amount.
 */
const paper = (
  id: string,
  brand: Brand,
  product: string,
  keys: readonly ProgramKey[],
): Seed<"proposals"> => ({
  id,
  crm: brand.id,
  brand: brand.brand,
  lead: `일상 장면에서 자연스럽게 만나는 ${product} 캠페인입니다.\n메인 콘텐츠 1편으로 반응을 보고 넓혀 갑니다.`,
  bullets: ["1편 테스트 후 확장 가능", "또는 3편 패키지로 효율 극대화 가능"],
  blocks: keys.map((key, n) => blockOf(key, `${id}-${n + 1}`)),
  pkgOn: keys.length > 1,
  pkgDis: keys.length > 1 ? 500_000 : 0,
  foot: `벤타(VANTU) · 광고 문의 ${MAIL_SENDER}`,
});

/** What became an order, and what is still being talked about or was turned down. */
function proposalsOf(orders: readonly Order[], brands: readonly Brand[], { day }: Days): Seed<"proposals">[] {
  // Dated 42 days before the upload, but yesterday at the latest: the first order, uploaded 36
  // days ago, was offered 78 days ago, while an upload 44 days ahead would give day 2 and is held
  // at -1.
  const won = orders.map(
    (order): Seed<"proposals"> => ({
      ...paper(order.proposal, order.client, order.product, order.keys),
      owner: order.seller,
      at: day(Math.min(-1, order.upload - 42)),
      status: "won",
      spawned: true,
      proj: order.project,
    }),
  );
  // Program sets for proposals that are not orders. The two pairs also switch on the package
  // discount in `paper`.
  const KEYS: ProgramKey[][] = [["pklook"], ["pklook", "beforeafter"], ["street", "magazine"], ["morent"]];
  const inStage = (wanted: Brand["stage"]) => brands.filter(({ stage }) => stage === wanted);
  // At most nine brands in negotiation followed by at most three lost ones. With fewer brands the
  // list is shorter, and the indexes used below move up.
  const open = [...inStage("nego").slice(0, 9), ...inStage("lost").slice(0, 3)];
  // Numbering goes on after the orders, so 24 orders make the first of these number 24 and no
  // proposal id is used twice.
  const talked = open.map(
    (brand, index): Seed<"proposals"> => ({
      ...paper(numbered("prop", orders.length + index), brand, brand.product, at(KEYS, index)),
      owner: brand.owner ?? at(SELLERS, index),
      at: day(-index * 3),
      status: brand.stage === "lost" ? "lost" : at(["draft", "sent", "review"] as const, index),
      commerce: index % 5 ? [] : ["basic"],
    }),
  );
  return [...won, ...talked];
}

/**
 * Three lines, to match the 3 that writtenIn returns for a fully written script.
 */
const LINES = (product: string) => [
  `요즘 제일 잘 쓰는 게 뭐예요? 아, ${product}!`,
  "이거 없으면 허전해요. 하루에 제일 먼저 찾거든요.",
  "여러분은 요즘 뭐 쓰세요? 댓글로 알려 주세요!",
];

/** How many scenes are written: all of them once the shoot is near. */
const writtenIn = (status: Order["status"]): number => (status === "product" ? 0 : status === "plan" ? 1 : 3);

/**
 * Gives at most one script per order. flatMap lets an order without a script id, one that is ready
 * or on hold, drop out by returning an empty list.
 */
function scriptsOf(orders: readonly Order[], { day }: Days): Seed<"scripts">[] {
  return orders.flatMap(({ script, client, product, keys, status, maker, project, upload, index }) => {
    if (!script) return [];
    // A script covers the first program of the order; a second one, such as the magazine, gets no
    // block here.
    const { id: block, preset, title, rows } = blockOf(keys[0] ?? "pklook", `${script}-1`);
    const lines = LINES(product).slice(0, writtenIn(status));
    // Cut to the number of lines, so no scene is named without a line to go with it. If sceneNames
    // gives nothing, the script has no scenes.
    const names = (sceneNames(rows) ?? []).slice(0, lines.length);
    // The key joins block id and scene number, so it has to use the same block id as the block
    // stored in the row below.
    const scenes = names.map((_, n) => [
      `${block}:${n}`,
      { act: "자연광, 걸어가며 대화", line: at(lines, n), memo: n === 1 ? "제품 클로즈업" : "" },
    ]);
    // What nobody has begun still has the machine's draft.
    const usp = uspOf(product);
    // Stored in `raw` when no line has been written, as for an order still waiting for its
    // product. Otherwise `raw` is empty and the text stands in `script`.
    const draft = readingsOf({ brand: client.brand, product, usp }).script;
    return [
      {
        id: script,
        crm: client.id,
        proj: project,
        brand: client.brand,
        product,
        blocks: [{ id: block, preset, title, rows }],
        scenes: Object.fromEntries(scenes),
        status: "draft",
        script: names.map((name, n) => `[${name}]\n${at(lines, n)}`).join("\n\n"),
        raw: lines.length ? "" : String(draft),
        usp,
        owner: maker,
        at: day(Math.min(0, upload - 26)),
        note: index % 4 ? "" : "로고는 마지막 컷에만",
      },
    ];
  });
}

/**
 * Makes one campaign round per order under the same index. An order on hold keeps its round but
 * loses its upload date.
 */
const roundsOf = (orders: readonly Order[], { workday, day }: Days): Seed<"campaigns">[] =>
  orders.map((order): Seed<"campaigns"> => {
    const { index, client, upload, status, performer } = order;
    // True from the shoot onwards, and it fills gotProduct and gotAt. A round still in "plan" has
    // a performer but has not received the product; one in "product" has neither, and shows a
    // shipment instead.
    const isFilmed = performer !== null && status !== "plan";
    return {
      id: numbered("camp", index),
      crm: client.id,
      proj: order.project,
      round: `${order.round}차`,
      channel: order.format.channel,
      brand: client.brand,
      product: order.product,
      planSent: performer ? workday(upload - 30) : "",
      upload: status === "hold" ? "" : workday(upload),
      status,
      gotProduct: isFilmed,
      gotAt: isFilmed ? day(upload - 27) : "",
      note:
        status === "hold"
          ? "광고주 요청으로 다음 분기까지 멈춤"
          : index % 6
            ? ""
            : "야외 컷은 비 오면 하루 미룸",
      shareScript: index % 2 === 0,
      shareProp: index % 3 === 0,
      script: order.script,
      prop: order.proposal,
      cast: performer,
      at: day(Math.min(0, upload - 35)),
      by: order.seller,
      ship: status === "product" ? { co: "예시택배", no: "0000-1234-5678", at: day(-1) } : null,
      ...(status === "live" ? { video: index % 2 ? EXAMPLE_VIDEOS.street : EXAMPLE_VIDEOS.pocketLook } : {}),
      ...(performer && index % 3 === 0 ? { castFee: 500_000 + index * 50_000 } : {}),
    };
  });

/** Prices and templates, and what has been offered, written and planned so far. */
export function fillSales(
  company: Company,
  brands: readonly Brand[],
  orders: readonly Order[],
  days: Days,
): void {
  seed(company, "rates", RATES);
  seed(company, "templates", TEMPLATES);
  // Proposals, scripts and rounds pass their own date to seed, whereas rates and templates give
  // none.
  seed(company, "proposals", proposalsOf(orders, brands, days), { at: (proposal) => proposal.at });
  seed(company, "scripts", scriptsOf(orders, days), { at: (script) => script.at });
  seed(company, "campaigns", roundsOf(orders, days), { at: (round) => round.at });
}

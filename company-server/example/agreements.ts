/*
 * Turns the example's orders into contracts: one form for the client who pays, another for the
 * performer who is filmed. Dates are day offsets reckoned from the order's upload day, and the
 * state of the paper follows from the state of the order. Performers and campaigns are read back
 * from the store, so they have to be seeded before `fillAgreements` runs.
 */
import {
  CT_CAST_BIZ_TPL_NAME,
  CT_CAST_SEED,
  CT_CAST_TPL_NAME,
  ctCastBizBody,
  formatPhone,
  PP_PRESETS,
} from "../../contracts";
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { uspOf } from "./brands";
import { type Days, numbered } from "./days";
import type { Order } from "./orders";

/** How far the paper is while the round is there. */
const STATUS: Record<Order["status"], Seed<"contracts">["status"]> = {
  live: "signed",
  review: "signed",
  edit: "signed",
  shoot: "signed",
  plan: "confirmed",
  product: "draft",
  ready: "draft",
  hold: "void",
};

/**
 * Counts back from the upload: with `upload` 10 the contract is written on day -26, signed on day
 * -23 and filmed around day -4. The caps keep the writing at day 0 or before and the signing at
 * day -1 or before. Only a signed contract gets `pdfAt` and `signDate`. Company details that the
 * client lacks become empty text.
 */
const clientContract = (order: Order, { day, workday, time }: Days): Seed<"contracts"> => {
  const { index, client, upload, product } = order;
  const status = STATUS[order.status];
  const signed = Math.min(-1, upload - 33);
  return {
    id: numbered("contract", index),
    crm: client.id,
    proj: order.project,
    prop: order.proposal,
    status,
    tpl: null,
    by: order.seller,
    at: time(Math.min(0, upload - 36), "11:00"),
    company: client.bizName ?? "",
    address: client.bizAddr ?? "",
    bizNum: client.bizNum ?? "",
    ceo: client.bizCeo ?? "",
    bizFrom: client.bizFrom ?? "",
    program: order.keys.map((key) => PP_PRESETS[key].n).join(" · "),
    amount: order.amount,
    product,
    usp: uspOf(product),
    channels: "유튜브, 인스타그램, 틱톡",
    guide: "효능 단정 표현 금지",
    shootDate: workday(upload - 14),
    len: "60초 이내",
    fmt: "세로형 숏폼",
    revisions: 2,
    keepMonths: 12,
    termMonths: 6,
    pdfAt: status === "signed" ? time(signed, "15:30") : null,
    ...(status === "signed" ? { signDate: day(signed) } : {}),
  };
};

/**
 * Ten digits are split 3-2-5, so 1234567890 becomes 123-45-67890. Anything else comes back as it
 * was, as text.
 */
const withHyphens = (number: unknown): string =>
  String(number).replace(/^(\d{3})(\d{2})(\d{5})$/, "$1-$2-$3");

/** A contract with whom we film. It holds no number that the registry does not show. */
function castContract(company: Company, order: Order, { workday, time }: Days): Seed<"contracts">[] {
  // An order without a performer, or with one who is not in the store, gives an empty list, which
  // `flatMap` drops.
  const performer = company.collections.of("influencers").get(order.performer ?? "")?.record;
  if (!performer) return [];
  // The round's `castFee` goes before the performer's own price. If the chosen one is 0 or no
  // number, the amount is 500,000.
  const round = company.collections.of("campaigns").get(numbered("camp", order.index))?.record;
  const isBusiness = performer.payeeType === "business";
  // The fields of a client's contract carry the performer's data here: `ceo` holds the phone
  // number, `usp` the address and `guide` the bank with its masked account. `bizNum` holds the
  // business number or the masked personal one, depending on how the performer is paid.
  return [
    {
      id: `contract-cast-${order.index + 1}`,
      crm: order.client.id,
      proj: order.project,
      status: order.status === "live" ? "signed" : "draft",
      tpl: isBusiness ? "ct-cast-biz" : "ct-cast",
      company: String(performer.name),
      address: "스튜디오 A",
      bizNum: isBusiness
        ? `해당 없음 (사업자 · ${withHyphens(performer.bizNum)})`
        : String(performer.rrnMask),
      ceo: formatPhone(String(performer.phone)),
      program: PP_PRESETS[order.keys[0] ?? "pklook"].n,
      amount: Number(round?.castFee ?? performer.price) || 500_000,
      product: order.product,
      by: "100008",
      at: time(Math.min(0, order.upload - 18), "14:00"),
      usp: String(performer.address),
      channels: "유튜브, 인스타그램",
      guide: `${performer.bankName} ${performer.bankMask}`,
      shootDate: workday(order.upload - 14),
    },
  ];
}

/** Contracts with clients and performers, and the templates of the latter. */
export function fillAgreements(company: Company, orders: readonly Order[], days: Days): void {
  // The ids are the ones that `castContract` puts into `tpl`; rename them in both places. The
  // business text is derived from the ordinary one.
  seed(company, "ctTemplates", [
    { id: "ct-cast", name: CT_CAST_TPL_NAME, body: CT_CAST_SEED, status: "ready", by: "100019" },
    {
      id: "ct-cast-biz",
      name: CT_CAST_BIZ_TPL_NAME,
      body: ctCastBizBody(CT_CAST_SEED).body,
      status: "ready",
      by: "100019",
      from: "ct-cast",
    },
  ]);
  // The first 19 orders get a client contract, and those at positions 5 to 12 one with the
  // performer too. Orders on hold are added separately, so one among the first 19 would be listed
  // twice under the same id.
  const contracts = orders.slice(0, 19).map((order) => clientContract(order, days));
  const cast = orders.slice(5, 13).flatMap((order) => castContract(company, order, days));
  const onHold = orders.filter(({ status }) => status === "hold").map((order) => clientContract(order, days));
  seed(company, "contracts", [...contracts, ...onHold, ...cast], { at: (contract) => contract.at });
}

import { type EnumOf, PP_PRESETS, type ProgramKey } from "../../contracts";
import { type Brand, productsLike } from "./brands";
import { at, numbered } from "./days";
import { MAKERS, SELLERS } from "./people";

/** What the company films, and where it appears: in words of the project, of the round, and as a channel's key. */
const FORMATS = {
  pklook: { word: "포켓룩", channel: "벤타 뷰티/포켓룩", place: "ig-main" },
  street: { word: "길거리 인터뷰", channel: "벤타 오피셜/길거리 인터뷰", place: "yt-shorts" },
  beforeafter: { word: "화장 전후", channel: "벤타 뷰티/화장 전후", place: "tt-main" },
} satisfies Partial<Record<ProgramKey, object>>;

/** Whose order it is, by the client's place in the list: those in front order again and again. */
const WHOSE = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 1, 2, 3, 4, 10, 11, 12, 0, 1, 13, 14, 15, 16];
const ON_HOLD = 21;

/** One video for a client. Project, proposal, script, contract and round of it carry the same number. */
export interface Order {
  index: number;
  client: Brand;
  round: number;
  product: string;
  keys: ProgramKey[];
  format: (typeof FORMATS)[keyof typeof FORMATS];
  /** Days from today. */
  upload: number;
  status: EnumOf<"campaignStatus">;
  maker: string;
  seller: string;
  /** Won, as offered and agreed. */
  amount: number;
  discount: number;
  project: string;
  proposal: string;
  /** From when the plan is being written. */
  script: string | null;
  performer: string | null;
}

/** The further off the upload, the less has been done. */
function statusOf(index: number, upload: number): Order["status"] {
  if (index === ON_HOLD) return "hold";
  const steps = [
    [0, "live"],
    [4, "review"],
    [10, "edit"],
    [18, "shoot"],
    [22, "plan"],
    [26, "product"],
  ] as const;
  return steps.find(([before]) => upload < before)?.[1] ?? "ready";
}

export function ordersOf(brands: readonly Brand[]): Order[] {
  const clients = brands.filter(({ kind }) => kind === "client");
  return WHOSE.map((place, index) => {
    const client = at(clients, place);
    const round = WHOSE.slice(0, index + 1).filter((other) => other === place).length;
    const isBeauty = client.tags?.industry?.includes("뷰티");
    const key = index % 2 ? "street" : isBeauty ? "beforeafter" : "pklook";
    const keys: ProgramKey[] = index % 4 === 1 ? [key, "magazine"] : [key];
    const discount = keys.length > 1 ? 500_000 : 0;
    const upload = index * 4 - 36;
    const status = statusOf(index, upload);
    const isPlanned = !["product", "ready", "hold"].includes(status);
    return {
      index,
      client,
      round,
      product: at(productsLike(client.product), round - 1),
      keys,
      format: FORMATS[key],
      upload,
      status,
      maker: at(MAKERS, index),
      seller: client.owner ?? at(SELLERS, index),
      amount: keys.reduce((sum, one) => sum + PP_PRESETS[one].price, -discount),
      discount,
      project: numbered("proj", index),
      proposal: numbered("prop", index),
      script: isPlanned || status === "product" ? numbered("script", index) : null,
      performer: isPlanned ? numbered("inf", index * 2) : null,
    };
  });
}

export type ProgramKey =
  | "pklook"
  | "beforeafter"
  | "street"
  | "magazine"
  | "cardnews"
  | "morent"
  | "pr"
  | "pickinf"
  | "complan"
  | "creator"
  | "comfull"
  | "seed_once"
  | "seed_monthly";

export type BusinessModel = "ppl" | "seeding";
/** Sold by itself, added to a product, or a change of its terms. */
export type ProgramKind = "program" | "addon" | "option";

export interface Program {
  /** Name; unique and matched exactly. */
  readonly n: string;
  /** Channel, or a word that groups add-ons and options. */
  readonly ch: string;
  readonly ic: string;
  /** Won; 0 when the price is agreed in consultation. */
  readonly price: number;
  /** Image slots of a proposal block made from it. */
  readonly shots: number;
  readonly d: string;
  /** Label and text. */
  readonly rows: readonly (readonly [string, string])[];
  /** Example videos. */
  readonly links: readonly string[];
  readonly optional?: boolean;
  readonly note?: string;
  readonly priceNote?: string;
  readonly bm: BusinessModel;
  readonly kind: ProgramKind;
  readonly adType?: "ppl" | "magazine" | "pr";
  readonly chans?: readonly string[];
  /** Former names, which older records still hold. */
  readonly wasNamed?: readonly string[];
  /** The programme it is stacked on. */
  readonly parent?: ProgramKey;
  /** Never priced in advance. */
  readonly quoteOnly?: boolean;
  /** Guide amount while `price` is 0. */
  readonly priceHint?: number;
  /** Key under which stored proposals hold it as a commerce option. */
  readonly commerceKey?: "basic" | "full";
}

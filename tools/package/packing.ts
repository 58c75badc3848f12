/** What is packed for each system, and where to. */
export interface Packing {
  version: string;
  /** Laid out once, the same for all. */
  resources: string;
  /** For what is only needed meanwhile. */
  work: string;
  /** Where the release is laid. */
  out: string;
}

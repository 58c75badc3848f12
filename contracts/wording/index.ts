export { CT_CLAUSES, CT_SEED } from "./advertiser";
export * from "./performer";

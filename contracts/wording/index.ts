export { CT_SEED } from "./advertiser";
export * from "./performer";

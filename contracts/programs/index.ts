export { PP_PRESETS } from "./catalogue";
export { PP_BM, PP_BUNDLE, PP_CHAN_FORMAT, PP_KINDS } from "./groups";
export * from "./lookups";
export type { BusinessModel, Program, ProgramKey, ProgramKind } from "./types";

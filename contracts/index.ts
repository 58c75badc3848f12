export * from "./access";
export type * from "./bridge";
export * from "./called";
export * from "./conventions";
export type { Codec, Entity, PageRecord, WireRecord } from "./entity";
export * from "./enums";
export * from "./errors";
export * from "./ids";
export type * from "./kinds/attachments";
export { InquiryAttachmentSchema } from "./kinds/attachments";
export type * from "./kinds/attendance";
export {
  LeaveSchema,
  leavesEntity,
  PresenceSchema,
  presenceEntity,
  ScheduleSchema,
  schedulesEntity,
} from "./kinds/attendance";
export type * from "./kinds/campaigns";
export { CampaignSchema, campaignsEntity } from "./kinds/campaigns";
export type * from "./kinds/contracts";
export {
  ContractSchema,
  ContractTemplateSchema,
  contractsEntity,
  ctTemplatesEntity,
} from "./kinds/contracts";
export type * from "./kinds/crm";
export { CrmEntrySchema, crmEntity } from "./kinds/crm";
export type * from "./kinds/documents";
export { ProposalSchema, proposalsEntity, ScriptSchema, scriptsEntity } from "./kinds/documents";
export type * from "./kinds/files";
export { FileEntrySchema, filesEntity, UploadSchema, uploadsEntity } from "./kinds/files";
export type * from "./kinds/guides";
export {
  ChannelSchema,
  channelsEntity,
  GuideSchema,
  GuideUrlSchema,
  guidesEntity,
  PublicLinkPathSchema,
  PublicLinkSchema,
  publicLinksEntity,
} from "./kinds/guides";
export type * from "./kinds/influencers";
export {
  CONTRACT_URL_RE,
  InfluencerSchema,
  influencersEntity,
  PAYEE_WORDS,
  PublicInfluencerSchema,
  publicInfluencersEntity,
  ReferenceSchema,
  referencesEntity,
} from "./kinds/influencers";
export type * from "./kinds/inquiries";
export { InquirySchema, inquiriesEntity } from "./kinds/inquiries";
export type * from "./kinds/log";
export {
  ActivitySchema,
  actsEntity,
  NOTE_DESC_MAX,
  NOTE_GO_RE,
  NOTE_TITLE_MAX,
  NotificationSchema,
  normalizeNoteCreate,
  notesEntity,
  SketchSchema,
  sketchesEntity,
} from "./kinds/log";
export type * from "./kinds/magazine";
export { MagazineIssueSchema, magazineIssuesEntity } from "./kinds/magazine";
export type * from "./kinds/people";
export {
  OrgJobWireSchema,
  OrgUnitSchema,
  orgEntity,
  StaffPubSchema,
  StaffSchema,
  staffEntity,
} from "./kinds/people";
export type * from "./kinds/projects";
export { ProjectSchema, projectsEntity } from "./kinds/projects";
export type * from "./kinds/sending";
export {
  MailMessageSchema,
  MailTemplateSchema,
  mailsEntity,
  RateCardSchema,
  ratesEntity,
  templatesEntity,
} from "./kinds/sending";
export type * from "./kinds/tasks";
export { TaskRequestSchema, TaskSchema, taskreqsEntity, tasksEntity } from "./kinds/tasks";
export * from "./mail-policy";
export * from "./new-record";
export * from "./org";
export * from "./phone";
export {
  hasMenu,
  isPM,
  leadUp,
  MENU_MAP,
  menusHeld,
  POLICIES,
  POLICY_ACTIONS,
  POLICY_ENTITIES,
  type Policy,
  type Principal,
  type Rule,
  SMS_MENUS,
  taskOwners,
} from "./policy";
export * from "./programs";
export {
  businessEntities,
  CODECS,
  type CollectionName,
  codecByName,
  contentEntities,
  ENTITIES,
  entityByName,
  type PageRecords,
  workEntities,
} from "./registry";
export * from "./rounds";
export * from "./sms-policy";
export {
  DateOnly,
  deriveCreateSchema,
  derivePatchSchema,
  IsoDateTime,
  Money,
  SERVER_MANAGED_KEYS,
} from "./wire";
export * from "./wording";

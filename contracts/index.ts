export type { Codec, Entity, PageRecord, WireRecord } from "./entity";
export * from "./enums";
export { type Campaign, CampaignSchema, campaignsEntity, type Shipment } from "./kinds/campaigns";
export {
  type Contract,
  ContractSchema,
  type ContractTemplate,
  ContractTemplateSchema,
  contractsEntity,
  ctTemplatesEntity,
} from "./kinds/contracts";
export { type Brand, type BrandTags, CrmEntrySchema, crmEntity } from "./kinds/crm";
export {
  type BlockRow,
  type Proposal,
  type ProposalBlock,
  ProposalSchema,
  proposalsEntity,
  type Scene,
  type SceneKey,
  type Scenes,
  type Script,
  type ScriptBlock,
  type ScriptHead,
  ScriptSchema,
  scriptsEntity,
} from "./kinds/documents";
export {
  FileEntrySchema,
  type FileRecord,
  filesEntity,
  type Upload,
  UploadSchema,
  uploadsEntity,
} from "./kinds/files";
export {
  type Channel,
  ChannelSchema,
  channelsEntity,
  type Guide,
  GuideSchema,
  guidesEntity,
  type PublicLink,
  PublicLinkSchema,
  publicLinksEntity,
} from "./kinds/guides";
export {
  CONTRACT_URL_RE,
  type Influencer,
  InfluencerSchema,
  influencersEntity,
  type PayoutData,
  type PublicInfluencer,
  PublicInfluencerSchema,
  publicInfluencersEntity,
  type Reference,
  ReferenceSchema,
  referencesEntity,
} from "./kinds/influencers";
export { type Inquiry, InquirySchema, inquiriesEntity } from "./kinds/inquiries";
export {
  type Activity,
  ActivitySchema,
  actsEntity,
  type Notice,
  NotificationSchema,
  notesEntity,
  type Sketch,
  SketchSchema,
  sketchesEntity,
} from "./kinds/log";
export { type MagazineIssue, MagazineIssueSchema, magazineIssuesEntity } from "./kinds/magazine";
export {
  type Leave,
  LeaveSchema,
  leavesEntity,
  type OrgUnit,
  OrgUnitSchema,
  orgEntity,
  type Presence,
  PresenceSchema,
  presenceEntity,
  type Staff,
  StaffSchema,
  staffEntity,
} from "./kinds/people";
export {
  type Mail,
  MailMessageSchema,
  type MailTemplate,
  MailTemplateSchema,
  mailsEntity,
  type Rate,
  RateCardSchema,
  ratesEntity,
  templatesEntity,
} from "./kinds/sending";
export {
  type Task,
  type TaskRequest,
  TaskRequestSchema,
  TaskSchema,
  taskreqsEntity,
  tasksEntity,
} from "./kinds/tasks";
export {
  type Project,
  ProjectSchema,
  projectsEntity,
  type Schedule,
  ScheduleSchema,
  schedulesEntity,
} from "./kinds/work";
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
export {
  DateOnly,
  deriveCreateSchema,
  derivePatchSchema,
  IsoDateTime,
  Money,
  SERVER_MANAGED_KEYS,
} from "./wire";

import type { Codec, Entity } from "./entity";
import { type ForgivingCodec, forgiving } from "./forgiving";
import {
  type Leave,
  leavesCodec,
  leavesEntity,
  type Presence,
  presenceCodec,
  presenceEntity,
  type Schedule,
  schedulesCodec,
  schedulesEntity,
} from "./kinds/attendance";
import { type Campaign, campaignsCodec, campaignsEntity } from "./kinds/campaigns";
import {
  type Contract,
  type ContractTemplate,
  contractsCodec,
  contractsEntity,
  ctTemplatesCodec,
  ctTemplatesEntity,
} from "./kinds/contracts";
import { type Brand, crmCodec, crmEntity } from "./kinds/crm";
import {
  type Proposal,
  proposalsCodec,
  proposalsEntity,
  type Script,
  scriptsCodec,
  scriptsEntity,
} from "./kinds/documents";
import {
  type FileRecord,
  filesCodec,
  filesEntity,
  type Upload,
  uploadsCodec,
  uploadsEntity,
} from "./kinds/files";
import {
  type Channel,
  channelsCodec,
  channelsEntity,
  type Guide,
  guidesCodec,
  guidesEntity,
  type PublicLink,
  publicLinksCodec,
  publicLinksEntity,
} from "./kinds/guides";
import {
  type Influencer,
  influencersCodec,
  influencersEntity,
  type PublicInfluencer,
  publicInfluencersCodec,
  publicInfluencersEntity,
  type Reference,
  referencesCodec,
  referencesEntity,
} from "./kinds/influencers";
import { type Inquiry, inquiriesCodec, inquiriesEntity } from "./kinds/inquiries";
import {
  type Activity,
  actsCodec,
  actsEntity,
  type Notice,
  notesCodec,
  notesEntity,
  type Sketch,
  sketchesCodec,
  sketchesEntity,
} from "./kinds/log";
import { type MagazineIssue, magazineIssuesCodec, magazineIssuesEntity } from "./kinds/magazine";
import { type OrgUnit, orgCodec, orgEntity, type Staff, staffCodec, staffEntity } from "./kinds/people";
import { type Project, projectsCodec, projectsEntity } from "./kinds/projects";
import {
  type Mail,
  type MailTemplate,
  mailsCodec,
  mailsEntity,
  type Rate,
  ratesCodec,
  ratesEntity,
  templatesCodec,
  templatesEntity,
} from "./kinds/sending";
import {
  type Task,
  type TaskRequest,
  taskreqsCodec,
  taskreqsEntity,
  tasksCodec,
  tasksEntity,
} from "./kinds/tasks";

/** The record of each collection as every screen reads it. */
export interface PageRecords {
  tasks: Task;
  taskreqs: TaskRequest;
  projects: Project;
  schedules: Schedule;
  leaves: Leave;
  org: OrgUnit;
  notes: Notice;
  acts: Activity;
  sketches: Sketch;
  presence: Presence;
  staff: Staff;
  guides: Guide;
  publicLinks: PublicLink;
  channels: Channel;
  crm: Brand;
  influencers: Influencer;
  publicInfluencers: PublicInfluencer;
  references: Reference;
  proposals: Proposal;
  scripts: Script;
  campaigns: Campaign;
  contracts: Contract;
  ctTemplates: ContractTemplate;
  rates: Rate;
  mails: Mail;
  templates: MailTemplate;
  files: FileRecord;
  uploads: Upload;
  magazineIssues: MagazineIssue;
  inquiries: Inquiry;
}

export type CollectionName = keyof PageRecords;

export const workEntities: readonly Entity[] = [
  tasksEntity,
  taskreqsEntity,
  projectsEntity,
  schedulesEntity,
  leavesEntity,
  orgEntity,
  notesEntity,
  actsEntity,
  sketchesEntity,
  presenceEntity,
  staffEntity,
  guidesEntity,
  publicLinksEntity,
  channelsEntity,
];
export const workCodecs: readonly Codec[] = [
  tasksCodec,
  taskreqsCodec,
  projectsCodec,
  schedulesCodec,
  leavesCodec,
  orgCodec,
  notesCodec,
  actsCodec,
  sketchesCodec,
  presenceCodec,
  staffCodec,
  guidesCodec,
  publicLinksCodec,
  channelsCodec,
];

export const businessEntities: readonly Entity[] = [
  crmEntity,
  influencersEntity,
  publicInfluencersEntity,
  referencesEntity,
  proposalsEntity,
  scriptsEntity,
  campaignsEntity,
  contractsEntity,
  ctTemplatesEntity,
  ratesEntity,
  mailsEntity,
  templatesEntity,
];
export const businessCodecs: readonly Codec[] = [
  crmCodec,
  influencersCodec,
  publicInfluencersCodec,
  referencesCodec,
  proposalsCodec,
  scriptsCodec,
  campaignsCodec,
  contractsCodec,
  ctTemplatesCodec,
  ratesCodec,
  mailsCodec,
  templatesCodec,
];

export const contentEntities: readonly Entity[] = [
  filesEntity,
  uploadsEntity,
  magazineIssuesEntity,
  inquiriesEntity,
];
export const contentCodecs: readonly Codec[] = [
  filesCodec,
  uploadsCodec,
  magazineIssuesCodec,
  inquiriesCodec,
];

export const ENTITIES: readonly Entity[] = [...workEntities, ...businessEntities, ...contentEntities];
export const entityByName: ReadonlyMap<string, Entity> = new Map(
  ENTITIES.map((entity) => [entity.name, entity]),
);
export const CODECS: readonly ForgivingCodec[] = [...workCodecs, ...businessCodecs, ...contentCodecs].map(
  (codec) => forgiving(entityByName.get(codec.name) as Entity, codec),
);
export const codecByName: ReadonlyMap<string, ForgivingCodec> = new Map(
  CODECS.map((codec) => [codec.name, codec]),
);

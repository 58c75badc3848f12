import { z } from "zod";

/** The closed sets of values, compared exactly. */
export const ENUM_VALUES = {
  perm: ["pm", "lead", "member"],
  emp: ["full", "part"],
  taskKind: ["", "meet", "conf", "shoot"],
  prio: ["low", "normal", "high", "urgent"],
  taskReqStatus: ["wait", "ok", "no"],
  projectStatus: ["plan", "edit", "done"],
  leaveKind: ["연차", "반차", "긴급 휴가", "공가"],
  leaveStatus: ["wait1", "wait2", "ok", "no"],
  leaveHalf: ["am", "pm"],
  leaveCancelStatus: ["wait1", "wait2"],
  activityType: ["mail", "call", "sms", "meet", "deal", "memo", "upload", "assign"],
  channelPlat: ["youtube", "instagram", "tiktok", "threads", "web"],
  channelKind: ["own", "client"],
  presenceState: ["in", "away", "field", "off"],
  orgRank: ["ceo", "head", "div", "lead", "member"],
  guideLock: ["", "lead", "pm"],
  crmKind: ["lead", "client"],
  crmStage: ["new", "contacted", "nego", "live", "lost"],
  crmTier: ["core", "key", "watch", "S", "A", "B", "C"],
  proposalStatus: ["draft", "sent", "review", "won", "lost"],
  campaignStatus: ["ready", "product", "plan", "shoot", "edit", "review", "live", "hold"],
  contractStatus: ["draft", "confirmed", "signed", "void"],
  uploadState: ["review", "published", "live"],
  fileType: ["file", "folder"],
  inquiryStatus: ["new", "done", "drop"],
  inquiryMode: ["ppl", "seeding"],
  bizState: ["nofile", "nokey", "ok", "empty", "fail"],
  scriptState: ["nousp", "nokey", "ok", "fail"],
  inquiryFileState: ["uploaded", "failed"],
  mailBatchStatus: ["active", "done", "cancelled"],
  mailItemStatus: ["pending", "sending", "sent", "skipped", "failed"],
  storedObjectVisibility: ["public", "internal", "inquiry"],
  retentionMode: ["soft", "purge"],
} as const;

export const PermSchema = z.enum(ENUM_VALUES.perm);
export const EmpSchema = z.enum(ENUM_VALUES.emp);
export const TaskKindSchema = z.enum(ENUM_VALUES.taskKind);
export const PrioSchema = z.enum(ENUM_VALUES.prio);
export const TaskReqStatusSchema = z.enum(ENUM_VALUES.taskReqStatus);
export const ProjectStatusSchema = z.enum(ENUM_VALUES.projectStatus);
export const LeaveKindSchema = z.enum(ENUM_VALUES.leaveKind);
export const LeaveStatusSchema = z.enum(ENUM_VALUES.leaveStatus);
export const LeaveHalfSchema = z.enum(ENUM_VALUES.leaveHalf);
export const LeaveCancelStatusSchema = z.enum(ENUM_VALUES.leaveCancelStatus);
export const ActivityTypeSchema = z.enum(ENUM_VALUES.activityType);
export const ChannelPlatSchema = z.enum(ENUM_VALUES.channelPlat);
export const ChannelKindSchema = z.enum(ENUM_VALUES.channelKind);
export const PresenceStateSchema = z.enum(ENUM_VALUES.presenceState);
export const OrgRankSchema = z.enum(ENUM_VALUES.orgRank);
export const GuideLockSchema = z.enum(ENUM_VALUES.guideLock);
export const CrmKindSchema = z.enum(ENUM_VALUES.crmKind);
export const CrmStageSchema = z.enum(ENUM_VALUES.crmStage);
export const CrmTierSchema = z.enum(ENUM_VALUES.crmTier);
export const ProposalStatusSchema = z.enum(ENUM_VALUES.proposalStatus);
export const CampaignStatusSchema = z.enum(ENUM_VALUES.campaignStatus);
export const ContractStatusSchema = z.enum(ENUM_VALUES.contractStatus);
export const UploadStateSchema = z.enum(ENUM_VALUES.uploadState);
export const FileTypeSchema = z.enum(ENUM_VALUES.fileType);
export const InquiryStatusSchema = z.enum(ENUM_VALUES.inquiryStatus);
export const InquiryModeSchema = z.enum(ENUM_VALUES.inquiryMode);
export const BizStateSchema = z.enum(ENUM_VALUES.bizState);
export const ScriptStateSchema = z.enum(ENUM_VALUES.scriptState);
export const InquiryFileStateSchema = z.enum(ENUM_VALUES.inquiryFileState);
export const MailBatchStatusSchema = z.enum(ENUM_VALUES.mailBatchStatus);
export const MailItemStatusSchema = z.enum(ENUM_VALUES.mailItemStatus);
export const StoredObjectVisibilitySchema = z.enum(ENUM_VALUES.storedObjectVisibility);
export const RetentionModeSchema = z.enum(ENUM_VALUES.retentionMode);

export type EnumOf<Key extends keyof typeof ENUM_VALUES> = (typeof ENUM_VALUES)[Key][number];

import type { WireRecord } from "./entity";
import type { EnumOf } from "./enums";
import { CampaignSchema } from "./kinds/campaigns";
import { InfluencerSchema } from "./kinds/influencers";

/** The signed-in person as the server knows them. */
export interface Principal {
  staffId: string;
  perm: EnumOf<"perm">;
  /** Null opens every menu. */
  menus: readonly string[] | null;
}

/** Who may: a word, or a list of menus of which one is enough. */
export type Rule =
  | "anyLinked"
  | "pmOnly"
  | "leadUp"
  | "ownerOnly"
  | "pmOrOwner"
  | "recipientOnly"
  | "serverOnly"
  | "none"
  | readonly string[];

type Test = (record: WireRecord, me: Principal) => boolean;

/** An allowed change of one field. Values are compared as text: null is "null", true is "true". */
interface Transition {
  field: string;
  from: readonly string[];
  to: readonly string[];
  allow: (me: Principal, stored: WireRecord) => boolean;
}

export interface Policy {
  read: Rule;
  create: Rule;
  update: Rule;
  delete: Rule;
  /** The delete rule holds where this is missing. */
  restore?: Rule;
  owners?: (record: WireRecord) => string[];
  rowVisible?: Test;
  /** Guards deletes too, unless `rowDeletable` is there. */
  rowWritable?: Test;
  rowCreatable?: Test;
  rowDeletable?: Test;
  /** Lets a person delete whom the delete rule would refuse. */
  mayAlsoDelete?: Test;
  writableFields?: (me: Principal, stored: WireRecord) => "all" | readonly string[];
  /** A patch may repeat these, not change them. */
  fixedFields?: (me: Principal, stored: WireRecord) => readonly string[];
  serverOnlyOnCreate?: readonly string[];
  transitions?: readonly Transition[];
  /** Left out of every record sent to this person. */
  maskFields?: (record: WireRecord, me: Principal) => readonly string[];
}

export const POLICY_ACTIONS = ["read", "create", "update", "delete", "restore"] as const;

export const isPM = (me: Principal): boolean => me.perm === "pm";
export const leadUp = (me: Principal): boolean => me.perm === "pm" || me.perm === "lead";
export const hasMenu = (me: Principal, menus: readonly string[]): boolean =>
  isPM(me) || !me.menus || me.menus.some((menu) => menus.includes(menu));

/** The people named by these fields of a record, single ids and lists alike. */
const peopleIn =
  (...fields: string[]) =>
  (record: WireRecord): string[] => {
    const ids = fields.flatMap((field) => record[field]);
    return [...new Set(ids.filter((id): id is string => typeof id === "string" && id !== ""))];
  };

const creator = peopleIn("createdById");
const workers = peopleIn("ownerId", "coOwnerIds");
export const taskOwners = peopleIn("ownerId", "coOwnerIds", "createdById");

/** The menus that open each kind of record; one is enough. */
export const MENU_MAP: Readonly<Record<string, readonly string[]>> = {
  crm: ["crm", "mail"],
  mails: ["mail"],
  templates: ["mail"],
  influencers: ["inf", "mail"],
  publicInfluencers: ["site"],
  references: ["site"],
  proposals: ["prop", "crm", "mail"],
  scripts: ["prop", "crm", "mail", "campaign", "sched"],
  campaigns: ["campaign", "crm", "sched", "prop"],
  contracts: ["contract"],
  ctTemplates: ["contract"],
  rates: ["prop", "mail", "master"],
  files: ["files"],
  uploads: ["upload"],
  magazineIssues: ["upload"],
  inquiries: ["crm"],
};

/** Text messages are no records: this menu opens the commands that send and show them. */
export const SMS_MENUS: readonly string[] = ["sms"];

const MENUS_FOR_ALL = [...new Set([...Object.values(MENU_MAP).flat(), ...SMS_MENUS])].filter(
  (menu) => menu !== "contract",
);
/**
 * The menus with which a person is judged. Contracts hold personal data: nobody but a PM sees them unless the menu is
 * ticked for that very person, so "every menu" leaves it out.
 */
export const menusHeld = (menus: readonly string[] | null): readonly string[] => menus ?? MENUS_FOR_ALL;

function menusOf(entity: string): readonly string[] {
  const menus = MENU_MAP[entity];
  if (!menus) throw new Error(`MENU_MAP missing for ${entity}`);
  return menus;
}

const everybody = {
  read: "anyLinked",
  create: "anyLinked",
  update: "anyLinked",
  delete: "pmOrOwner",
} as const;
const withMenu = (entity: string) => {
  const menus = menusOf(entity);
  return { read: menus, create: menus, update: menus, delete: "pmOrOwner" } as const;
};

/** Enciphered on the server; no client ever gets them. */
const PAYOUT_ENC_FIELDS = ["rrnEnc", "bankEnc"];
/** Filled in by the influencer through the payout form, never by staff. */
const PAYOUT_FIELDS = [
  ...PAYOUT_ENC_FIELDS,
  "rrnMask",
  "bankMask",
  "bankName",
  "payeeType",
  "bizNum",
  "bizName",
  "payoutAt",
  "proposalOk",
];
const PM_ONLY_FIELDS = ["phone", "address", "price", "progress", "note", "contacted", "contactedAt"];
/** Staff may take this consent back, not give it. */
const STAFF_WITHDRAW_FIELDS = ["proposalOk"];
/** From the schema, not from a stored record: a patch may fill a field that the record lacks. */
const INFLUENCER_WRITABLE = [
  ...Object.keys(InfluencerSchema.shape).filter((field) => !PAYOUT_FIELDS.includes(field)),
  ...STAFF_WITHDRAW_FIELDS,
];
/** Nobody overwrites what they cannot see. */
const MEMBERS_WRITABLE = INFLUENCER_WRITABLE.filter((field) => !PM_ONLY_FIELDS.includes(field));

/** What a performer gets is for PMs, also where it was agreed for one round. */
const ROUND_PM_FIELDS = ["castFee"];
const ROUND_WRITABLE = Object.keys(CampaignSchema.shape).filter((field) => !ROUND_PM_FIELDS.includes(field));

/**
 * The caller adds these two to a stored leave first (`withApprovers`): who approves the first step, and the
 * head of the company. Where the org chart names nobody, only a PM decides.
 */
const isApprover = (me: Principal, leave: WireRecord): boolean => leave.__approverId === me.staffId;
const isCeo = (me: Principal, leave: WireRecord): boolean => leave.__ceoId === me.staffId;
/** Decides the step at which the leave, or the request to call it off, waits. */
const decides = (field: "status" | "cancelStatus") => (me: Principal, leave: WireRecord) =>
  isPM(me) || (leave[field] === "wait1" ? isApprover(me, leave) : isCeo(me, leave));

export const POLICIES: Readonly<Record<string, Policy>> = {
  tasks: {
    ...everybody,
    owners: taskOwners,
    // Private is private: PMs have no exception.
    rowVisible: (task, me) => task.private !== true || workers(task).includes(me.staffId),
    rowWritable: (task, me) => task.private !== true || workers(task).join() === me.staffId,
  },
  taskreqs: {
    ...everybody,
    owners: peopleIn("toId", "createdById"),
    // Otherwise anybody could make a request their own and answer it.
    fixedFields: (me, request) => (isPM(me) || request.createdById === me.staffId ? [] : ["toId"]),
    transitions: [
      {
        field: "status",
        from: ["wait"],
        to: ["ok", "no"],
        allow: (me, request) => request.toId === me.staffId,
      },
    ],
  },
  projects: { ...everybody, owners: peopleIn("assigneeId", "pmId", "createdById") },
  guides: {
    ...everybody,
    rowWritable: ({ lock }, me) => (lock === "pm" ? isPM(me) : lock === "lead" ? leadUp(me) : true),
  },
  publicLinks: { ...everybody, owners: creator },
  channels: { ...everybody, owners: creator },
  notes: {
    read: "recipientOnly",
    // Anybody may write to a colleague: the server sets the sender.
    create: "anyLinked",
    update: "recipientOnly",
    delete: "recipientOnly",
    owners: peopleIn("toId"),
    writableFields: () => ["read"],
  },
  acts: { ...everybody, update: "pmOrOwner", owners: creator },
  schedules: { ...everybody, owners: peopleIn("staffId") },
  leaves: {
    ...everybody,
    owners: peopleIn("staffId", "createdById"),
    // The approver follows from the person, and the approval is for these days.
    fixedFields: (me, leave) => {
      const fixed = ["staffId", "kind", "fromOn", "toOn", "half", "appliedAt"];
      // Nobody overwrites what they cannot see.
      return isPM(me) ? [] : leave.staffId === me.staffId ? fixed : [...fixed, "note"];
    },
    maskFields: (leave, me) => (leave.staffId === me.staffId || isPM(me) ? [] : ["note"]),
    rowCreatable: ({ status }, me) => isPM(me) || status === "wait1" || status === "wait2",
    // Granting a cancellation, the last step of which is the CEO's, deletes the leave.
    mayAlsoDelete: (leave, me) => leave.cancelStatus === "wait2" && isCeo(me, leave),
    transitions: [
      { field: "status", from: ["wait1"], to: ["wait2"], allow: decides("status") },
      { field: "status", from: ["wait2"], to: ["ok"], allow: decides("status") },
      { field: "status", from: ["wait1", "wait2"], to: ["no"], allow: decides("status") },
      {
        field: "cancelStatus",
        from: ["null", "undefined"],
        to: ["wait1", "wait2"],
        allow: (me, leave) => leave.status === "ok" && (isPM(me) || leave.staffId === me.staffId),
      },
      { field: "cancelStatus", from: ["wait1"], to: ["wait2"], allow: decides("cancelStatus") },
      { field: "cancelStatus", from: ["wait1", "wait2"], to: ["null"], allow: decides("cancelStatus") },
    ],
  },
  org: { read: "anyLinked", create: "pmOnly", update: "pmOnly", delete: "pmOnly" },
  presence: {
    read: "anyLinked",
    create: "ownerOnly",
    update: "ownerOnly",
    delete: "serverOnly",
    owners: peopleIn("staffId"),
    fixedFields: () => ["staffId"],
  },
  sketches: {
    read: "ownerOnly",
    create: "ownerOnly",
    update: "ownerOnly",
    delete: "ownerOnly",
    owners: creator,
    rowVisible: (sketch, me) => sketch.createdById === me.staffId,
  },
  staff: {
    read: "anyLinked",
    create: "pmOnly",
    update: "anyLinked",
    delete: "pmOnly",
    writableFields: (me, person) => (isPM(me) ? "all" : person.id === me.staffId ? ["color", "photo"] : []),
  },
  crm: { ...withMenu("crm"), owners: peopleIn("ownerId", "createdById") },
  mails: { ...withMenu("mails"), owners: creator },
  templates: withMenu("templates"),
  influencers: {
    ...withMenu("influencers"),
    owners: peopleIn("managerId"),
    maskFields: (_, me) => (isPM(me) ? PAYOUT_ENC_FIELDS : [...PAYOUT_ENC_FIELDS, ...PM_ONLY_FIELDS]),
    writableFields: (me) => (isPM(me) ? INFLUENCER_WRITABLE : MEMBERS_WRITABLE),
    serverOnlyOnCreate: PAYOUT_FIELDS,
    transitions: [{ field: "proposalOk", from: ["null", "true"], to: ["false"], allow: () => true }],
  },
  publicInfluencers: withMenu("publicInfluencers"),
  references: withMenu("references"),
  proposals: { ...withMenu("proposals"), owners: peopleIn("ownerId") },
  scripts: { ...withMenu("scripts"), owners: peopleIn("ownerId") },
  campaigns: {
    ...withMenu("campaigns"),
    owners: creator,
    maskFields: (_, me) => (isPM(me) ? [] : ROUND_PM_FIELDS),
    writableFields: (me) => (isPM(me) ? "all" : ROUND_WRITABLE),
    rowCreatable: (round, me) =>
      isPM(me) || ROUND_PM_FIELDS.every((field) => (round[field] ?? null) === null),
  },
  contracts: {
    ...withMenu("contracts"),
    owners: creator,
    // A signed contract stands as it is; it can only be voided, and then deleted.
    writableFields: (_, contract) => (contract.status === "signed" ? ["status"] : "all"),
    rowDeletable: ({ status }) => status !== "signed",
    transitions: [
      {
        field: "status",
        from: ["draft", "confirmed"],
        to: ["draft", "confirmed", "signed"],
        allow: (me) => hasMenu(me, menusOf("contracts")),
      },
      { field: "status", from: ["signed"], to: ["void"], allow: isPM },
    ],
  },
  ctTemplates: { ...withMenu("ctTemplates"), owners: creator },
  files: {
    ...withMenu("files"),
    owners: creator,
    // Signed contracts with full personal numbers are filed this way.
    rowVisible: (file, me) => file.pmOnly !== true || isPM(me),
    // Otherwise anybody could hide a colleague's file from everybody but PMs.
    fixedFields: (me) => (isPM(me) ? [] : ["pmOnly"]),
  },
  uploads: { ...withMenu("uploads"), owners: creator },
  magazineIssues: { ...withMenu("magazineIssues"), owners: creator },
  rates: { read: menusOf("rates"), create: "pmOnly", update: "pmOnly", delete: "pmOnly" },
  // Only the public form makes inquiries.
  inquiries: { ...withMenu("inquiries"), create: "serverOnly", delete: "pmOnly" },
  // Server metadata in the change feed. It has no records.
  _meta: { read: "anyLinked", create: "pmOnly", update: "pmOnly", delete: "none" },
};

export const POLICY_ENTITIES: readonly string[] = Object.keys(POLICIES);

import type { Contract, Project, Proposal, Script, Task, TaskRequest } from "../../../../contracts";
import type { Markup } from "../base/html";
import type { Records } from "./store";

/** What a file can be linked to. */
export interface FileTarget {
  proj?: string | null;
  task?: string | null;
  taskreq?: string | null;
}

/** Documents that stand in their list from the moment they are made. */
export interface Docs {
  script: Script;
  proposal: Proposal;
  contract: Contract;
}
export type DocKind = keyof Docs;

/** Something of the application, as it is told in the company chat. */
export interface ShareCard {
  kind: string;
  title: string;
  rows: [label: string, value: string][];
  note?: string;
  due?: string | null;
  /** Opens it in the application. */
  link?: string;
}

/** What a caller fills into the task editor beforehand. It goes before what the task itself says. */
export type TaskPreset = Partial<Omit<Task, "id" | "minutes">> & {
  minutes?: string;
  /** The sketch note a new task is made from: it belongs to the task from then on. */
  sketch?: string;
};

export type RequestPreset = Partial<Pick<TaskRequest, "to" | "text" | "due" | "prio" | "proj" | "memo">>;

/** What the mail screen is given: one advertiser alone opens the tab in use, more or a proposal a mail to many. */
export interface MailGiven {
  to?: readonly string[];
  proposal?: string;
}

/** What a new project starts with. */
export type ProjectPreset = Partial<Omit<Project, "id">>;

/**
 * Calls upward. The core and its neighbours call what is there; tools, screens and panels fill it when they
 * load. A button whose hook nobody has filled is not drawn. Functions stand as properties, which are checked more
 * strictly than methods. A screen declares what only it offers beside its share of `S`.
 */
export interface Hooks {
  /** Dialogs and sheets of single records, opened by links, the palette and notices. */
  taskModal: (id?: string | null, preset?: TaskPreset) => void;
  /** Asks a colleague for work; with an id, changes a request of one's own. */
  taskReqModal: (preset?: RequestPreset, id?: string) => void;
  taskReqAccept: (id: string) => Promise<void>;
  taskReqSheet: (id: string) => void;
  taskReqAll: () => void;
  projSheet: (id: string) => void;
  crmSheet: (id: string) => void;
  fileSheet: (id: string) => void;
  inqSheet: (id: string) => void;
  loadInquiries: () => Promise<unknown>;
  /** A new project, or one to change. */
  projModal: (id?: string | null, preset?: ProjectPreset) => void;
  /** The settings of a campaign round. */
  campEdit: (id: string) => void;
  /** Says on the brand card whether the advertiser can see the rounds. */
  boardCap: (crmId: string) => Markup;
  /** Asks the server how that stands, and says it anew in its place. */
  boardLook: (crmId: string) => Promise<void>;
  /** Makes the contract of a round's performer and opens it. */
  ctCastNew: (roundId: string) => Promise<void>;
  scAddModal: () => void;
  ratesModal: () => void;
  /** Without an id: a new template. */
  tplEditModal: (id?: string) => void;
  /** Without an id: somebody new. */
  stModal: (id?: string) => void;
  /** Links files that are there already, then goes back to where the person was. */
  attachExisting: (target: FileTarget, back: () => void) => void;
  /** Shows a file or a folder where it lies. */
  openInFileBox: (id: string) => void;
  /** The upload centre with the request for a project. */
  openUploadFor: (projectId: string) => void;
  openMail: (given: MailGiven) => Promise<void>;
  /** Takes new files in, linked from the start. */
  classifyFor: (target: FileTarget, files?: readonly File[]) => void;

  /** The empty document just made: deleted, left in its list, or nothing when the person goes on writing. */
  askLeaveDoc: (kind: DocKind, id: string) => Promise<"del" | "keep" | null>;

  /** After each draw. */
  refreshBell: () => void;
  slkWireDrag: (view: HTMLElement) => void;
  /** What is dragged carries its card, made when the drag begins. */
  slkDraggable: (element: HTMLElement, card: () => ShareCard | undefined) => void;
  slkShare: (card: ShareCard) => void;
  /** The assistant's plain answer to a question, under the rules of `system`. Fails with a message for people. */
  pxRaw: (question: string, system: string) => Promise<string>;
  mountGuideBtn: (view: ParentNode) => void;

  exportSheet: (key: string) => void;
  exportModal: () => void;

  /** Has the public materials follow what was changed. `prices`: those of the price list were. */
  publishMaterials: (changed?: { prices: boolean }) => void;
  /** Loads the company introduction: large, so nobody waits for it. */
  loadDeck: () => Promise<unknown>;
  /** Whether changes to the introduction have failed to reach the server, and this device keeps them for their writer. */
  unsentDeck: () => { isKept: boolean } | undefined;
  sendDeck: () => Promise<unknown>;

  /** Tells of what has come in from outside the company: a list was read by following it, or in another way. */
  recordsFollowed: (collection: string) => void;
  recordsRead: (collection: string) => void;
  /** Follows the inquiry box, where nothing else does. */
  startInquiryWatch: () => void;
  /** Which events of the company calendar colleagues have taken away. */
  loadDeletedEvents: () => Promise<void>;
  /** For working on the screens without a server. */
  exampleRecords: () => Promise<Partial<Records>>;

  /** Looks what became of deletes that the last window has not seen through. */
  settleLeft: () => Promise<void>;
  /** Brings older records into the present shape, on a PM's page that has read everything. */
  runMigrations: () => Promise<void>;
  /** This device's look, before anything shows. */
  applyTheme: () => void;
  /** The company's names and addresses for mails and documents. */
  loadBranding: () => Promise<void>;
  /** An empty document counts as just made no longer: its maker has left the screen. */
  forgetDocJustMade: () => void;

  /** After entering the application. */
  showBriefing: () => void;
  askNotifyOnce: () => void;
}

export const hooks: Partial<Hooks> = {};

/** Fills several at once; a name that nobody calls, or a function of another form, does not compile. */
export const fillHooks = (mine: Partial<Hooks>): void => void Object.assign(hooks, mine);

import { newId } from "../../../contracts/ids";
import * as programs from "../../../contracts/programs";
import * as dates from "./base/dates";
import * as dom from "./base/dom";
import { esc } from "./base/html";
import { imeEnter } from "./base/korean";
import * as numbers from "./base/numbers";
import * as table from "./base/table";
import * as access from "./core/access";
import { boot } from "./core/boot";
import * as presence from "./core/frame/presence";
import * as sidebar from "./core/frame/sidebar";
import * as navigation from "./core/navigation";
import { pushNote } from "./core/notes";
import * as people from "./core/people";
import { RET_OPTS } from "./core/records/retention";
import * as save from "./core/records/save";
import { render } from "./core/render";
import { server } from "./core/server";
import * as store from "./core/store";
import { trashDrop, trashList, trashPush } from "./core/trash/list";
import * as acts from "./domain/acts";
import * as calendar from "./domain/calendar";
import * as deletes from "./domain/deletes";
import { DRIVE } from "./domain/files/files";
import * as files from "./domain/files/links";
import * as deck from "./domain/materials/deck";
import { loadDeck } from "./domain/materials/deck-changes";
import * as tasks from "./domain/tasks/task";
import { trashRestore } from "./domain/trash/restore";
import * as words from "./domain/words";
import { deckHTML } from "./pieces/documents/introduction";
import { MAIL_ASSETS } from "./pieces/documents/mail/papers";
import { introHTML } from "./pieces/documents/retired/intro";
import * as ai from "./tools/ask-ai";
import { briefing } from "./tools/briefing";
import { showBriefing } from "./tools/briefing-sheet";
import * as guard from "./tools/doc-guard";
import * as exporting from "./tools/export";
import { importModal } from "./tools/import";
import { notifs } from "./tools/notices";
import * as projectDocs from "./tools/project-docs";
import { settingsModal } from "./tools/settings";
import { seg, wireSeg } from "./ui/fields/segment";
import { confetti } from "./ui/layers/confetti";
import * as sheet from "./ui/layers/sheet";
import { toast } from "./ui/layers/toast";

const from = <Module extends object, Name extends keyof Module & string>(
  module: Module,
  ...names: Name[]
): Pick<Module, Name> => Object.fromEntries(names.map((name) => [name, module[name]])) as Pick<Module, Name>;

/** Writes a list whole. What is missing from it stays: only a delete deletes. Fails unless the server took it. */
async function sSet<C extends store.Collection>(
  collection: C,
  list: readonly store.RecordOf<C>[],
): Promise<void> {
  const outcome = await save.changeAll((step) => {
    for (const record of list)
      if (!store.find(collection, record.id)) step.add(collection, record);
      else step.change(collection, record.id, (own) => void Object.assign(own, record));
  });
  if (outcome !== "taken") throw new Error(save.saveText(outcome, "", "저장하지 못했어요"));
}

/**
 * What the desktop window, published pages and people at support reach from outside. Our own code imports the
 * modules instead. The window takes a new version for started once `render` is here.
 */
const OS = {
  ...from(dates, "pad", "fmt", "parseD", "today", "nowISO", "addDays", "dDiff", "KO_DAY", "ago"),
  ...from(dom, "$", "$$", "reduceMo"),
  esc,
  imeEnter,
  ...from(numbers, "clamp", "nf", "money"),
  ...from(
    access,
    "PERMS",
    "PUB_LABEL",
    "pubOn",
    "isPM",
    "isLead",
    "permOf",
    "permRank",
    "canMoney",
    "canLeaveWhy",
    "MASK",
    "canAssign",
    "canDelete",
    "canSee",
    "canFolder",
    "MENU_LABEL",
    "OPEN_ROUTES",
    "ALWAYS_ON",
    "PICKABLE_MENUS",
    "NEW_ROUTES",
    "PAGE_PERM",
  ),
  ...from(acts, "logAct", "actsOf", "lastAct", "daysSince"),
  boot,
  ...from(calendar, "GCal", "syncTaskToGCal", "syncProjectToGCal", "pullFromGCal", "markGcalDeleted"),
  ...from(deck, "saveDeck", "deckMsg", "getDeck"),
  MAIL_ASSETS,
  loadDeck,
  deckHTML,
  introHTML,
  ...from(deletes, "delSketches", "delTask", "delProject"),
  DRIVE,
  ...from(files, "filesOf", "linkFile"),
  ...from(navigation, "go", "goAfter"),
  ...from(people, "staffOf", "taskMembers", "isMember"),
  ...from(presence, "PRES", "presOf", "presStale", "setPres", "attendOf"),
  hhmm: dates.timeOf,
  render,
  RET_OPTS,
  ...from(save, "save", "sGet", "saveMsg", "delMsg"),
  sSet,
  ...from(sidebar, "renderNav", "inboxItems", "NAV"),
  ...from(store, "DB", "S", "ACCENTS"),
  ...from(tasks, "setTaskRange", "completeTask", "taskQuality"),
  ...from(
    words,
    "BMS",
    "STATUS",
    "statusCols",
    "statusOf",
    "STAGES",
    "CRM_SOURCE",
    "SOURCE_DOCS",
    "sourceKeyOf",
    "stageForSource",
    "TIERS",
    "PROP_STATUS",
    "ACT_META",
    "CRM_TAGS",
    "chanOf",
    "FILE_KINDS",
    "PLATS",
    "AUTO_DOCS",
  ),
  confetti,
  seg,
  // Callers outside draw the control only once, so nothing has to end its listeners.
  wireSeg: (id: string, onPick: (key: string) => void) => wireSeg(id, new AbortController().signal, onPick),
  ...from(sheet, "openModal", "closeModal", "mdl"),
  toast,
  pushNote,
  notifs,
  briefing,
  showBriefing,
  settingsModal,
  ...from(
    guard,
    "markDocJustMade",
    "forgetDocJustMade",
    "docLeaveFingerprint",
    "emptyDocGuardKey",
    "emptyDocGuardOff",
    "askLeaveDoc",
    "leaveDocFirst",
  ),
  ...from(ai, "askAI", "aiJSON"),
  ...from(projectDocs, "projDocsOn", "projDocsOf", "projDocsLink", "projDocsUnlink"),
  ...from(exporting, "exportSheet", "exportModal", "SHEETS"),
  importModal,
  ...from(table, "putIf", "parseTable", "dateCell"),
  uid: newId,
};

/** The rest stands under the names by which it is known outside. */
const outside = {
  OS,
  trashPush,
  __trashList: trashList,
  __trashRestore: trashRestore,
  __trashDrop: trashDrop,
  __delCrm: deletes.delCrm,
  __exportSheet: exporting.exportSheet,
  ...from(guard, "askLeaveDoc", "leaveDocFirst", "emptyDocGuardOff"),
  ...from(projectDocs, "projDocsOn"),
  ...from(programs, "PP_PRESETS", "PP_BUNDLE", "PP_BM", "PP_KINDS", "PP_CHAN_FORMAT"),
};
export type Outside = typeof outside;

Object.assign(globalThis, outside);
Object.defineProperty(globalThis, "KovarinBackend", { get: () => server.client });

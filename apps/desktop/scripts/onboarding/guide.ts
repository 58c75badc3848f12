import { type Feature, featureHidden } from "../core/access";
import type { Route } from "../core/routes";
import { type Slide, targetsOf } from "./slide";
import { campaign } from "./slides/campaign";
import { capacity } from "./slides/capacity";
import { channels } from "./slides/channels";
import { contract } from "./slides/contract";
import { crm } from "./slides/crm";
import { dash } from "./slides/dash";
import { files } from "./slides/files";
import { guide } from "./slides/guide";
import { inf } from "./slides/inf";
import { mag } from "./slides/mag";
import { mail } from "./slides/mail";
import { master } from "./slides/master";
import { prop } from "./slides/prop";
import { roster } from "./slides/roster";
import { sched } from "./slides/sched";
import { sketch } from "./slides/sketch";
import { sms } from "./slides/sms";
import { staff } from "./slides/staff";
import { tasks } from "./slides/tasks";
import { upload } from "./slides/upload";

export const GUIDE: Partial<Record<Route, readonly Slide[]>> = {
  campaign,
  capacity,
  channels,
  contract,
  crm,
  dash,
  files,
  guide,
  inf,
  mag,
  mail,
  master,
  prop,
  roster,
  sched,
  sketch,
  sms,
  staff,
  tasks,
  upload,
};

/** Ways into features that may be hidden. No slide may point at one that is not there. */
const GUIDE_DEAD_TARGET_FEATURE: Readonly<Record<string, Feature>> = {
  "#req-t": "taskRequest",
  "#qw-r": "taskRequest",
  "#tv-req": "taskRequest",
  "#task-import": "taskCsvBulk",
  "#tm-sub-tidy": "taskTidy",
  "#skp-btn": "sketch",
  "#fring": "progressRing",
  "#slk-tab": "slackDock",
};

export const guideStepHidden = (slide: Slide): boolean =>
  targetsOf(slide).some((selector) => {
    const feature = GUIDE_DEAD_TARGET_FEATURE[selector];
    return !!feature && featureHidden(feature);
  });

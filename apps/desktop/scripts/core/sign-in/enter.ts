import { $, fill, write } from "../../base/dom";
import { html, safeColor, safePicture } from "../../base/html";
import { beHere } from "../coming-back";
import { tellUnreadable } from "../company";
import { paintPresence } from "../frame/presence-pop";
import { hooks } from "../hooks";
import { router } from "../navigation";
import { seat } from "../person";
import { flushRealtimeRender } from "../records/realtime";
import { drawnAlong } from "../render";
import { find, S } from "../store";
import { armIdleLock, giveFocusBack, setLocked, uncoverWork } from "./lock";
import { hideLogin } from "./login";

let shown: readonly unknown[] = [];

function showPerson(): void {
  const { name = "", role = "", color, photo } = find("staff", S.me) ?? {};
  const now = [S.me, name, role, color, photo];
  const avatar = $("#me-av");
  if (avatar?.firstChild && now.every((part, at) => part === shown[at])) return;
  shown = now;
  const picture = safePicture(photo);
  fill(avatar, html`${picture ? "" : name.slice(0, 1)}<span class="av-p" id="me-pres"></span>`);
  avatar?.style.setProperty("--c", safeColor(color));
  avatar?.style.setProperty("background-image", picture ? `url("${picture}")` : "");
  write($("#me-name"), name);
  write($("#me-role"), `${S.me} · ${role}`);
  paintPresence();
}

// Somebody may get another name, job or picture while they are at work.
drawnAlong.add(showPerson);

/** Lets in whom the server has named. */
export function enterAs(id: string): void {
  seat(id);
  enterApp();
}

/** Shows the application for the person in `S.me`. Whoever only unlocks it finds it as they left it. */
export function enterApp(): void {
  setLocked(false);
  const returns = uncoverWork();
  hideLogin();
  $("#app")?.classList.add("on");
  beHere(true);
  showPerson();
  paintPresence();
  router.start({ force: !returns });
  if (returns) {
    giveFocusBack();
    flushRealtimeRender();
  }
  setTimeout(() => hooks.showBriefing?.(), 420);
  setTimeout(() => hooks.askNotifyOnce?.(), 2600);
  tellUnreadable();
  armIdleLock();
  try {
    hooks.startInquiryWatch?.();
  } catch (error) {
    console.warn("[문의 지킴이]", error);
  }
}

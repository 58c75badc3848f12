import { $, fill, write } from "../../base/dom";
import { html, safeColor, safePicture } from "../../base/html";
import { beHere } from "../coming-back";
import { tellUnreadable } from "../company";
import { paintPresence } from "../frame/presence-pop";
import { hooks } from "../hooks";
import { router } from "../navigation";
import { flushRealtimeRender } from "../realtime";
import { find, S } from "../store";
import { armIdleLock, giveFocusBack, setLocked, uncoverWork } from "./lock";
import { hideLogin } from "./login";

function showPerson(): void {
  const staff = find("staff", S.me);
  const avatar = $("#me-av");
  const photo = safePicture(staff?.photo);
  fill(avatar, html`${photo ? "" : (staff?.name ?? "").slice(0, 1)}<span class="av-p" id="me-pres"></span>`);
  avatar?.style.setProperty("--c", safeColor(staff?.color));
  avatar?.style.setProperty("background-image", photo ? `url("${photo}")` : "");
  write($("#me-name"), staff?.name ?? "");
  write($("#me-role"), `${S.me} · ${staff?.role ?? ""}`);
  paintPresence();
}

/** Shows the application for the person in `S.me`. Whoever only unlocks it finds it as they left it. */
export function enterApp(): void {
  setLocked(false);
  const returns = uncoverWork();
  hideLogin();
  $("#app")?.classList.add("on");
  beHere(true);
  showPerson();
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

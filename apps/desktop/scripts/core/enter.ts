import { $, fill } from "../base/dom";
import { html, safeColor, safePicture } from "../base/html";
import { hooks } from "./hooks";
import { router } from "./navigation";
import { paintMyPres, paintPresBtn } from "./presence-pop";
import { find, S } from "./store";

/** Shows the application for the person in `S.me`. */
export function enterApp(): void {
  const staff = find("staff", S.me);
  $("#login")?.setAttribute("hidden", "");
  $("#app")?.classList.add("on");
  const avatar = $("#me-av");
  const photo = safePicture(staff?.photo);
  fill(avatar, html`${photo ? "" : (staff?.name ?? "").slice(0, 1)}<span class="av-p" id="me-pres"></span>`);
  avatar?.style.setProperty("--c", safeColor(staff?.color));
  avatar?.style.setProperty("background-image", photo ? `url("${photo}")` : "");
  const name = $("#me-name");
  if (name) name.textContent = staff?.name ?? "";
  const role = $("#me-role");
  if (role) role.textContent = `${S.me} · ${staff?.role ?? ""}`;
  router.start({ force: true });
  paintMyPres();
  paintPresBtn();
  setTimeout(() => hooks.showBriefing?.(), 420);
  setTimeout(() => hooks.askNotifyOnce?.(), 2600);
}

import { $ } from "../base/dom";
import { isPM } from "../core/access";
import { hooks } from "../core/hooks";
import { S } from "../core/store";
import { GUIDE } from "./guide";
import { guideModal } from "./player";
import { guideSeen, isNews } from "./seen";

function questionMark(): HTMLButtonElement {
  const button = document.createElement("button");
  const id = "gd-q";
  Object.assign(button, { type: "button", id, className: id, textContent: "?", title: "이 화면 사용법" });
  button.setAttribute("aria-label", "이 화면 사용법");
  button.addEventListener("click", () => guideModal(S.route));
  return button;
}

/**
 * Puts the question mark beside the screen's heading, or on a line of its own where there is none. A document's own
 * title belongs to the document: there it stands among the tools.
 */
export function mountGuideBtn(view: ParentNode | null = $("#view")): void {
  // That of the team is about its chart, which PMs alone have.
  const hasGuide = !!GUIDE[S.route] && (S.route !== "staff" || isPM());
  if (!view || !hasGuide || $(".gd-q", view)) return;
  const button = questionMark();
  const heading = $(".docbar", view) ?? $("h1, .h1", view) ?? $(".sec-t", view);
  if (heading) {
    // Heard, a title is its own words alone.
    if (heading.matches("h1")) heading.setAttribute("aria-label", heading.textContent.trim());
    heading.append(button);
  } else {
    const line = document.createElement("div");
    line.className = "gd-q-solo";
    line.append(button);
    ($(".vwrap", view) ?? view).prepend(line);
  }
  button.classList.toggle("new", isNews(S.route));
}

hooks.mountGuideBtn = mountGuideBtn;

// For people at support, who open a guide while they talk somebody through a screen.
Object.assign(globalThis, { GUIDE, guideModal, mountGuideBtn, __guideSeen: guideSeen });

import { $, $$, fill } from "../base/dom";
import { html, type Markup } from "../base/html";
import { nf } from "../base/numbers";
import { hooks } from "../core/hooks";
import { go } from "../core/navigation";
import { change } from "../core/records/save";
import { isOpen } from "../core/render";
import { S, savePrefs } from "../core/store";
import { closePop, leadInto, togglePop } from "../ui/layers/popup";
import { emptyNote } from "../ui/lists/empty";
import { type BellEntry, countOf, notifs, unreadNotes } from "./notices";
import { raiseNewNotes } from "./notify";
import { openBrand, openDoc, openDocList, openInquiries } from "./open-record";

/** Marks the bell while something is unread, or more stands there than when it was last opened. */
export function refreshBell(): void {
  const news = unreadNotes().length > 0 || countOf(notifs()) > S.seen;
  $("#bell-nib")?.toggleAttribute("hidden", !news);
  raiseNewNotes();
}
hooks.refreshBell = refreshBell;

/**
 * Who cannot open the screen behind an entry is told all the same. A notice is there whole, as it may be the only place
 * that has its words.
 */
function entryLine({ icon, color, title, sub, go: route, note }: BellEntry): Markup {
  const told = html`<span class="it-i" style="--k:var(${color})">${icon}</span>
    <span class="grow"><span class="it-t">${title}</span><span class="it-s ${!note && "one"}">${sub}</span></span>`;
  return isOpen(route)
    ? html`<button class="it tap" type="button">${told}</button>`
    : html`<div class="it">${told}</div>`;
}

const list = (entries: readonly BellEntry[]): Markup => html`
  <div class="pop-h">알림 <span class="sec-n">${nf(countOf(entries))}</span></div>
  ${entries.length ? entries.map(entryLine) : emptyNote("새 알림이 없습니다 ✨")}`;

function choose({ go: route, id, inq, others }: BellEntry): void {
  closePop();
  if (inq) openInquiries(inq);
  else if (others && route === "prop") openDocList();
  else if (!id) go(route);
  else if (route === "prop") openDoc("proposal", id);
  else openBrand(id);
}

/** Only what was on show counts as read. */
function markRead(entries: readonly BellEntry[]): void {
  const unread = new Set(unreadNotes().map(({ id }) => id));
  const shown = entries.flatMap(({ note }) => (note && unread.has(note) ? [note] : []));
  if (shown.length)
    void change("notes", shown, (note) => {
      note.read = true;
    });
}

/** Pressed again, the bell shows what has come since instead of closing. */
function openBell(): void {
  const [bell, panel] = [$("#bell-btn"), $("#bell-pop")];
  if (!bell || !panel) return;
  const entries = notifs();
  closePop();
  fill(panel, list(entries));
  togglePop(bell, panel);
  $$(".it", panel).forEach((line, at) => {
    const entry = entries[at];
    if (entry && isOpen(entry.go)) line.addEventListener("click", () => choose(entry));
  });
  leadInto(panel);
  S.seen = countOf(entries);
  savePrefs();
  markRead(entries);
  refreshBell();
}

$("#bell-btn")?.addEventListener("click", openBell);

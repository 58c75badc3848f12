import "./chat.css";
import { $ } from "../../base/dom";
import { imeEnter } from "../../base/korean";
import { fillHooks } from "../../core/hooks";
import { sugConfirm } from "../../tools/suggestion";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { keepDraft, slkSend } from "./composer";
import { slkAfterConnect, slkConnect, slkRelink } from "./connect";
import { slkDraggable, slkWireDrag, wireCards } from "./drag";
import { openChannel, slkWireDrop } from "./drop";
import { slkCloseThread, slkOpenThread } from "./fetch";
import { reload, slkLoad, tellFailure } from "./load";
import { keyInList, slkAtCheck, wireMentions } from "./mentions";
import { messagesNow, suggestionIn } from "./messages";
import { slkOpen } from "./open";
import { slkShare } from "./share";
import { channelOf, placeNow, SLK } from "./state";

function suggest(ts: string): void {
  const message = messagesNow().find((one) => one.ts === ts);
  const found = message && suggestionIn(message);
  if (!found) return;
  const source = `#${channelOf(SLK.cur)?.name ?? "슬랙"}`;
  sugConfirm(found.kind, message.text, message.name, message.at, source, found.name);
}

const actions: Actions = {
  // Out of a thread, too: one that cannot be read any more shows no other way.
  channel: (id) => id !== placeNow() && void openChannel(id),
  thread: (ts) => slkOpenThread(ts).catch(tellFailure),
  "leave-thread": () => slkCloseThread().catch(tellFailure),
  suggest,
  load: () => slkLoad(true),
  reload,
  connect: slkConnect,
  connected: slkAfterConnect,
  relink: slkRelink,
};

function wireComposer(): void {
  const field = $<HTMLTextAreaElement>("#slk-in");
  field?.addEventListener("input", () => {
    keepDraft();
    void slkAtCheck();
  });
  field?.addEventListener("keydown", (event) => {
    if (keyInList(event) || !imeEnter(event) || event.shiftKey) return;
    event.preventDefault();
    void slkSend();
  });
  $("#slk-send")?.addEventListener("click", () => {
    field?.focus();
    void slkSend();
  });
  wireMentions();
}

wireActions($("#slk"), actions);
$("#slk-tab")?.addEventListener("click", () => {
  slkOpen(true);
  $("#slk-close")?.focus();
});
$("#slk-close")?.addEventListener("click", () => {
  slkOpen(false);
  $("#slk-tab")?.focus();
});
$("#slk-reload")?.addEventListener("click", () => void reload());
wireComposer();
wireCards();
slkWireDrop();
fillHooks({ slkWireDrag, slkDraggable, slkShare });

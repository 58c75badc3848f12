import { $ } from "../../base/dom";
import { imeEnter } from "../../base/korean";
import { fillHooks } from "../../core/hooks";
import { pxAsk, pxRaw } from "./ask";
import { send, startConversation } from "./conversation";
import { keepNewestInSight, wireHeight } from "./height";
import { followSetup, pxCheck } from "./readiness";
import { PX } from "./state";
import { syncPyxiIntelligence } from "./sync";

function pxOpen(on: boolean): void {
  PX.on = on;
  $("#px")?.classList.toggle("on", on);
  if (!on) return;
  $("#px-in")?.focus();
  $("#px-badge")?.setAttribute("hidden", "");
  void pxCheck();
  void syncPyxiIntelligence();
}

function wire(): void {
  const field = $<HTMLTextAreaElement>("#px-in");
  $("#px-min")?.addEventListener("click", () => pxOpen(true));
  $("#px-close")?.addEventListener("click", () => {
    pxOpen(false);
    $("#px-min")?.focus();
  });
  $("#px-clear")?.addEventListener("click", () => {
    startConversation();
    field?.focus();
  });
  $("#px-send")?.addEventListener("click", () => void send());
  field?.addEventListener("keydown", (event) => {
    if (!imeEnter(event) || event.shiftKey) return;
    event.preventDefault();
    void send();
  });
}

followSetup();
wire();
wireHeight();
keepNewestInSight();
startConversation();
void pxCheck();

fillHooks({ pxRaw });
// The panel is hidden for now: this is how support opens it and asks.
Object.assign(globalThis, {
  PX,
  __pxAsk: pxAsk,
  __pxRaw: pxRaw,
  __pxOpen: pxOpen,
  __pxSync: () => syncPyxiIntelligence(true),
});

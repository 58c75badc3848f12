import { $ } from "../base/dom";
import { devLocalMode, enterDevLocal } from "./local";
import { applyPrefs } from "./store";

export async function boot(): Promise<void> {
  applyPrefs();
  if (devLocalMode({ connected: false, signedIn: false })) return enterDevLocal();
  $("#login")?.removeAttribute("hidden");
}

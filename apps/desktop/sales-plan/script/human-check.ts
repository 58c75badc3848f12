import { $ } from "../../scripts/base/dom";
import { TS_KEY, TS_LOADER } from "../settings";

interface Turnstile {
  render(place: Element, options: object): string;
  getResponse(id: string): string | undefined;
  reset(id: string): void;
}
declare global {
  var turnstile: Turnstile | undefined;
}

let id: string | undefined;

/** Its script comes from outside: it is loaded only where it is switched on. */
export function loadHumanCheck(): void {
  if (!TS_KEY) return;
  const script = document.createElement("script");
  script.src = TS_LOADER;
  script.async = true;
  script.onload = () => {
    const place = $("#askTurnstile");
    try {
      if (place)
        id = globalThis.turnstile?.render(place, { sitekey: TS_KEY, theme: "auto", size: "flexible" });
    } catch {
      // Whoever sends is then asked to complete the check.
    }
  };
  document.head.append(script);
}

export const humanToken = (): string => (id && globalThis.turnstile?.getResponse(id)) || "";

/** A token counts once. */
export function resetHumanCheck(): void {
  try {
    if (id) globalThis.turnstile?.reset(id);
  } catch {
    // The next try asks for a new one by itself.
  }
}

import type { Script } from "../../../../../contracts";
import { $, fill, write } from "../../base/dom";
import { type Markup, nothing } from "../../base/html";
import { wireTyping } from "../../core/records/typing";
import { find } from "../../core/store";
import { renewScript, scBrand, scTitle } from "../../domain/scripts/script";
import { headPlace, notePart, PRINTED_NOTE } from "../../pieces/documents/script-paper";
import { sceneCount } from "./document";
import { scriptSaved } from "./saving";

/** Binds every text on the paper and beside it to its script. */

const TITLE = headPlace("title");
/** A text within the scenes, by the key of its scene or of the head. */
const IN_SCENES = /^scenes\.(.+)\.(\w+)$/;

type Texts = Record<string, Record<string, string> | undefined>;

function read(script: Script, field: string): string {
  if (field === TITLE) return scTitle(script);
  const [, key = "", part = ""] = IN_SCENES.exec(field) ?? [];
  const text = String(
    (part ? (script.scenes as Texts | undefined)?.[key]?.[part] : Reflect.get(script, field)) ?? "",
  );
  return part && !text.trim() ? "" : text;
}

/** Empty, or as the script would be called anyway: then its name goes on following brand, rounds and day. */
function ownTitle(script: Script, text: string): string {
  const { __head, ...scenes } = script.scenes ?? {};
  const given = scTitle({ ...script, scenes: { ...scenes, __head: { ...__head, title: "" } } });
  return [given, `${scBrand(script) || "OOO"} 촬영 대본`].includes(text) ? "" : text;
}

function put(script: Script, field: string, typed: string): void {
  const [, key = "", part = ""] = IN_SCENES.exec(field) ?? [];
  const isHead = key === "__head" || field === "product";
  const text = isHead ? typed.trim() : typed;
  if (part) {
    const scenes: Texts = { ...(script.scenes as Texts) };
    scenes[key] = { ...scenes[key], [part]: field === TITLE ? ownTitle(script, text) : text };
    script.scenes = scenes as Script["scenes"];
  } else Reflect.set(script, field, text);
  renewScript(script);
}

export function wireScriptWriting(view: HTMLElement, id: string, signal: AbortSignal): void {
  // People hand the printed screen on like the paper, and the field holds what is ours as well.
  const printed = (note: Markup): void => fill($(`#${PRINTED_NOTE}`, view), note);
  const print = (): void => {
    const script = find("scripts", id);
    if (script) printed(notePart(script));
  };
  window.addEventListener("beforeprint", print, { signal });
  window.addEventListener("afterprint", () => printed(nothing), { signal });
  wireTyping(
    view,
    {
      collection: "scripts",
      id,
      read,
      write: put,
      // Shown in several places, or what decides whether a part of the screen is there.
      redraws: (field) => [TITLE, "product", "raw"].includes(field),
      saved: scriptSaved,
    },
    signal,
  );
  view.addEventListener(
    "input",
    () => {
      const script = find("scripts", id);
      if (script) write($("#sc-count", view), sceneCount(script));
      const button = $<HTMLButtonElement>("#sc-save", view);
      if (!button) return;
      button.disabled = false;
      write(button, "저장");
    },
    { signal },
  );
}

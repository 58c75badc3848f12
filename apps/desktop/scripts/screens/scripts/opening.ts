import { SETTLE_MS } from "../../core/navigation";
import { waitsForButton } from "../../core/records/writing";
import { drawnAlong } from "../../core/render";
import { find, S } from "../../core/store";
import { toast } from "../../ui/layers/toast";
import { saveScript } from "./saving";

/** The script on show. It is opened once, however often the screen is drawn while it stays there. */
let shown: string | undefined;

const isOnShow = (id: string): boolean => S.route === "script" && S.script === id;

/** Whoever goes by the menu, a link or the palette has not said that the new script may be lost. */
function saveNew(id: string): void {
  if (find("scripts", id) && waitsForButton("scripts", id)) void saveScript(id);
}

/** The last one made. On a slow line people may leave it before its paper has come on show. */
let made: string | undefined;
export const saveWhenLeft = (id: string): void => {
  made = id;
};
drawnAlong.add(() => {
  if (!made || isOnShow(made)) return;
  const id = made;
  made = undefined;
  saveNew(id);
});

function leave(id: string): void {
  shown = undefined;
  if (find("scripts", id)) saveNew(id);
  else if (isOnShow(id)) {
    S.script = undefined;
    toast("그 사이 삭제된 항목이에요");
  }
}

/** Runs `opened` once the script has come on show, and sees to it when it leaves. */
export function wireOpening(id: string, signal: AbortSignal, opened: (id: string) => void): void {
  const isFirst = shown !== id;
  shown = id;
  signal.addEventListener("abort", () => {
    if (!isOnShow(id) || !find("scripts", id)) leave(id);
  });
  // What opens over the paper waits until the screen has settled.
  if (isFirst) setTimeout(() => shown === id && opened(id), SETTLE_MS);
}

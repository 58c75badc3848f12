/*
 * Fills the store of the page with made-up folders and files, opens the file screen on them and
 * times its redraws. `show` has to run before `redraws`, which measures whatever `#view` holds at
 * that moment. The projects and staff already in the store are kept, since the files refer to
 * them.
 */
import { $ } from "../../../apps/desktop/scripts/base/dom";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import type { ListView } from "../../../apps/desktop/scripts/ui/filter-bar";
import { newRecord } from "../../../contracts/new-record";
import { timeRedraws } from "./redraws";
import "../../../apps/desktop/scripts/screens/files";

const KINDS = ["deal", "brand", "doc", "video", "image", null];
const FOLDERS = 50;

/** Shows the top of a box with so many files, every second of them in a folder. */
export function show(count: number, shown: ListView): void {
  const folders = Array.from({ length: FOLDERS }, (_, at) =>
    newRecord("files", { id: `d${at}`, type: "folder", name: `폴더 ${at}`, glyph: "📁", hue: 212 }),
  );
  // 50 is even, so the remainder keeps odd numbers odd: file 51 lies in folder `d1`, file 52 at
  // the top, and folders with an even number stay empty.
  const files = Array.from({ length: count }, (_, at) =>
    newRecord("files", {
      id: `f${at}`,
      type: "file",
      name: `촬영 원본 ${at}.mov`,
      kind: KINDS[at % KINDS.length] ?? null,
      parent: at % 2 ? `d${at % FOLDERS}` : null,
      proj: DB.projects[at % DB.projects.length]?.id ?? null,
      by: DB.staff[at % DB.staff.length]?.id ?? null,
      at: "2026-09-01",
      size: "12.0MB",
    }),
  );
  DB.files = [...folders, ...files];
  S.filesView = shown;
  S.route = "files";
  render();
}

/** What the screen costs beside its own markup. */
export const redraws = () => timeRedraws(() => $("#view")?.innerHTML ?? "");

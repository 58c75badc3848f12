import { hooks, type MailGiven } from "../../apps/desktop/scripts/core/hooks";
import { showMailTab } from "../../apps/desktop/scripts/domain/sending/mail-tabs";
import {
  openBrand,
  openCampaigns,
  openDoc,
  openInquiries,
  openProject,
} from "../../apps/desktop/scripts/tools/open-record";
import { clearScreen } from "../../tools/clear-screen";

const WAYS = {
  mail: (given: MailGiven) => void hooks.openMail?.(given),
  /** One advertiser alone, where people talk with one. */
  talk(id: string) {
    showMailTab("chat");
    void hooks.openMail?.({ to: [id] });
  },
  upload: (id: string) => hooks.openUploadFor?.(id),
  files: (id: string) => hooks.openInFileBox?.(id),
  script: (id: string) => openDoc("script", id),
  proposal: (id: string) => openDoc("proposal", id),
  contract: (id: string) => openDoc("contract", id),
  campaigns: (id: string) => openCampaigns(id),
  project: openProject,
  brand: openBrand,
  inquiry: openInquiries,
  task: (id: string) => hooks.taskModal?.(id),
  file: (id: string) => hooks.fileSheet?.(id),
};
export type Way = keyof typeof WAYS;

export { openTemplate } from "../../apps/desktop/scripts/screens/contracts/templates/template";

const SHEETS: readonly Way[] = ["project", "brand", "inquiry", "task", "file"];

/** Leads somewhere as a button does. Nothing lies over a screen that somebody comes to. */
export function come(way: Way, given: string | MailGiven): void {
  if (!SHEETS.includes(way)) clearScreen();
  WAYS[way](given as never);
}

/** Everything that somebody reads on the screen and on the sheet over it, with what stands in fields and is pressed. */
export function seen(): string[] {
  const open = document.querySelector("#modal.on:not(.closing) #modal-in > :not([hidden])");
  return [document.querySelector("#view"), open].flatMap((root) => {
    if (!(root instanceof HTMLElement)) return [];
    const fields = [...root.querySelectorAll<HTMLInputElement>("input, textarea, select")];
    const pressed = [...root.querySelectorAll<HTMLElement>("[aria-pressed=true]")];
    return [
      ...root.textContent.split("\n").filter((line) => line.trim()),
      ...fields.map(({ id, name, type, value, checked }) =>
        [id || name, type === "checkbox" ? checked : value].join(": "),
      ),
      ...pressed.map(({ textContent }) => `✓ ${textContent}`),
    ];
  });
}

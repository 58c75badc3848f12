import type { Markup } from "../base/html";

/**
 * Calls upward. The core and its neighbours call what is there; tools, screens and panels fill it when they
 * load. A button whose hook nobody has filled is not drawn.
 */
export interface Hooks {
  /** Dialogs and sheets of single records, opened by links, the palette and notices. */
  taskModal(id?: string): void;
  projSheet(id: string): void;
  crmSheet(id: string): void;
  fileSheet(id: string): void;
  inqSheet(id: string): void;
  loadInquiries(): Promise<unknown>;

  /** After each draw. */
  refreshBell(): void;
  slkWireDrag(view: HTMLElement): void;
  mountGuideBtn(view: HTMLElement): void;
  /** Today's progress as a ring: percent, size in pixels, colour. */
  ring(percent: number, size: number, color: string): Markup;

  exportSheet(key: string): void;
  exportModal(): void;
  settingsModal(): void;
  openPalette(): void;

  /** After entering the application. */
  showBriefing(): void;
  askNotifyOnce(): void;
  initRail(): void;
}

export const hooks: Partial<Hooks> = {};

import type { Influencer, Proposal } from "../../../../contracts";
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

  /** The empty document just made: deleted, left in its list, or nothing when the person goes on writing. */
  askLeaveDoc(
    kind: "script" | "proposal" | "contract",
    id: string,
  ): Promise<"del" | "keep" | null | undefined>;

  /** After each draw. */
  refreshBell(): void;
  refreshMenu(): void;
  refreshPresence(): void;
  slkWireDrag(view: HTMLElement): void;
  mountGuideBtn(view: HTMLElement): void;
  /** Today's progress as a ring: percent, size in pixels, colour. */
  ring(percent: number, size: number, color: string): Markup;

  exportSheet(key: string): void;
  exportModal(): void;
  settingsModal(): void;
  openPalette(): void;

  /** The sales side: what the mail being written offers, as documents, and the public materials. */
  mailProposalObj(): Proposal | undefined;
  proposalHTML(proposal: Proposal, showPrices: boolean): string;
  lineupSource(): Influencer[];
  lineupTableHTML(lineup: readonly Influencer[]): string;
  publishMaterials(): void;
  /** Loads the company introduction: large, so nobody waits for it. */
  loadDeck(): Promise<unknown>;

  /** This device's look, before anything shows. */
  applyTheme(): void;
  applyRail(): void;
  /** The company's names and addresses for mails and documents. */
  loadBranding(): Promise<void>;
  /** An empty document counts as just made no longer: its maker has left the screen. */
  forgetDocJustMade(): void;
  /** A notice to a colleague, or to the person themself. */
  pushNote(to: string, note: { title: string; desc?: string; go?: string; kind?: string }): void;

  /** After entering the application. */
  showBriefing(): void;
  askNotifyOnce(): void;
  initRail(): void;
}

export const hooks: Partial<Hooks> = {};

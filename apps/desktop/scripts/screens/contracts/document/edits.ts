import { type Contract, type ContractTemplate, CT_SEED } from "../../../../../../contracts";
import { holdsDrafts } from "../../../core/drafts";
import { keep } from "../../../core/records/sync";
import { find, S } from "../../../core/store";
import { ctBody } from "../../../domain/contracts/contract";
import { toast } from "../../../ui/layers/toast";

/** Contracts whose whole wording is being written. It stands here until its person says where it belongs. */

export interface Edit {
  /** What has been written so far; nothing as long as nobody has typed. */
  text?: string;
  /** The contract as it was, should it be gone when its wording is done. */
  from: Contract;
  /** Its template when the first letter was typed: colleagues may change that as well. */
  seen?: ContractTemplate | undefined;
  /** The template that was made of it, while the contract is not drawn from it yet. */
  made?: string;
}

declare module "../../../core/store" {
  interface UiState {
    ctEdits?: Readonly<Record<string, Edit>>;
  }
}

export const editOf = (id: string): Edit | undefined => S.ctEdits?.[id];

export function putEdit(id: string, edit: Edit | undefined): void {
  const { [id]: _, ...others } = S.ctEdits ?? {};
  S.ctEdits = edit ? { ...others, [id]: edit } : others;
}

/** What its paper is drawn from. */
export const wordingOf = (contract: Contract): string => ctBody(contract) || CT_SEED;

/** The wording that is this contract's alone, half written or kept. */
export const ownWording = ({ id, body }: Contract): string => editOf(id)?.text || body || "";

holdsDrafts("계약서", () => Object.values(S.ctEdits ?? {}).some(({ text }) => text));

/** Belongs to each draw. `open` is the contract on show. */
export function settleEdits(open: string | undefined): void {
  for (const [id, { text, from }] of Object.entries(S.ctEdits ?? {})) {
    const contract = find("contracts", id);
    const isOpen = !!contract && contract.status !== "signed";
    if (isOpen && (text || !open || id === open)) continue;
    putEdit(id, undefined);
    if (!text) continue;
    keep({
      why: contract ? "refused" : "deleted",
      name: "contracts",
      record: { ...from, body: text } as never,
      fields: ["body"],
    });
    toast("쓰시던 내용은 휴지통에 넣어 두었습니다.");
  }
}

declare module "../../core/hooks" {
  interface Hooks {
    /** Opens the small window for notes, or closes it. */
    skPin: () => void;
    /** Shows the notes anew that stand in it. */
    skPinPaint: () => void;
  }
}

/** Places on the board for notes that are written one after the other. */
interface Chain {
  x: number;
  y: number;
  n: number;
}

/** What the person is in the middle of. It leaves with them. */
export const PIN: { run: string[]; chain?: Chain | undefined } = { run: [] };

export function forgetRun(): void {
  PIN.run = [];
  PIN.chain = undefined;
}

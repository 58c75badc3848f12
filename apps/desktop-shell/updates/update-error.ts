/** A failure that the update engine recognised. Others pass through as the system gave them. */
export class UpdateError extends Error {
  constructor(
    readonly code: string,
    detail?: string | number,
  ) {
    super(detail === undefined ? code : `${code}: ${detail}`);
    this.name = "UpdateError";
  }
}

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export const err = (code: string, detail?: string | number): UpdateError => new UpdateError(code, detail);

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

export const err = (code: string, detail?: string | number): UpdateError => new UpdateError(code, detail);

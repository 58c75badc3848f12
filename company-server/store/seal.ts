import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { closeSync, existsSync, fsyncSync, mkdirSync, openSync, readFileSync, writeSync } from "node:fs";
import { join } from "node:path";

const METHOD = "aes-256-gcm";
const KEY_BYTES = 32;

/** Makes texts unreadable for whoever has the company's file alone. */
export interface Seal {
  close(text: string): string;
  open(sealed: string): string;
}

/** The key stands beside the company's file, for its owner only; without a folder it ends with the process. */
function keyIn(folder: string | undefined): Buffer {
  const fresh = randomBytes(KEY_BYTES);
  if (!folder) return fresh;
  const file = join(folder, "payouts.key");
  if (existsSync(file)) {
    const key = readFileSync(file);
    // Without it every payout form would fail later, and a new one would not open what the old one has closed.
    if (key.length !== KEY_BYTES)
      throw new Error(
        `${file} is damaged: put it back from a backup, or delete it if no payout form was ever sent`,
      );
    return key;
  }
  mkdirSync(folder, { recursive: true });
  const handle = openSync(file, "wx", 0o600);
  writeSync(handle, fresh);
  fsyncSync(handle);
  closeSync(handle);
  return fresh;
}

export function openSeal(folder?: string): Seal {
  const key = keyIn(folder);
  return {
    close(text) {
      const start = randomBytes(12);
      const cipher = createCipheriv(METHOD, key, start);
      const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([start, cipher.getAuthTag(), body]).toString("base64url");
    },
    open(sealed) {
      const bytes = Buffer.from(sealed, "base64url");
      const cipher = createDecipheriv(METHOD, key, bytes.subarray(0, 12)).setAuthTag(bytes.subarray(12, 28));
      return cipher.update(bytes.subarray(28), undefined, "utf8") + cipher.final("utf8");
    },
  };
}

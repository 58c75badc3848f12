/**
 * What this device keeps for itself. People share computers: what one of them has written or chosen stands under a key
 * with their id. Never throws: a full or forbidden storage only means "not kept".
 */
export const device = {
  text(key: string): string | null {
    try {
      return localStorage.getItem(key);
    } catch {
      return null;
    }
  },
  /** The stored value, or nothing when it is missing or no longer readable. Check its shape before use. */
  read(key: string): unknown {
    try {
      return JSON.parse(localStorage.getItem(key) ?? "null");
    } catch {
      return null;
    }
  },
  setText(key: string, text: string): boolean {
    try {
      localStorage.setItem(key, text);
      return true;
    } catch {
      return false;
    }
  },
  write(key: string, value: unknown): boolean {
    try {
      return device.setText(key, JSON.stringify(value));
    } catch {
      return false;
    }
  },
  remove(key: string): void {
    try {
      localStorage.removeItem(key);
    } catch {
      // Nothing was kept, so there is nothing to remove.
    }
  },
};

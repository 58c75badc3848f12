import { showFile } from "../../apps/desktop/scripts/ui/layers/viewer";

/** Opens a file as the company server would have given it: its text, or its bytes. */
export const open = (content: string | number[], type: string, name: string): void => {
  const part = typeof content === "string" ? content : Uint8Array.from(content);
  void showFile(URL.createObjectURL(new Blob([part], { type })), name);
};

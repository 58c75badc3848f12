import { showFile } from "../../apps/desktop/scripts/ui/layers/viewer";

/** Opens a file as the company server would have given it. */
export const open = (content: string, type: string, name: string): void =>
  void showFile(URL.createObjectURL(new Blob([content], { type })), name);

import { openStoredFile } from "../../apps/desktop/scripts/ui/stored-file";

/** Opens a file as the company server would have given it. */
export const open = (content: string, type: string, name: string): void =>
  void openStoredFile(URL.createObjectURL(new Blob([content], { type })), name);

import { asSeen } from "../../../../../contracts/values";

export interface FileChoice {
  /** Kinds as a browser's file field takes them: ".pdf,image/*". */
  accept?: string;
  /** One file alone. */
  one?: boolean;
}

/** Files of somebody's computer under the names that all others can show. */
export const named = (files: Iterable<File>): File[] =>
  Array.from(files, (file) => new File([file], asSeen(file.name), file));

/** Lets the person choose files with the system's own window; an empty list when nothing was chosen. */
export const pickFiles = ({ accept = "", one = false }: FileChoice = {}): Promise<File[]> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement("input"), { type: "file", accept, multiple: !one });
    input.addEventListener("change", () => resolve(named(input.files ?? [])));
    input.addEventListener("cancel", () => resolve([]));
    input.click();
  });

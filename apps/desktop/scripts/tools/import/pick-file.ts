import { toast } from "../../ui/toast";

export interface TableFile {
  name: string;
  text: string;
}

const pickFile = (): Promise<File | undefined> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement("input"), {
      type: "file",
      accept: ".csv,.tsv,.txt,.xlsx,.xls",
    });
    input.addEventListener("change", () => resolve(input.files?.[0]));
    input.addEventListener("cancel", () => resolve(undefined));
    input.click();
  });

/** Korean spreadsheets save plain "CSV" in an older encoding, which does not pass for UTF-8. */
async function textOf(file: File): Promise<string> {
  const bytes = await file.arrayBuffer();
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("euc-kr").decode(bytes);
  }
}

/** Lets the person choose a table. Workbooks can be chosen too, so that somebody tells how to save them as text. */
export async function pickTableFile(): Promise<TableFile | undefined> {
  const file = await pickFile();
  if (!file) return undefined;
  if (/\.xlsx?$/i.test(file.name)) {
    toast(`엑셀 파일(.xlsx)은 못 읽어요 — 엑셀에서 "다른 이름으로 저장 → CSV UTF-8" 로 바꿔 주세요`);
    return undefined;
  }
  try {
    return { name: file.name, text: await textOf(file) };
  } catch {
    toast("파일을 읽지 못했어요");
    return undefined;
  }
}

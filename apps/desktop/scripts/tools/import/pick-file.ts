import { pickFiles } from "../../ui/fields/pick-files";
import { toast } from "../../ui/layers/toast";

interface TableFile {
  name: string;
  text: string;
}

const brokenLetters = (text: string): number => text.split("\uFFFD").length - 1;

/**
 * Korean spreadsheets save plain "CSV" in an older encoding: the right one breaks fewer letters. "Unicode text" has one of
 * its own, which its first bytes tell, and quotes around cells with a comma or a quote.
 */
function textOf(bytes: ArrayBuffer): string {
  const [first, second] = new Uint8Array(bytes);
  if (first === 0xff && second === 0xfe)
    return new TextDecoder("utf-16le")
      .decode(bytes)
      .replace(/(?<![^\t\n])"((?:[^"\t\n]|"")+)"(?![^\t\r\n])/g, (_, cell) => cell.replaceAll('""', '"'));
  const text = new TextDecoder().decode(bytes);
  const older = new TextDecoder("euc-kr").decode(bytes);
  return brokenLetters(older) < brokenLetters(text) ? older : text;
}

/** Lets the person choose a table. Workbooks can be chosen too, so that somebody tells how to save them as text. */
export async function pickTableFile(): Promise<TableFile | undefined> {
  const [file] = await pickFiles({ accept: ".csv,.tsv,.txt,.xlsx,.xls", one: true });
  if (!file) return undefined;
  if (/\.xlsx?$/i.test(file.name)) {
    toast(`엑셀 파일(.xlsx)은 못 읽어요 — 엑셀에서 "다른 이름으로 저장 → CSV UTF-8" 로 바꿔 주세요`);
    return undefined;
  }
  try {
    return { name: file.name, text: textOf(await file.arrayBuffer()) };
  } catch {
    toast("파일을 읽지 못했어요");
    return undefined;
  }
}

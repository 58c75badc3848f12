import type { FileRecord } from "../../../../contracts";
import { messageOf } from "../base/errors";
import { safeHref } from "../base/html";
import { findOrTell } from "../core/missing";
import { readAgain } from "../core/read-again";
import { server } from "../core/server";
import { withButton } from "../ui/fields/with-button";
import { toast } from "../ui/layers/toast";
import { showFile } from "../ui/layers/viewer";

/** Where a file opens by itself. Those of the test mode live in this window alone, under an address of its own. */
export const addressOf = ({ url }: Pick<FileRecord, "url">): string =>
  url?.startsWith(`blob:${location.origin}/`) ? url : safeHref(url);

const MOST_WORDS = 50;

interface Words {
  /** An older server client cannot open files. */
  never: string;
  failed: string;
}
const WORDS: Words = {
  never: "이 버전에서는 열 수 없어요 · 앱을 업데이트해 주세요",
  failed: "열지 못했어요",
};

/**
 * Opens what the company server keeps: in the viewer, or under its name where only other programs read it. Its address
 * is asked for at the press, so that no link to somebody's licence lies about.
 */
export async function openFromServer(
  button: HTMLElement,
  lookUp: () => Promise<{ path: string | null; name: string } | undefined>,
  { never, failed }: Words = WORDS,
): Promise<void> {
  const { client } = server;
  if (!client?.fileURL) return toast(never);
  try {
    const opened = await withButton(
      button as HTMLButtonElement,
      async () => {
        const file = await lookUp();
        const address = file && (await client.fileURL?.(file.path));
        return address ? { address, name: file.name } : undefined;
      },
      button.matches(".btn") ? "여는 중…" : undefined,
    );
    if (opened) await showFile(opened.address, opened.name);
  } catch (error) {
    const why = messageOf(error);
    toast(`${failed} — ${why.slice(0, MOST_WORDS)}`);
  }
}

/** The same for a record of the file box. */
export const openFileRecord = (id: string, button: HTMLElement): Promise<void> =>
  openFromServer(button, async () => {
    // It may have been locked a moment ago, and what was opened once is still at hand in this window.
    await readAgain({ files: [id] });
    return findOrTell("files", id);
  });

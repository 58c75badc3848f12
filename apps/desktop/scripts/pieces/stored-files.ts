import type { FileRecord } from "../../../../contracts";
import type { Commands } from "../../backend/commands";
import { safeHref } from "../base/html";
import { dotted } from "../base/korean";
import { reasonOf } from "../core/reason";
import { findOrTell } from "../core/records/missing";
import { readAgain } from "../core/records/read-again";
import { server } from "../core/server";
import { humanSize } from "../domain/files/files";
import { withButton } from "../ui/fields/with-button";
import { busy } from "../ui/layers/busy";
import { toast } from "../ui/layers/toast";
import { showFile } from "../ui/layers/viewer";

/** Where a file opens by itself. Those of the test mode live in this window alone, under an address of its own. */
export const addressOf = ({ url }: Pick<FileRecord, "url">): string =>
  url?.startsWith(`blob:${location.origin}/`) ? url : safeHref(url);

interface Words {
  /** Said where the server client is too old to open files. */
  never: string;
  failed: string;
}
const WORDS: Words = {
  never: "이 버전에서는 열 수 없어요 · 앱을 업데이트해 주세요",
  failed: "열지 못했어요",
};

/** Most files are there before anybody could read a cover. */
const SLOW_MS = 1_000;

/** Brings a file of the company server here, and shows how much of it has come where that takes long. */
async function bring(fileURL: NonNullable<Commands["fileURL"]>, path: string | null, name: string) {
  const begun = performance.now();
  let covered = false;
  try {
    return await fileURL(path, (come, total) => {
      if (!covered && performance.now() - begun < SLOW_MS) return;
      if (!covered) busy.on("파일 여는 중", name);
      covered = true;
      const size = total ? `${humanSize(come)} / ${humanSize(total)}` : humanSize(come);
      busy.step(dotted(name, size), Math.min(come, total), total);
    });
  } finally {
    if (covered) busy.off();
  }
}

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
        const address = file && client.fileURL && (await bring(client.fileURL, file.path, file.name));
        return address ? { address, name: file.name } : undefined;
      },
      button.matches(".btn") ? "여는 중…" : undefined,
    );
    if (opened) await showFile(opened.address, opened.name);
  } catch (error) {
    toast(`${failed} — ${reasonOf(error)}`);
  }
}

/** The same for a record of the file box. */
export const openFileRecord = (id: string, button: HTMLElement): Promise<void> =>
  openFromServer(button, async () => {
    // The file may have been locked a moment ago, while a copy that was opened before is still in this
    // window.
    await readAgain({ files: [id] });
    return findOrTell("files", id);
  });

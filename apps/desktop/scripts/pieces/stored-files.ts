import type { FileRecord } from "../../../../contracts";
import { safeHref } from "../base/html";
import { findOrTell } from "../core/missing";
import { readOneAnew } from "../core/read-one";
import { server } from "../core/server";
import { openStoredFile } from "../ui/stored-file";
import { toast } from "../ui/toast";
import { withButton } from "../ui/with-button";

/** Where a file opens by itself. Those of the test mode live in this window alone, under an address of its own. */
export const addressOf = ({ url }: Pick<FileRecord, "url">): string =>
  url?.startsWith(`blob:${location.origin}/`) ? url : safeHref(url);

const MOST_WORDS = 50;

/** Opens what the company server has of a file: in the viewer, or under its name where only other programs read it. */
export async function openStored(id: string, button: HTMLElement): Promise<void> {
  const { client } = server;
  if (!client?.fileURL) return toast("이 버전에서는 열 수 없어요 · 앱을 업데이트해 주세요");
  try {
    await withButton(
      button as HTMLButtonElement,
      async () => {
        // It may have been locked a moment ago, and what was opened once is still at hand in this window.
        await readOneAnew("files", id);
        const file = findOrTell("files", id);
        const address = file && (await client.fileURL?.(file.path));
        if (address) await openStoredFile(address, file.name);
      },
      button.matches(".btn") ? "여는 중…" : undefined,
    );
  } catch (error) {
    const why = error instanceof Error ? error.message : String(error ?? "");
    toast(`열지 못했어요 — ${why.slice(0, MOST_WORDS)}`);
  }
}

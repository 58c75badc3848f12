import { base64Of } from "../../../base/base64";
import { wait } from "../../../base/wait";
import { reasonOf } from "../../../core/reason";
import { server } from "../../../core/server";
import { appShown } from "../../../core/sign-in/lock";
import { pickFiles } from "../../../ui/fields/pick-files";
import { inMidWord } from "../../../ui/hand/letters";
import { busy } from "../../../ui/layers/busy";
import { escapeTaken } from "../../../ui/layers/escape";
import { modalOpen } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { ctImportReview } from "./review";

/** The company's own contract, read by the server, becomes a template. */

const ACCEPTED = ".pdf,.png,.jpg,.jpeg,.webp,.txt,application/pdf,image/*,text/plain";
const LARGEST = 15 * 1024 * 1024;

const LOOK_MS = 300;

/** Reading takes minutes, and nobody waits: what they have opened and write in meanwhile must not be replaced. */
async function noDialog(): Promise<void> {
  while (!appShown() || modalOpen() || escapeTaken() || inMidWord()) await wait(LOOK_MS);
}

async function read(file: File): Promise<void> {
  const { client } = server;
  if (file.size > LARGEST) return toast("15MB 까지만 올릴 수 있어요");
  if (!file.size) return toast("빈 파일이에요");
  if (!client?.connected || !client.readContractFile)
    return toast("서버에 연결되어 있지 않아 읽을 수 없어요");
  busy.on("계약서를 읽는 중…", "한 번에 1~2분 걸립니다");
  try {
    const data = await base64Of(file);
    const answer = await client.readContractFile({ data, mimeType: file.type || "application/pdf" });
    busy.off();
    await noDialog();
    ctImportReview(answer, file.name);
  } catch (error) {
    busy.off();
    toast(reasonOf(error));
  }
}

export function ctImport(): void {
  void pickFiles({ accept: ACCEPTED, one: true }).then(([file]) => file && read(file));
}

import type { FileRecord } from "../../../../../contracts";
import { dotted } from "../../base/korean";
import { fileSight } from "../../core/access";
import type { FileTarget } from "../../core/hooks";
import { changeMany, manyText, someStand } from "../../core/records/save-many";
import { DB } from "../../core/store";
import { linkFile } from "../../domain/files/links";
import { pickRecords } from "../../pieces/pickers";
import { isShown, sheetNow } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

const nameOf = ({ taskreq, task }: FileTarget): string =>
  taskreq ? "업무 요청" : task ? "업무" : "프로젝트";

/** Links files that are in the box already, then goes back to where the person was. */
export async function attachExisting(target: FileTarget, back: () => void): Promise<void> {
  const sheet = sheetNow();
  const sees = fileSight();
  const isLinked = (file: FileRecord): boolean =>
    (Object.keys(target) as (keyof FileTarget)[]).every((key) => file[key] === target[key]);
  const picked = await pickRecords(
    "files",
    {
      title: "기존 파일 연결",
      desc: dotted(
        `이 ${nameOf(target)}에 연결합니다`,
        !target.taskreq && "다른 곳에 있던 파일은 여기로 옮겨져요",
      ),
      ok: "연결",
      none: "연결할 파일을 선택해 주세요",
    },
    DB.files.filter((file) => file.type !== "folder" && sees(file) && !isLinked(file)),
  );
  if (!picked) return;
  const each = await changeMany((step) =>
    step.change("files", picked, (file) => {
      if (target.taskreq) file.taskreq = target.taskreq;
      else linkFile(file, target);
    }),
  );
  const words = { unit: "개", refused: "서버가 받지 않아 연결하지 못했어요" };
  toast(manyText(each, words, (count) => `${count} 자료를 연결했어요`));
  if (someStand(each) && isShown(sheet)) back();
}

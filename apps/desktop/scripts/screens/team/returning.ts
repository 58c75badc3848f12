import { 조사 } from "../../base/korean";
import { politeName } from "../../core/people";
import { lookAgain } from "../../core/records/read-again";
import { untilComplete } from "../../core/records/until-complete";
import { find } from "../../core/store";
import { workOf } from "../../domain/team/work-left";
import { personBack } from "../../domain/trash/person-back";
import { askOk } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";

/**
 * For a number that nobody in the list has, and that is taken all the same: asks whether its person comes back, and
 * brings them back with all that carries it. True when they are there again.
 */
export async function comesBack(staffId: string): Promise<boolean> {
  // Another PM may have given it to somebody since.
  await lookAgain({ staff: [staffId] });
  if (find("staff", staffId) || !(await untilComplete(["tasks", "projects", "crm"]))) return false;
  const work = workOf(staffId);
  const desc = [
    `${staffId}번은 퇴사한 동료의 사번이에요.`,
    work && `${조사(work, "이")} 아직 이 번호로 남아 있어요.`,
    "돌아오면 맡았던 업무와 대화를 그대로 이어 갑니다.",
  ];
  const isSame = await askOk("그 동료가 돌아오나요?", {
    desc: desc.filter(Boolean).join("\n"),
    ok: "네, 돌아와요",
    no: "다른 사람이에요",
  });
  const changes = isSame ? await personBack(staffId) : undefined;
  if (!changes) return false;
  toast([`${politeName(staffId)}의 정보를 되살렸어요 · 확인하고 저장해 주세요`, ...changes].join("\n"));
  return true;
}

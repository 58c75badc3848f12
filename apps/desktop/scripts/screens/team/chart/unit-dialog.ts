import { 조사 } from "../../../base/korean";
import { staffOf } from "../../../core/people";
import { findOrTell } from "../../../core/records/missing";
import { change, saveText } from "../../../core/records/save";
import { DB } from "../../../core/store";
import { orgAbove } from "../../../domain/team/org";
import { askPick, askText, type Choice } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";
import { assign, delOrg, mayStandUnder, moveOrg } from "./changes";

async function rename(unitId: string, now: string): Promise<void> {
  const name = await askText("부서 이름", now, { ok: "저장" });
  if (!name) return;
  const outcome = await change("org", unitId, (unit) => {
    unit.n = name;
  });
  toast(saveText(outcome, ""));
}

async function askPlace(unitId: string): Promise<void> {
  const unit = findOrTell("org", unitId);
  if (!unit) return;
  const ways: Choice<string | false>[] = DB.org
    .filter((other) => mayStandUnder(unitId, other))
    .map((other) => {
      const above = orgAbove(other);
      return { value: other.id, label: `${other.n} 아래로`, desc: above ? `${above.n} 안` : "최상위 부서" };
    });
  if (orgAbove(unit)) ways.unshift({ value: false, label: "최상위로 빼기", desc: "맨 위 단으로 올라갑니다" });
  if (!ways.length) {
    toast("옮길 자리가 없어요");
    return;
  }
  const way = await askPick(`${조사(unit.n, "을")} 어디로 옮길까요?`, ways);
  if (way !== null) await moveOrg(unitId, way || null);
}

/** What can be done with a department, by its name: all that dragging does, for the keyboard too. */
export async function unitModal(unitId: string): Promise<void> {
  const unit = findOrTell("org", unitId);
  if (!unit) return;
  const way = await askPick(unit.n, [
    { value: "rename", label: "이름 바꾸기" },
    { value: "move", label: "자리 옮기기", desc: "다른 부서 아래로 넣거나 최상위로 뺍니다" },
    { value: "delete", label: "부서 삭제", desc: "아래 부서는 한 단 위로 올라갑니다", danger: true },
  ]);
  if (way === "rename") await rename(unitId, unit.n);
  if (way === "move") await askPlace(unitId);
  if (way === "delete") await delOrg(unitId);
}

/** A person dropped on a department gets its one job, or the one that is chosen. */
export async function pickJob(unitId: string, staffId: string): Promise<void> {
  const unit = findOrTell("org", unitId);
  if (!unit) return;
  const [first, ...others] = unit.jobs ?? [];
  if (!first) {
    toast("먼저 하는 일을 만들어 주세요");
    return;
  }
  const jobId = others.length
    ? await askPick(
        unit.n,
        unit.jobs.map(({ id, n, who }) => ({
          value: id,
          label: n,
          desc: who.map((one) => staffOf(one).name).join(", ") || "아직 없음",
        })),
        { desc: `${staffOf(staffId).name} 님이 맡을 일을 골라주세요` },
      )
    : first.id;
  if (jobId) await assign(unitId, jobId, staffId);
}

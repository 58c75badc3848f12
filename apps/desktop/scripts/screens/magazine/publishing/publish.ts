import { FILE_CHANGED, isReadable } from "../../../../backend/commands-files";
import { same } from "../../../../backend/merge";
import { firstOf } from "../../../base/korean";
import { go } from "../../../core/navigation";
import { pushNote } from "../../../core/notes";
import { once } from "../../../core/once";
import { reasonOf } from "../../../core/reason";
import { beforeChange, saveText } from "../../../core/records/save";
import { addTogether } from "../../../core/records/save-many";
import { render } from "../../../core/render";
import { server } from "../../../core/server";
import { DB, S } from "../../../core/store";
import { logAct } from "../../../domain/acts";
import { issueTitle, newIssueId, queueEntries } from "../../../domain/magazine/issue";
import { type Magazine, MG_TARGETS, magInit, mgCat } from "../../../domain/magazine/magazine";
import { busy } from "../../../ui/layers/busy";
import { confetti } from "../../../ui/layers/confetti";
import { toast } from "../../../ui/layers/toast";
import { picturesOf } from "../pictures";
import { putAwayVideo, staysHere } from "../video";
import { PUBLISHING, publishRight } from "../view";
import { sendIssue } from "./send";
import { sureToShow } from "./sure";

/** The issue as it is now: whatever is written from now on belongs to the next one. */
const copyOf = (mag: Magazine): Magazine => ({
  ...mag,
  targets: [...mag.targets],
  shots: [...mag.shots],
  items: mag.items.map((item) => ({ ...item })),
  pages: mag.pages.map((page) => ({ ...page })),
});

/** Whether both say the same to readers, whatever the person looks at. */
const isSame = (mag: Magazine, copy: Magazine): boolean => {
  const looks = { step: 0, cur: 0, layEdit: false, issueId: "" };
  return same({ ...mag, ...looks }, { ...copy, ...looks });
};

/** Names of chosen files that cannot be read any more. Nobody sees it in the preview, and readers would miss them. */
async function changedFiles(mag: Magazine): Promise<string[]> {
  const { video } = mag;
  const files = [...picturesOf(mag), ...(video && !staysHere(video) ? [video] : [])].map(({ file }) => file);
  const readable = await Promise.all(files.map(isReadable));
  return files.flatMap((file, at) => (readable[at] ? [] : (file as File).name));
}

/** Brings the issue to the web. False when that failed; then nothing is lost, and the next try has its number. */
async function toWeb(mag: Magazine, id: string): Promise<boolean> {
  busy.on("웹 매거진 발행 중", "미디어를 서버로 올리고 있어요");
  try {
    const changed = await changedFiles(mag);
    if (changed.length) throw new Error(`${FILE_CHANGED} (${firstOf(changed, "개")})`);
    await sendIssue(mag, id);
    return true;
  } catch (error) {
    console.error("[매거진 발행]", error);
    toast(`발행에 실패했어요 — ${reasonOf(error)}`);
    return false;
  } finally {
    busy.off();
  }
}

async function publish(spot: DOMRect): Promise<void> {
  const mag = magInit();
  const issue = copyOf(mag);
  let id: string | undefined;
  if (issue.targets.includes("web")) {
    mag.issueId ??= newIssueId();
    id = mag.issueId;
    render();
    if (!(await toWeb(issue, id))) return;
  }

  const outcome = await addTogether("uploads", queueEntries(issue, id));
  // The card of what was refused says why. The issue can be handed in again.
  if (outcome === "refused") return;
  const title = issueTitle(issue);
  const channels = issue.targets.map((target) => MG_TARGETS[target]).join(", ");
  void logAct("upload", { title: `매거진 발행 요청 · ${title}`, desc: `${mgCat(issue)} · ${channels}` });
  for (const { id: to, perm } of DB.staff)
    if (perm === "pm" && to !== S.me)
      pushNote(to, { title: "매거진 발행 요청", desc: `${title} · ${channels}`, go: "upload" });
  if (outcome === "taken") confetti(spot, 26, 130);
  toast(
    saveText(outcome, id ? "웹 매거진에 발행했어요" : `${issue.targets.length}개 채널 발행 큐에 등록했어요`),
  );
  // Only a run that failed goes on under its number: this issue has its readers now.
  delete mag.issueId;
  // Written on meanwhile: that stays, and the person with it.
  if (S.mag !== mag || !isSame(mag, issue)) return;
  // A queue keeps an outline alone. Words and pictures stay until the web has them, and nothing is queued twice.
  if (id) putAwayVideo(mag);
  else mag.targets = [];
  if (S.route === "mag") go("upload");
}

export async function publishIssue(button: HTMLElement): Promise<void> {
  const needed = publishRight();
  if (needed) return toast(needed);
  const mag = magInit();
  if (!mag.targets.length) return toast("발행 채널을 하나 이상 골라주세요");
  const spot = button.getBoundingClientRect();
  if (mag.targets.includes("web")) {
    if (!server.client?.connected || !server.client.magazineUpload)
      return toast("서버에 연결돼 있지 않아 웹 발행을 할 수 없어요 — 로그인을 확인해 주세요");
    if (!(await sureToShow(mag))) return;
  }
  await once(PUBLISHING, () => beforeChange(publish(spot)));
  // Draws the button, which can be pressed again.
  if (S.route === "mag") render();
}

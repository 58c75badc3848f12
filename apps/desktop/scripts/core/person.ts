import { wait } from "../base/wait";
import { askPick } from "../ui/layers/ask";
import { busy } from "../ui/layers/busy";
import { mayLose } from "../ui/layers/sheet";
import { draftPlaces, hasDraft } from "./drafts";
import { parseHash } from "./router";
import { flushUnsent, hasUnsaved, isLeftHere, isSaving, resending, unsent, whatIsOnItsWay } from "./save";
import { loadPrefs, S, savePrefs } from "./store";
import { sync } from "./sync";
import { hasWriting, sendAllWriting } from "./writing";

/** A dead line must not keep anybody from leaving. */
const FAREWELL_MS = 10_000;
/** A message is there by then. A film takes minutes: its person is asked sooner. */
const ARRIVAL_MS = 1_500;

const forgetters: (() => void)[] = [];

/** For what the device keeps of somebody, and nobody else should find. All the rest goes with the page. */
export const onLeaving = (forget: () => void): void => void forgetters.push(forget);

function reasonToStay(isKeptHereOnly: boolean, owner: string): string {
  if (isKeptHereOnly) return "이 컴퓨터의 저장 공간이 모자라요. 설정의 휴지통에서 다른 것을 지우면 들어가요.";
  if (!unsent().length) return "아직 올라가는 중이에요.";
  if (!resending().length) return "서버가 받지 않은 칸을 고치면 올라가요.";
  // Behind the lock the sign-in may be over, and no line brings it back.
  return owner ? `${owner}님이 다시 로그인하면 올라가요.` : "연결되면 저절로 올라가요.";
}

/** What was on its way may have more to save once it is there. */
async function sendAll(): Promise<void> {
  await flushUnsent();
  if (await Promise.race([whatIsOnItsWay(), wait(ARRIVAL_MS)])) await sendAll();
}

/** Sends what waits and asks about the rest. False when it is not to be lost. */
async function isSentOrGivenUp(owner: string): Promise<boolean> {
  while (hasUnsaved() || isLeftHere()) {
    busy.on("저장 중", "서버에 올리고 있어요");
    await Promise.race([sendAll(), wait(FAREWELL_MS)]);
    busy.off();
    const isLost = hasUnsaved();
    if (!isLost && !isLeftHere()) return true;
    const isKeptHereOnly = isLost && !isSaving() && !hasWriting();
    const whose = owner && `${owner}님 작업 중 `;
    const way = await askPick(
      isKeptHereOnly
        ? `${whose}휴지통에 넣지 못한 글이 있어요`
        : `${whose}${unsent().length + Number(isLeftHere()) || 1}가지가 아직 서버에 안 올라갔어요`,
      [
        // First, so that an Enter pressed in haste loses nothing.
        { value: "again", label: isKeptHereOnly ? "다시 넣어 보기" : "지금 다시 보내기" },
        { value: "leave", label: owner ? "그래도 들어가기" : "그래도 나가기", danger: true },
      ],
      {
        desc: isLost
          ? `${reasonToStay(isKeptHereOnly, owner)}\n지금 ${owner ? "들어가면" : "나가면"} 그 내용은 사라집니다.`
          : "이 컴퓨터에 남아 있다가, 다시 로그인하면 저절로 올라가요.",
        no: owner ? "그대로 두기" : "남아 있기",
      },
    );
    if (way !== "again") return way === "leave";
    sendAllWriting({ documents: true });
  }
  return true;
}

/**
 * Whether nothing is lost that the person would miss. At the lock it is somebody else who answers, and is told whose work
 * it is: the `owner`'s.
 */
export async function mayLeave(owner = ""): Promise<boolean> {
  const mayLoseDrafts = () => mayLose(draftPlaces(), owner);
  const isAsked = hasDraft();
  if (isAsked && !(await mayLoseDrafts())) return false;
  if (!(await isSentOrGivenUp(owner))) return false;
  // What could not be sent stands again where it was written.
  return isAsked || !hasDraft() || mayLoseDrafts();
}

function forgetKept(): void {
  for (const forget of forgetters) forget();
}

/** The next person has not asked for the screen that somebody left, and may not even be allowed there. A link waits. */
function leaveScreen(): void {
  if (parseHash(location.hash).kind === "route")
    history.replaceState(null, "", location.pathname + location.search);
}

/** The page is theirs from now on. */
export function seat(id: string): void {
  const { me } = loadPrefs();
  // The sign-in of whoever was here last may have ended by itself.
  if (me && me !== id) {
    forgetKept();
    leaveScreen();
  }
  S.me = id;
  savePrefs();
}

let hasAnswered = false;

// The same for a window that closes, in the browser's own words.
window.addEventListener("beforeunload", (event) => {
  if (hasAnswered || !(hasDraft() || hasUnsaved())) return;
  event.preventDefault();
  // Most of it arrives while the question stands, whatever the answer is.
  if (hasUnsaved()) void flushUnsent();
});

/**
 * The person has gone, as `mayLeave` has said they may. Take the page's sign-in away at the same moment: until it is loaded
 * anew it sends nothing more, and says nothing of what it cannot send.
 */
export function leave(): void {
  hasAnswered = true;
  sync().end();
  leaveScreen();
  // By then, nothing that still runs here can write it again.
  window.addEventListener("pagehide", () => {
    forgetKept();
    savePrefs({ me: "" });
  });
}

/** A page has one person: whoever comes next gets a new one, and all that still ran for the one before ends by itself. */
export function beginAnew(): Promise<never> {
  location.reload();
  return new Promise(() => {});
}

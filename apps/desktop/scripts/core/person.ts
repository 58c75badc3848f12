import { wait } from "../base/wait";
import { askPick } from "../ui/layers/ask";
import { busy } from "../ui/layers/busy";
import { mayLose } from "../ui/layers/sheet";
import { draftPlaces, hasDraft } from "./drafts";
import {
  flushUnsent,
  hasUnsaved,
  isLeftHere,
  isOnItsWay,
  isSaving,
  resending,
  unsent,
  whatIsOnItsWay,
} from "./records/save";
import { sync } from "./records/sync";
import { hasWriting, sendAllWriting } from "./records/writing";
import { parseHash } from "./router";
import { loadPrefs, S, savePrefs } from "./store";

/** A dead line must not keep anybody from leaving. */
const FAREWELL_MS = 10_000;
/** A message is there by then. A film takes minutes: its person is asked sooner. */
const ARRIVAL_MS = 1_500;

const forgetters: (() => void)[] = [];

/** For what the device keeps of somebody, and nobody else should find. All the rest goes with the page. */
export const onLeaving = (forget: () => void): void => void forgetters.push(forget);

/** Why something has not gone out, and what its person can do about that now. */
function holdUp(owner: string): { why: string; again: string } {
  if (isOnItsWay() && !unsent().length) return { why: "아직 올라가는 중이에요.", again: "조금 더 기다리기" };
  const again = "지금 다시 보내기";
  if (unsent().length && !resending().length) return { why: "서버가 받지 않은 칸을 고치면 올라가요.", again };
  // Behind the lock the sign-in may be over, and no line brings it back.
  return { why: owner ? `${owner}님이 다시 로그인하면 올라가요.` : "연결되면 저절로 올라가요.", again };
}

const NO_ROOM = {
  why: "이 컴퓨터의 저장 공간이 모자라요. 설정의 휴지통에서 다른 것을 지우면 들어가요.",
  again: "다시 넣어 보기",
};

function askAboutRest(owner: string): Promise<"again" | "leave" | null> {
  const isLost = hasUnsaved();
  const isKeptHereOnly = isLost && !isSaving() && !hasWriting();
  const { why, again } = isKeptHereOnly ? NO_ROOM : holdUp(owner);
  const whose = owner && `${owner}님 작업 중 `;
  return askPick(
    isKeptHereOnly
      ? `${whose}휴지통에 넣지 못한 글이 있어요`
      : `${whose}${unsent().length + Number(isLeftHere()) || 1}가지가 아직 서버에 안 올라갔어요`,
    [
      // First, so that an Enter pressed in haste loses nothing.
      { value: "again", label: again },
      { value: "leave", label: owner ? "그래도 들어가기" : "그래도 나가기", danger: true },
    ],
    {
      desc: isLost
        ? `${why}\n지금 ${owner ? "들어가면" : "나가면"} 그 내용은 사라집니다.`
        : `이 컴퓨터에 남아 있다가, ${owner && `${owner}님이 `}다시 로그인하면 저절로 올라가요.`,
      no: owner ? "그대로 두기" : "남아 있기",
    },
  );
}

/** What was on its way may have more to save once it is there. */
async function sendAll(patience: number): Promise<void> {
  await flushUnsent();
  if (await Promise.race([whatIsOnItsWay(), wait(patience)])) await sendAll(patience);
}

/** Sends what waits and asks about the rest. False when it is not to be lost. */
async function isSentOrGivenUp(owner: string): Promise<boolean> {
  let patience = ARRIVAL_MS;
  while (hasUnsaved() || isLeftHere()) {
    busy.on("저장 중", "서버에 올리고 있어요");
    await Promise.race([sendAll(patience), wait(FAREWELL_MS)]);
    busy.off();
    if (!hasUnsaved() && !isLeftHere()) return true;
    const way = await askAboutRest(owner);
    if (way !== "again") return way === "leave";
    sendAllWriting({ documents: true });
    patience = FAREWELL_MS;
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

import { today } from "../../base/dates";
import { DB } from "../../core/store";
import { crmBrandKey } from "../brands/names";
import { takeWhen } from "../tasks/when-words";
import { extractTask, ownText, ownWords, pickCommandLine, schedName, sentencesOf } from "./names";
import { DETECT, words } from "./words";

/** What may be made of a message. Nothing is, before somebody has agreed to it. */
export interface Suggestion {
  kind: "task" | "sched" | "crm";
  label: string;
  icon: string;
  /** Empty for an advertiser. */
  name: string;
}

const SHOWN: Record<Suggestion["kind"], Pick<Suggestion, "label" | "icon">> = {
  task: { label: "업무로 추가", icon: "✓" },
  sched: { label: "일정으로 담기", icon: "📅" },
  crm: { label: "광고주로 추가", icon: "🏷" },
};
const suggest = (kind: Suggestion["kind"], name = ""): Suggestion => ({ kind, ...SHOWN[kind], name });

const SHORTEST = 4;
const LONGEST = 400;

/** "확인 부탁드린 건 처리 완료했습니다" reports a request, "어제 얘기한 건 오늘까지 부탁드려요" is one. */
function isReport(line: string): boolean {
  const asked = line.search(DETECT.ask);
  return asked < 0 || line.search(DETECT.done) > asked;
}

/** Whether an advertiser of the company is named, by name or address. */
function namesBrand(text: string): boolean {
  const [plain, key] = [text.toLowerCase(), crmBrandKey(text)];
  return DB.crm.some(({ brand, email }) => {
    const name = crmBrandKey(brand);
    return (
      (name.length > 1 && key.includes(name)) ||
      (email.includes("@") && plain.includes(email.trim().toLowerCase()))
    );
  });
}

/** Somebody who is not known yet wants to advertise. `sender` is who wrote a letter; colleagues in the chat have none. */
function isNewAdvertiser(message: string, sender: string): boolean {
  const lines = sentencesOf(message);
  const isInquiry = (line: string): boolean =>
    DETECT.crmCame.test(line) ||
    ((DETECT.crm.test(line) || (!!sender && DETECT.crmLetter.test(line))) &&
      !(["errand", "thanked", "nega"] as const).some((what) => DETECT[what].test(line)));
  return lines.some(isInquiry) && !namesBrand(`${sender} ${message}`);
}

/** What everybody is asked all day: it names no task. */
const SAYS_NOTHING = words(
  "^(?:(?:(?:수정 |말씀 )?없이|이대로|그대로)\\s진행|확인|검토|회신|답변|연락|공유|전달|진행|처리|수정|발행|발송|정리|제출|보내기|참고|협조|요청|업무|건)?$",
);

/**
 * Whether a chat message or a letter asks for work, announces a gathering or brings an advertiser. A wrong suggestion
 * costs more trust than a missing one: guesses, thanks, reports and promises suggest nothing.
 */
export function detectIntent(text: string | null | undefined, sender = ""): Suggestion | undefined {
  // Every message is looked at each time the chat is drawn, also a list of thousands of lines.
  if (ownText(text).length > LONGEST) return undefined;
  const message = ownWords(text);
  if (message.length < SHORTEST || DETECT.skip.test(message)) return undefined;
  if (sender && DETECT.away.test(message)) return undefined;
  if (isNewAdvertiser(message, sender)) return suggest("crm");

  const line = pickCommandLine(message).replace(DETECT.welcome, "");
  const has = (what: keyof typeof DETECT): boolean => DETECT[what].test(line);
  const ask = has("ask");
  if (has("guess") || has("nega") || (has("selfEnd") && (has("self") || !ask))) return undefined;
  // Before the past tense is sorted out: "회의 잡았습니다" is still to come.
  if (
    has("schedWord") &&
    (has("schedFixed") || (!has("past") && (has("schedVerb") || has("schedTime")))) &&
    !has("deliverable") &&
    !has("moves") &&
    (!ask || !!takeWhen(line, today()).days)
  ) {
    const name = schedName(line);
    if (name.length >= 2) return suggest("sched", name);
  }
  if (!ask && (has("thanked") || has("askBack") || has("question"))) return undefined;
  if (has("past") && isReport(line)) return undefined;
  const isWanted = () => has("note") || (has("wanted") && !!takeWhen(line, today()).days);
  if (ask ? !has("due") && !has("work") : !(has("due") && has("work") && isWanted())) return undefined;
  const name = extractTask(line);
  return name.length < 2 || SAYS_NOTHING.test(name) ? undefined : suggest("task", name);
}

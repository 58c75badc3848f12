import { extractTask, pickCommandLine, schedName } from "./names";
import { DETECT } from "./words";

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

/**
 * Whether a chat message or a mail asks for work, announces a gathering or brings an advertiser. A wrong suggestion
 * costs more trust than a missing one: guesses, thanks, reports and promises suggest nothing.
 */
export function detectIntent(text: string | null | undefined): Suggestion | undefined {
  const message = (text ?? "").trim();
  if (message.length < SHORTEST || message.length > LONGEST || DETECT.skip.test(message)) return undefined;
  const line = pickCommandLine(message);
  const has = (what: keyof typeof DETECT): boolean => DETECT[what].test(line);

  if (has("guess") || has("nega") || (has("self") && has("selfEnd"))) return undefined;
  // Before the past tense is sorted out: "회의 잡았습니다" is still to come.
  if (
    has("schedWord") &&
    (has("schedVerb") || has("schedTime") || has("schedFixed")) &&
    !has("deliverable")
  ) {
    const name = schedName(line);
    if (name.length >= 2) return suggest("sched", name);
  }
  const [ask, crm] = [has("ask"), has("crm")];
  if (has("thanked") || (has("selfEnd") && !ask) || (has("askBack") && !ask && !crm)) return undefined;
  if (has("crmCame")) return suggest("crm");
  if ((has("past") && isReport(line)) || (has("question") && !ask)) return undefined;
  if (crm) return suggest("crm");
  if ([ask, has("due"), has("work")].filter(Boolean).length < 2) return undefined;
  const name = extractTask(line);
  return name.length >= 2 ? suggest("task", name) : undefined;
}

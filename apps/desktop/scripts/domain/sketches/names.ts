/** A name for several notes or tasks after one of them: "여름 표지 외 1건". */
export function nameAfter(text: string, count: number, longest: number): string {
  // A task that was named so itself counts its own notes.
  const name = text.replace(/[.!?~]+$| 외 \d+건$/, "").slice(0, longest);
  return count > 1 ? `${name} 외 ${count - 1}건` : name;
}

/** Signs that an answer puts around its lines. */
const BEFORE = "[\\s\\-*·\"'“”‘’「」]*";
/** The line in which the assistant thinks aloud. */
const THOUGHT = new RegExp(`^${BEFORE}(?:한마디|핵심|메모)\\s*[:：]`);
/** "이름: 보람상점 시안 수정", and not "10:30 촬영". */
const LABELLED = new RegExp(`^${BEFORE}(?!\\d+[:：]\\d)[^\\s:：]{0,6}\\s*[:：]\\s*(.+)$`);

const FULL = 15;
const LONGEST = 24;

/** Cut between two words where the name is long and there is room for the cut. */
function shorten(name: string): string {
  if (name.length <= FULL) return name;
  const gap = Math.max(name.lastIndexOf("·", FULL), name.lastIndexOf(" ", FULL));
  return gap > 4 ? name.slice(0, gap) : name;
}

/** The name in an answer of the assistant, which also says how it came to it. May be empty. */
export function pickName(answer: string): string {
  const lines = answer
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
  const said = lines.filter((line) => !THOUGHT.test(line));
  const labelled = said.flatMap((line) => LABELLED.exec(line)?.[1] ?? []);
  const name = (labelled.at(-1) ?? said.at(-1) ?? lines[0] ?? "")
    // Small models slip into Chinese and Japanese.
    .replace(/[\u4e00-\u9fff\u3040-\u30ff]/g, "")
    .replace(/^[\s\-*·:："'“”‘’「」]+|[\s.,·"'“”‘’「」]+$/g, "");
  return shorten(name)
    .trim()
    .replace(/ (?:및|그리고)/g, "")
    .trim()
    .slice(0, LONGEST);
}

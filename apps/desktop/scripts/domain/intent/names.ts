import { withoutWhen } from "../tasks/when-words";
import { WORK } from "../tasks/work-words";
import { fixTypo } from "./shorthand";
import { DETECT, ending, words } from "./words";

/** Run-on messages go on talking after the request. */
const RUN_ON = words(
  "(해 주세요|부탁 드립니다|부탁드려요|부탁해요|해주셈|하세요|합니다)\\s+(하니까|그래서|그러니까|근데|그런데|아무튼|참고로|그리고|또)",
  "g",
);
const UNSURE = words(
  "같아요|같습니다|같은데|듯해요|듯합니다|아마|일 듯|생각해요|생각합니다|생각이에요|모르겠|인 것 같",
);
const GREETING = /^(?:감사|고맙|고생|수고|죄송|미안)[가-힣\s]*$/;

/** How much a sentence tells about what is to be done. */
const weight = (part: string): number =>
  (DETECT.ask.test(part) ? 3 : 0) +
  (DETECT.due.test(part) ? 1 : 0) +
  (DETECT.work.test(part) ? 1 : 0) -
  (UNSURE.test(part) ? 4 : 0) -
  (GREETING.test(part) ? 6 : 0);

/** Mail programs put the letter that is answered under the answer, and it is our own. */
const QUOTED =
  /\n[ \t]*>|(?<!-)-{3,}\s*(?:Original|원본)|\d{4}년 \d{1,2}월 \d{1,2}일 \([월화수목금토일]\) 오[전후] \d{1,2}:\d{2}|\bOn [^\n]{6,80} wrote:|보낸 ?사람\s*:|From:\s/;

/** "🙏", ":pray:", ":)", ";;", "^^", "ㅎㅎ". After a whole sentence they stand for its full stop. */
const SMILES =
  /([요다죠])?(?<! ) *(?:[\d#*]\uFE0F?\u20E3|[♡\p{Extended_Pictographic}\p{EMod}\p{Join_C}\p{VS};^]|:[a-z+][\w+-]*:|[:;]-?[)(D](?!\S)|[ㅋㅎㅠㅜ]+(?![ㄱ-ㅣ]))+/gu;

/** "시안 마감 내일입니다" and "시안 내일까지예요 (급함)" are "시안 마감 내일" and "시안 내일까지": so their day is read, too. */
const IS_DAY =
  /(?<=까지|오늘|내일|모레|(?:[요\d]일|\/\d+)(?:\(.\))?|\d시)(?:이?요|입니다|이에요|예요|임)(?:\s*\([^()\d]*\))?(?=[\s.!~…]|$)/g;

/** What somebody has written themselves, without smileys. */
export const ownText = (text: string | null | undefined): string =>
  ((text ?? "").split(QUOTED, 1)[0] ?? "")
    .replace(SMILES, (_, end?: string) => (end ? `${end}. ` : " "))
    .trim();

/** The same as its day is read from it. "촬영이 내일입니다. 오늘 콘티 부탁드려요" is about today. */
export function ownWords(text: string | null | undefined): string {
  const own = ownText(text);
  const asked = pickCommandLine(own);
  return own.replace(DETECT.due.test(asked) ? asked : own, (part) => part.replace(IS_DAY, ""));
}

export const sentencesOf = (text: string): string[] =>
  text
    .replace(RUN_ON, "$1. $2")
    .split(/(?<=[.!?…])\s+|\n+/)
    .map((part) => part.trim())
    .filter((part) => part.length > 3);

/** The one sentence of a message that says what is to be done. */
export function pickCommandLine(text: string | null | undefined): string {
  const whole = (text ?? "").trim();
  const parts = sentencesOf(whole);
  if (parts.length < 2) return whole;
  const best = Math.max(...parts.map(weight));
  return (best > 0 ? parts.find((part) => weight(part) === best) : parts[0]) ?? whole;
}

type Step = readonly [RegExp, string];
const inOrder = (text: string, steps: readonly Step[]): string =>
  steps.reduce((line, [found, instead]) => line.replace(found, instead), text);

/** A short word stands alone: "아" is a sigh, and no part of "아이디어". */
const OPENINGS: readonly Step[] = [
  [
    words(
      "^(?:안녕하세요|안녕|저기|혹시|근데|그리고|(?:아참|아|음|저|참)(?=[\\s,·!~]|$)|다름이 아니라)[\\s,·!~]*",
    ),
    "",
  ],
  [
    words(
      "^(?:가능하실까요|가능할까요|가능한가요|부탁 드립니다|부탁 드려요|부탁 드림|요청 드립니다|해 주실 수 있을까요)[\\s,·!?~]*",
    ),
    "",
  ],
  // Somebody is spoken to, not of: "대표님 보고 자료", "아저씨 캐릭터" and "신규 매니저 채용" are what it is about.
  [
    words(
      "^@?(?!고객|광고주|회원|구독자|대표|사장|선생|작가|감독|모델|출연자|인플루언서|크리에이터|아저|아가|마음|호박|수박)" +
        "[가-힣A-Za-z]{2,10} (?:님|씨|(?:매니저|대리|과장|팀장|피디|PD)(?:님|(?=,)))(?![가-힣A-Za-z])[\\s,]*(?=\\S)",
    ),
    "",
  ],
  [/^(?:@\S+\s+)+/, ""],
  // "계약서 보내드리니 확인 부탁드립니다"
  [/\s(?:보내|첨부|공유|전달|송부)\s?(?:해\s?)?드(?:리니|리오니|립니다|려요)[\s,]+(?=\S)/, " "],
];

/** The parser takes days and hours. How long something lasts is neither, nor is half a day. */
const LASTING = words(
  "(?:\\d+ (?:일|주|시간|분) (?:내|안|뒤|후|까지|간|동안)(?:에|으?로)?|오[전후](?:까지|에|쯤))(?![가-힣])",
  "g",
);

/** "집에 가기 전에 청소" is the task "청소". */
const BEFORE = words(
  "^.*?(?:하기 전에|하기 전|가기 전에|오기 전에|되기 전에|끝나고 나서|끝나고|끝나면|마치고|하고 나서|하고 난 뒤|한 뒤에|한 다음에|다녀와서|먹고 와서|보고 나서|이후에|나서)\\s+",
);

const POLITE: readonly Step[] = [
  [
    words(
      "급하게|급히|급한데|서둘러|우선(?!순위)|먼저|빨리|되도록|가능하면|시간 되시면|괜찮으시면|바쁘시겠지만|번거로우시겠지만|죄송하지만|미안한데|혹시 시간",
      "g",
    ),
    " ",
  ],
  [/\b(?:asap|ASAP)\b/g, " "],
];

const STOP = "[\\s.?!~]*$";
const CALM = "[\\s.!~]*$";

/** Helping verbs. A noun may end like one ("추가", "발주", "안내"), so only those of "하다" and "되다" hang on a noun. */
const HELPING = "해야|하여야|해|하|되어야|돼야|되|돌려|드려|주|줘|봐|보|놔|둬|두|말|가|오|내|넣|뽑|잡|짜|쓰";
const ON_NOUN = "해야|하여야|해|하|되어야|돼야|되";
const ENDINGS =
  "합니다|습니다|입니다|ㅂ니다|해요|하죠|해야죠|하시죠|합시다|해라|하자|하지|해도|겠다|겠어요|겠네|야겠다|야겠어|야겠네|" +
  "야지|야 함|야 됨|야 해|야 돼|한다|(?<![가-힣]시)죠|게요|을게요|ㄹ게요|려고|려구|주세요|주십시오|주시죠|주라|주렴|주시겠어요|시겠어요|" +
  "실래요|을까요|ㄹ까요|나요|(?<=[인한은는던된])가요|줘|줄래|(?:줘|봐|놔|둬|드려|돌려|돼)[요라]|(?:놓으|두|(?<=하))(?:세요|십시오|시죠)";

/** What a message ends with and a name does not, taken off again and again until only the name is left. */
const TAILS: readonly Step[] = [
  // "부탁드려요 (급함)"
  [/(?<=[요다줘놔둬])\s*\([^()]*\)[\s.!~]*$/, ""],
  [words("\\s*(?:해 )?(?:주시면\\s.*|주셔야(?:\\s.*)?)$"), ""],
  [words(`\\s*하(?:시)?면 (?:됩니다|돼요?|될)\\S*${STOP}`), ""],
  [words(`\\s*(?:해 )?(?:하실|주실|줄|주시는|볼|받을|될) 수 (?:있|없)\\S*${STOP}`), ""],
  [words(`\\s*(?:해 )?(?:달라고|달래(?=요|는)|주세요라고) ?\\S*${STOP}`), ""],
  [words(`\\s*(?:해 )?(?:하실|주실|계신|아시는) 분(?:들?은?|이?)?(?: \\S*)?${STOP}`), ""],
  [words(`\\s*(?:가능|괜찮|어려우|힘드)\\S*${STOP}`), ""],
  [words(`(?<=${WORK})이?요${STOP}`), ""],
  [words(`(?:(?<=[가-힣]{2})[이가])?\\s+있(?:습니다|어요|는데요?|대요|음|다)${STOP}`), ""],
  [words(`(?:\\s+(?!보내)(?:${HELPING})+|(?:${ON_NOUN})(?:${HELPING})*)?\\s*(?:${ENDINGS})${STOP}`), ""],
  // "명함", "이해", "집중" and "지난해" are nouns.
  [
    words(`(?<=[가-힣]{2})\\s*(?:했|(?<!지중|[남북]극|무공|병충|지난|이듬|[피재살])해|돼|됨|함|중)${STOP}`),
    "",
  ],
  [
    words(
      `\\s*(?:요망|요청|(?<!불)필요|예정|바람|바랍니다|부탁|완료) (?:입니다|이에요|예요|해요|합니다|드립니다|한데요?)?${STOP}`,
    ),
    "",
  ],
  [words(`\\s*(?:좀|한번|한 번|다시|꼭|반드시|미리|먼저)${STOP}`), ""],
  [
    words(
      `(?:(?:(?:해 )?주시면|하시면)\\s*|(?<![가-힣]))(?:정말|참|넘|너무)?\\s*(?:감사|고맙|고생|수고|죄송|미안)\\s*(?:하겠습니다|하겠어요|하겠|합니다|해요|하십니다|드립니다|드려요|요|다)?${CALM}`,
    ),
    "",
  ],
  [/\s+잘$/, ""],
  [words(`부탁 (?:드립니다|드려요|드릴|해요|합니다|드림)?${CALM}`), ""],
  [/([가-힣]{2,})\s*(?:할|(?<![기제권])한|하는|하려|하고|하기)$/, "$1"],
  [/([가-힣]{2,})\s*(?:되는|된|될)$/, "$1"],
  [words("\\s+([가-힣]{2,}) 해 (?:봐|보|줘|주|놔|둬)\\S*$"), " $1"],
  ...Object.entries({
    "보내(?: (?:주|드리|줘))?": "보내기",
    "올려(?: (?:주|드리|줘))?": "올리기",
    "만(?:들어|드[세십])": "만들기",
    넣어: "넣기",
    잡아: "잡기",
    받아: "받기",
    고쳐: "고치기",
    바꿔: "바꾸기",
    맞춰: "맞추기",
    챙겨: "챙기기",
    모아: "모으기",
    찾아: "찾기",
    뽑아: "뽑기",
    깎아: "깎기",
    붙여: "붙이기",
    지워: "지우기",
  }).map(([verb, name]): Step => [words(`\\s+${verb}(?!\\S*기$)\\S*(?:\\s[놔둬])?$`), ` ${name}`]),
  // Of one syllable: "써머", "빼빼로" and "짜장면" begin like them.
  ...Object.entries({ 써: "쓰기", 따: "따기", 짜: "짜기", 빼: "빼기" }).map(
    ([verb, name]): Step => [words(`\\s+${verb}(?:서|야|(?:주|줘|놔|둬|두|보|봐|드)\\S*)?$`), ` ${name}`],
  ),
  [/\s+(?:맡아|맡겨)\S*$/, ""],
  // "올리세요", "찾으십시오", "고치시죠", and "끝냅시다"
  [/(?<=\s)([가-힣]+?)(?:(?<!모)으)?(?:세요|십시오|시죠)$/, "$1기"],
  [/\s+[가-힣]+시다$/, ""],
  [/[\s.,!?~·]+$/, ""],
];
const PASSES = 8;

function withoutTail(text: string): string {
  let name = text;
  for (let pass = 0; pass < PASSES; pass++) {
    const shorter = inOrder(name, TAILS);
    if (shorter === name) break;
    name = shorter;
  }
  return name;
}

const CLEAN: readonly Step[] = [
  [/\s{2,}/g, " "],
  [/^\s+|\s+$/g, ""],
  [/^(?:[그이저]|[그이]거)\s+/, ""],
  [
    /^(?:(?:오늘|내일|모레|아침|점심|저녁|밤|퇴근|출근)(?:에|까지|부터)?|(?:회사|사무실|집)(?:에서|에|까지))\s+/,
    "",
  ],
  [words("(?<=\\s)(?:좀|잠깐|살짝|한번|한 번|다시|먼저|미리)\\s+", "g"), ""],
  [/\s+(?:좀|잠깐|살짝)$/, ""],
  [/\s+[를을이가은는도만]$/, ""],
  // What is done for somebody and has no shorter name: "주소 알려주기".
  [
    /(?<=\s)([알추늘빌그]려|[걸열적찍]어|[옮넘남]겨|[키채]워|줄여|보여|골라|불러|달아|나눠|도와|봐)$/,
    "$1주기",
  ],
  // "정해주세요"
  [/(?<=\s)([정구])$/, "$1하기"],
  // "경비는 올리기"
  [/(?<=[가-힣]{2})[은는](?= \S+기$)/, ""],
  // After a vowel "을" and "은" are no particles: "초록마을", "김다은".
  [new RegExp(`(?<=[가-힣]{2})(?:를|(?<=마감)이|(?<=${ending(0)})는|(?<!${ending(0)})[을은])$`), ""],
];

/** What the task is called for which a message asks: "내일까지 자료 만들어 주세요" is "자료 만들기". May be empty. */
export function extractTask(text: string | null | undefined): string {
  const opened = inOrder(fixTypo(pickCommandLine(text)), OPENINGS);
  let line = withoutWhen(opened).replace(LASTING, " ").trim();
  for (let clause = 0; clause < 3; clause++) line = line.replace(BEFORE, "");
  return inOrder(withoutTail(inOrder(line, POLITE).trim()), CLEAN);
}

/** Words that arrange a gathering, and the hour that may be left before its name. */
const ARRANGED: readonly Step[] = [
  [/\s+가능하신\s.*$/, ""],
  [
    /\s*(?:잡았|잡혔|잡기로|잡을|잡아|잡(?![지화])|미뤄|미뤘|연기|변경|당겨|바뀌|조율|확정|예정|가능|(?<!여기)어때|어떠|괜찮|참석|참여|만나|뵙|뵈|모이)\S*$/,
    "",
  ],
  [words("^(?:오전|오후|정오|새벽|아침|저녁|밤) (?:에|부터|쯤|경)?\\s+"), ""],
  [words("^(?:이번|다음|담|차) [주달] (?:에|부터)?\\s+"), ""],
  [/\s+\d+\s?(?:분|시간)$/, ""],
  // "미팅은 오전으로 변경"
  [/[은는]?\s+(?:오전|오후|아침|저녁)으?로$/, ""],
  [/[\s.,!?~·]+$/, ""],
];

/** What the gathering is called that a message announces. */
export function schedName(text: string | null | undefined): string {
  const task = extractTask(text);
  const name = inOrder(task, ARRANGED);
  return name.length >= 2 ? name : task;
}

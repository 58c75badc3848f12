/**
 * What the example company's assistant answers: no model runs there. Each answer has the form that the asking screen
 * reads, and says of itself that it is an example.
 */
const MARK = "(예시) ";

const json = (answer: object): string => JSON.stringify(answer);

/** The text of the prompt between two of its lines. */
const between = (prompt: string, start: string, end: string): string =>
  prompt.split(start)[1]?.split(end)[0]?.trim() ?? "";

const listed = (prompt: string): string[] =>
  [...prompt.matchAll(/^- (.+)$/gm)].map(([, text = ""]) => text.trim());

const KINDS: readonly [asks: RegExp, answer: (prompt: string) => string][] = [
  [
    /메일 초안이다/,
    (prompt) =>
      json({
        subject: `${MARK}{{brand}} 담당자님께 드리는 제안`,
        body: `${between(prompt, "초안:", "JSON만")}\n\n${MARK}여기에는 AI가 없어 초안을 그대로 돌려드립니다.`,
      }),
  ],
  [
    /\bcaps\b/,
    (prompt) =>
      json({ caps: [...prompt.matchAll(/^\d+장\(/gm)].map(() => `${MARK}요즘 제일 자주 드는 아이템이야`) }),
  ],
  [
    /\bhashtags\b/,
    () =>
      json({
        titles: ["가방 속 1순위", "이거 뭐예요?", "매일 쓰는 이유"].map((title) => MARK + title),
        caption: `${MARK}길에서 만난 분의 가방을 열어 봤어요. 제일 먼저 나온 건 무엇이었을까요?`,
        hashtags: ["#예시", "#벤타", "#포켓룩", "#가방속", "#일상", "#추천", "#광고"],
        thumbnail: `${MARK}가방 속 1순위`,
      }),
  ],
  [
    /번호만 쉼표로/,
    (prompt) =>
      Array.from({ length: Number(/(\d+)명을 골라/.exec(prompt)?.[1] ?? 3) }, (_, at) => at).join(", "),
  ],
  [
    /"?번호\. 내용"? 형식/,
    (prompt) =>
      [...prompt.matchAll(/^(\d+)\. (.+)$/gm)].map(([, at, text]) => `${at}. ${MARK}${text}`).join("\n"),
  ],
  [
    /이름:/,
    (prompt) => {
      const first = listed(prompt.split(/^(?:메모|업무):$/m).at(-1) ?? "")[0] ?? "업무";
      return `한마디: ${MARK}${first}\n이름: ${first.slice(0, 12)} 정리`;
    },
  ],
];

export function exampleAnswer(prompt: string): string {
  const kind = KINDS.find(([asks]) => asks.test(prompt));
  return (
    kind?.[1](prompt) ??
    `${MARK}예시 회사에는 AI가 연결되어 있지 않습니다. 실제 회사에서는 여기에 답이 옵니다.`
  );
}

/** A contract as the reader would hand it back, the company's own data replaced by holes. */
export const EXAMPLE_CONTRACT = {
  name: "(예시) 광고 콘텐츠 제작 계약서",
  body: [
    '<h1 class="ct-h1">광고 콘텐츠 제작 계약서</h1>',
    '<p class="ct-p">{{company}}(이하 “갑”)과 주식회사 코바리(이하 “을”)는 {{product}}의 콘텐츠 제작에 관하여 다음과 같이 계약한다.</p>',
    '<p class="ct-a">제1조 (계약 금액)</p><p class="ct-p">계약 금액은 {{amount}}원으로 하며 부가가치세는 별도로 한다.</p>',
    '<p class="ct-a">제2조 (촬영)</p><p class="ct-p">촬영일은 {{shootDate}}로 하고, 수정은 {{revisions}}회까지 요청할 수 있다.</p>',
  ].join("\n"),
  found: [
    { was: "주식회사 예시상사", key: "company" },
    { was: "예시 수분크림", key: "product" },
    { was: "5,000,000", key: "amount" },
  ],
};

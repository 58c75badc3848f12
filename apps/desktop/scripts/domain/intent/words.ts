import { GATHERING, WORK } from "../tasks/work-words";

/**
 * Words by which a message in Korean tells what it wants. A blank stands for one that people may leave out: "해 주세요"
 * is "해주세요" as well.
 */
export const words = (list: string | readonly string[], flags = ""): RegExp =>
  new RegExp((typeof list === "string" ? list : list.join("|")).replaceAll(" ", "\\s?"), flags);

/** At the end of a sentence. */
const END = "[\\s.!?~…)]*$";
/** At the end of one that is no question. A remark may follow: "보냈어요 (최종본)". */
const CALM_END = "[\\s.!~…]*(?:\\([^()]*\\)[\\s.!~…]*)?$";

/** The syllables with one final consonant, by its place among them: "릴" ends in ㄹ, "했" in ㅆ, "마" in none. */
export const ending = (consonant: number, except = ""): string =>
  `[${Array.from({ length: 399 }, (_, at) => String.fromCharCode(0xac00 + consonant + 28 * at))
    .filter((syllable) => !except.includes(syllable))
    .join("")}]`;
const RIEUL = ending(8);
/** Something was. "있습니다" and "하겠습니다" tell of now and later. */
const PAST = ending(20, "있겠");

const DONE_BY_WORD =
  "처리|확인|검토|공유|전달|정리|준비|수정|반영|작업|진행|점검|취합|정산|발송|업로드|리스트업|컨택|팔로업";
/** What somebody makes for another. */
const MADE =
  "검수|견적|(?:견적|계약|제안|기획|보고|정산|계산|명세)서|리포트|회의록|자료|콘티|시안|초안|원고|대본|카피|기획안|자막|썸네일|배너|포스터|편집본?|보정|디자인";
/** What is said of an offer or an inquiry by whoever makes one. */
const I_BRING = "(?:을|를)? (?:드립|드려|드림|드리[고며려]|드릴|합니다|해요|하고 싶|하려|남깁|남겨)";

/** How no sentence ends in Korean, only a name or a number of things. */
const NO_VERB = "[가-힣a-zA-Z\\d](?<![요다죠까네군해돼됨함어아줘봐게래데지음임중])";

/** "금요일까지", "오늘 중으로", "촬영 전까지", but neither "지금까지" nor "회의 중에". */
const UNTIL =
  "(?:(?<=[늘레일주말달월전후간\\d)]|\\d 시) (?:까지|(?:중|안|내)(?:으?로|에)|이내)|마감일?|데드라인|asap|ASAP)";
/** Tells somebody to do something. "어떠세요", "있으시죠", "촬영이세요" and "3시죠" are about how something stands. */
const ORDER = "(?<!어떠|[있없맞]으|[계되아\\d]|[^줄늘붙높]이)(?:세요|십시오|시[다죠])";

export const DETECT = {
  /** A request or an instruction. "보내주신" and "보내드리겠습니다" are none. */
  ask: words([
    "[가-힣] 주(?:세요|세여|셔요|십시|시죠|시겠|실|시면|시길|시기 바|삼|셈|셩|렴|라(?![가-힣]))",
    "[가-힣] 줘[요라]?(?![가-힣])|해죠|줄래|줄 수 있|달라고|달래요",
    // "만들어놔", "챙겨둬요" and "정리해 두세요", but neither "놔둬" nor "그대로 두세요".
    `${ending(0, "놔로")} (?:[놔둬][요라]?(?![가-힣])|(?:두|놓으)(?:세요|십시오|시죠))|해 보(?:세요|십시오)`,
    `부탁 (?:드립|드려|드리|드림|드릴|해|합|좀|여|${END})|ㅂㅌ|요청 (?:드립|드려|합|해(?!서))|요망|바랍니다|바래요|바람(?![가-힣])`,
    "(?<!언제)까지(?:(?!언제(?!든|라도))[^.?!]){0,20}받을 수 있을까",
    "가능(?:하실|할까|한가|하신가|하세요|할지|한지|여부)|어려우실|시간 (?:되실|있으실)|괜찮으실|하시면 (?:됩니다|돼요|될)",
    `(?:${DONE_BY_WORD}) (?:좀|요망|해[요라]?${END})|[가-힣]야 (?:합니다|해요?|됩니다|돼요?|함|됨)${END}`,
  ]),
  due: words(
    [
      "오늘|내일|모레|금일|명일|이번 주|다음 주|담주|[월화수목금토일]요일",
      "\\d{1,2} [/월] \\d{1,2}|\\d 일 (?:내|안|뒤|후|까지)",
      "까지|마감(?!재)|데드라인|급해|급하게|asap|먼저|우선|서둘",
    ],
    "i",
  ),
  work: words([
    WORK,
    "리스트|명단|연락처|주소|로고|사진|이미지|주문|결제|영수증|샘플|사본|통장|광고|캠페인|이벤트|기사|인트로|장면|문구|폰트|음악",
  ]),
  /**
   * A deadline without a request: "8/20까지 릴스 3편 납품", "금요일까지 시안 보내세요", "원고는 내일까지". Other sentences tell how
   * something stands: "영상은 내일까지 나와요", "이벤트는 31일까지예요".
   */
  note: words([
    `${UNTIL}[은이!,]*\\s[^?]*(?:${ORDER}|(?:${WORK})(?:이?요)?|${NO_VERB})${CALM_END}`,
    `(?:^[^은는]*|(?:${MADE}|${DONE_BY_WORD}|기한)[은는].{0,12})${UNTIL}\\)?${CALM_END}`,
  ]),
  /** A day alone is no deadline, unless something is to be done on it: "내일 시안 발송", "오늘 시안 보내세요". */
  wanted: words([
    `(?:필요 (?:합니다|해요?|함|하(?:네요|대요|답니다)|입니다)?|하면 (?:됩니다|돼요?))${CALM_END}`,
    `^[^은는?]*\\s(?:${DONE_BY_WORD}|납품|교체|제출|회신|등록|배포|게시|발행|편집|보정|제작)(?:[하합]${ORDER})?${CALM_END}`,
    `(?:${MADE})[을를도]? \\S+${ORDER}${CALM_END}`,
  ]),
  /** A gathering. */
  schedWord: words(
    [
      `${GATHERING}|일정|스케줄|약속|모임|생방|행사|팝업|발표|시사|런칭|오픈식|세미나`,
      "워크숍|워크샵|교육|회식|미트|점검|촬영장",
    ],
    "i",
  ),
  schedVerb: words([
    "잡|조율|맞춰 보|어때|어떠|괜찮으|가능하|가능할|참석|참여|모이|만나|뵙|뵈|비워 두|비워 주|하시죠|합시다|일정 (?:공유|안내)",
    "시간 (?:되|괜찮|어떠|있으)|있어요|있습니다|있는데|있대요|잡혀 있",
  ]),
  schedTime: words("오전|오후|정오|새벽|\\d 시(?!간)|\\d{1,2}:\\d{2}"),
  schedFixed: words(
    "잡았|잡혔|잡기로|정했|정해졌|확정|예정|열립니다|열려요|진행합니다|진행해요|하기로 (?:했|함|정)|미뤄졌|미뤘|당겨졌|변경됐|변경되었|바뀌었",
  ),
  /** A day that somebody cannot keep is no appointment: "15일 촬영 일정 변경 가능할까요?". */
  moves: words(
    "(?<!로 )(?:변경|연기|취소|미루|미룰|미뤄|바꾸|바꿀|바꿔|당기|당길|당겨) [^.?!]*(?:가능|수 있|될까|부탁|주)",
  ),
  /** What comes of a gathering or goes with it is work, not a gathering, and so is what has a deadline. */
  deliverable: words(
    "회의록|촬영본|녹화본|(?:미팅|회의|촬영) (?:노트|자료|소품|영상|사진|준비물|링크)|일정표|스케줄표|^(?!.*부터).*까지",
  ),
  /** A new advertiser. "견적 요청 건 정리" and "문의 주신 내용" are a colleague's work. */
  crm: words([
    `(?:문의|의뢰|협업|제휴|협찬|제안)${I_BRING}|문의 (?:주셔|왔|있)|(?:광고|협업|제휴|캠페인|협찬|PPL)[^.?!]{0,12}(?:하고 싶|할 수 있을|가능(?:할까|하실|한가|한지))`,
    "(?:단가|견적|비용|가격)[서표]?[가를을이도]? (?:궁금|얼마|알 수|알고 싶|안내 부탁|문의 부탁)|담당자.*(?:연결|소개) (?:부탁|해 주)",
  ]),
  /** In a letter it comes from outside; among colleagues it is work. */
  crmLetter: words("(?:단가|견적|비용|가격|소개)[서표]?[를을도]? (?:요청|부탁|받아 ?[보볼]|보내 ?주|공유)"),
  /** Questions of those who work with the company already. */
  errand: words("(?:정산|입금|지급|계산서|배송|연차|휴가|반차|채용|회의실|장비|주차|일정)[^.?!]{0,10}문의"),
  /** Somebody tells that an inquiry has come: in the past tense, and still news. */
  crmCame: words(`(?:문의|의뢰)[가도]? (?:들어 )?왔(?:습니다|습니당|어요|네요|는데요|는데|다|음|어)?${END}`),
  past: words([
    `${PAST}(?:습니다|습니당|슴다|어요|아요|네요|군요|구요|거든요|는데요|는데|다|음|죠|지요|어|지|고)?${END}`,
    `(?:완료|종료|마감|끝) (?:했|됐|되었|입니다|이에요|예요|요|!)${END}`,
  ]),
  /** Something that the sentence says is done. */
  done: words("완료|끝났|끝냈|마쳤|처리했|보냈|올렸|넘겼|전달했|공유했|반영했|수정했"),
  /** How people greet whom they will work with. "시안 검토 잘 부탁드려요" asks for it, and so does what has a deadline. */
  welcome: words(
    `(?<!(?:${DONE_BY_WORD}|${MADE})[을를도]?\\s*)(?<![가-힣])(?:(?:앞으로도?|이번에도|모쪼록|많이|모두|다들)\\s+)?` +
      "잘 부탁 (?:드립니다|드려요|드릴게요|드리겠습니다|드림|해요?|합니다)[^가-힣]*(?:감사[가-힣]*[^가-힣]*)?$",
  ),
  /** Thanks for what has been received, and good wishes. */
  thanked: words([
    "[화파]이팅|힘내|조심",
    "(?:주셔서|줘서|주신|주셨|해서|하셔서|하신) (?:정말|참|너무|넘|늘|항상)? (?:감사|고맙|고생|수고)",
    "(?:받았|잘 받)[가-힣\\s]*(?:감사|고맙)",
    `(?:감사|고맙)(?:합니다|해요|드립니다|드려요|습니다)${CALM_END}`,
  ]),
  guess: words([
    "것 같|거 같|듯 (?:하|해|합|싶)|듯요|인 듯|같아요|같습니다|같은데|같네|모르겠|아마|아닐까|싶어요|싶습니다",
    "생각(?:해요|합니다|이에요|인데|이었)",
  ]),
  /** The writers speak of themselves. */
  self: /^\s*(?:제가|내가|저는|나는|저희가|우리가|[제내전]\s)/,
  /** And promise something. */
  selfEnd: words([
    `[가-힣](?:[을ㄹ](?:게요|게|께|거)|게요)[요아]?${CALM_END}`,
    `${RIEUL}[게께]${CALM_END}`,
    `겠(?:습니다|슴다|어요|네요|음|다)?${CALM_END}`,
    "(?:할|볼|드릴|보낼|올릴) (?:예정|생각|계획)",
    `하려(?:고요|구요|고 합니다)${CALM_END}`,
  ]),
  /** Not to be done. Animals kept as companions are no refusal. */
  nega: words([
    "안 (?:해도|하셔도|보내도|주셔도) (?:되|돼|괜찮)|(?:하|내)지 (?:마|말아|않아도|않으셔도)|필요 (?:없|않)",
    `[가-힣] (?:마(?:세요|십시오)|맙시다)${CALM_END}|(?<!잊)지 (?:마[요라]?|말아 (?:주세요|줘요?))${CALM_END}`,
    "보류|취소(?:됐|했|입니다|하겠)|없던 일|철회|반려(?![동견묘인])|수신 거부",
  ]),
  /** A question about what was. */
  askBack: words(
    "(?:였던가|이었던가|였나|이었나|였죠|이었죠|였지|맞나요|맞죠|인가요|인가여|던가요|았나요|었나요|했나요|하셨나요|였을까)[\\s.?！!~…？]*$",
  ),
  /** A question what, when or where. */
  question: words("^(?:뭐|무엇|어떤|언제|어디|누가|왜|어떻게)\\s|(?:뭐|무엇|어떤) (?:해야|하면|할까|있)"),
  /** The mailbox answers for somebody who is not there. */
  away: words("부재 중(?! 전화)|자동 (?:회신|응답|답장)|out of office", "i"),
  /** Nothing but a reaction. */
  skip: words(
    "^(?:ㅋ+|ㅎ+|ㅠ+|ㅜ+|ㄷㄷ|ㅇㅇ|ㅇㅋ|ㄱㅅ|ㄳ|ㅅㄱ|ㅈㅅ|ㄴㄴ|넵|넹|넴|네|예|웅|응|웅응|ok|okay|오케|오케이|굿|good|👍|🙏|😊|✅|감사|고맙|고생|수고|확인했|확인 완료|알겠|알았|알겠습니다|넵넵|좋아|좋습니다|좋네|맞아|맞습니다|맞네|그러게|그렇네|아하|아항|그쵸|그죠|잘 (?:했|됐|부탁)|화이팅|파이팅|굳|ㅇㅈ|인정|반영 완료|처리 완료|공유 감사)[\\s.!~]*$",
    "i",
  ),
};

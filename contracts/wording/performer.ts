import { articles, clauseNote, party, table, text, title } from "./clauses";

/** A contract is one with a performer when its template has one of these names. */
export const CT_CAST_TPL_NAME = "출연 계약서 (기본)";
export const CT_CAST_BIZ_TPL_NAME = "출연 계약서 (사업자)";
export const CT_CAST_NAMES: readonly string[] = [CT_CAST_TPL_NAME, CT_CAST_BIZ_TPL_NAME];

const ADDRESS = "주소 : {{usp}}";

/**
 * The contract with a performer (을), who appears in content of the company (갑). It fills the same holes as the one with
 * an advertiser, with other things: `usp` is where the product is sent, `address` where the filming is, `guide` the
 * account, `bizNum` the performer's own number and `ceo` their phone.
 */
export const CT_CAST_SEED = [
  title("콘텐츠 출연 계약서"),
  text(
    "{{usCompany}}(이하 '갑'이라 합니다)와 {{company}}(이하 '을'이라 합니다)는 '갑'이 제작하는 콘텐츠의 출연에 관하여 다음과 같이 계약합니다.",
  ),
  ...articles(
    [
      "목적",
      text("본 계약은 '을'이 '갑'의 콘텐츠에 출연하는 데 필요한 '갑'과 '을'의 권리와 의무를 정합니다."),
    ],
    [
      "출연 범위",
      table(
        ["프로그램명", "{{program}}"],
        ["출연자", "{{company}}"],
        ["출연료 (원)", "{{amount}}"],
        ["노출 제품 (PPL)", "{{product}}"],
        ["업로드 플랫폼", "{{channels}}"],
        ["촬영 장소", "{{address}}"],
        ["제품 수령 주소", "{{usp}}"],
        ["촬영일", "{{shootDate}}"],
      ),
      clauseNote("※ 기상 악화 등 부득이한 사정이 있으면 '갑'과 '을'이 협의하여 촬영일을 바꿀 수 있습니다."),
    ],
    [
      "계약 기간",
      text("① 계약 기간은 '갑'과 '을'이 모두 날인한 날부터 1년입니다."),
      text("② 계약 기간이 끝난 뒤에도 이미 게시한 콘텐츠는 계속 게시할 수 있습니다."),
    ],
    [
      "을의 의무",
      text("① '을'은 정해진 촬영 일시와 장소를 지키고 성실하게 촬영에 임합니다."),
      text("② '을'은 공개되기 전의 콘텐츠와 제품에 관한 정보를 제3자에게 알리지 않습니다."),
      text(
        "③ '을'이 '갑'과 미리 협의하지 않고 촬영에 나오지 않으면 총 출연료의 50%를 위약금으로 지급합니다.",
      ),
    ],
    [
      "갑의 의무",
      text("① '갑'은 촬영 일정과 내용을 '을'에게 미리 알리고, 안전하게 촬영할 수 있는 환경을 마련합니다."),
      text("② '갑'은 제6조에서 정한 출연료를 기한 안에 지급합니다."),
    ],
    [
      "출연료 및 지급",
      table(["은행 및 계좌번호", "{{guide}}"], ["예금주", "{{company}}"]),
      text(
        "지급 시기 : 업로드 완료 후 익월 10일까지, 출연료에서 3.3% 원천세를 제외한 금액을 '을'의 지정 계좌로 송금합니다.",
      ),
    ],
    [
      "콘텐츠의 권리 및 이용",
      text("① 콘텐츠의 저작권과 그 밖의 모든 권리는 '갑'에게 있습니다."),
      text(
        "② '갑'은 게시한 콘텐츠를 '갑'의 콘텐츠 브랜드 로고와 함께 게시한 그대로 그 브랜드의 채널 안에서 이용할 수 있습니다.",
      ),
      text("③ 그 밖의 2차 활용은 범위, 기간과 비용을 '을'과 따로 합의합니다."),
      text("④ '갑'은 콘텐츠를 편집하고 이용할 때 '을'의 명예와 이미지를 존중합니다."),
    ],
    [
      "계약 해지",
      text(
        "① 어느 한쪽이 본 계약을 위반하고 상대방이 시정을 요구한 날부터 7일 이내에 시정하지 않으면 상대방은 계약을 해지할 수 있습니다.",
      ),
      text(
        "② '을'이 범죄나 사회적 물의를 일으켜 콘텐츠를 게시하기 어렵게 되면 '갑'은 계약을 해지하고 그 손해의 배상을 청구할 수 있습니다.",
      ),
    ],
    [
      "분쟁 해결",
      text(
        "① 본 계약에 관한 분쟁은 협의하여 해결하며, 협의가 되지 않으면 {{courtName}}을 관할법원으로 합니다.",
      ),
      text("② 본 계약을 증명하기 위하여 계약서 2부를 작성하고, '갑'과 '을'이 날인한 뒤 1부씩 보관합니다."),
    ],
  ),
  '<p class="ct-sign-d">{{signDate}}</p>',
  '<div class="ct-sign">',
  party(
    "<b>(갑) 발주처 (제작사)</b>",
    "회사명 : {{usCompany}}",
    "주소 : {{usAddress}}",
    "사업자등록번호 : {{usBizNum}}",
    "대표자 : {{usCeo}}\u3000(인)",
  ),
  party(
    "<b>(을) 출연자 (크리에이터)</b>",
    ADDRESS,
    "주민등록번호 : {{bizNum}}",
    "휴대전화 : {{ceo}}",
    "성명 : {{company}}\u3000(인)",
  ),
  "</div>",
].join("");

const ID_LINE = /(<(\w+)\b[^>]*>)\s*주민등록번호 : \{\{bizNum\}\}\s*<\/\2>/;

/** Older templates have no line for the performer's address. Everything else in them is as staff left it. */
export const ctCastWithAddress = (body: string): string =>
  body.includes(ADDRESS)
    ? body
    : body.replace(ID_LINE, (line, open, tag) => `${open}${ADDRESS}</${tag}>${line}`);

export const CT_CAST_PAY_PERSON_RE = /지급 시기 : [^<]*3\.3% 원천세를 제외한 금액을[^<]*/;
export const CT_CAST_PAY_BIZ =
  "지급 시기 : 업로드 완료 후 '을'이 발행한 세금계산서를 확인하고 익월 10일까지, 출연료에 부가가치세(10%)를 더한 금액을 '을'의 지정 계좌로 송금합니다.";

/** The template for performers who send a tax invoice. `found` is false when nobody can tell how persons are paid. */
export function ctCastBizBody(base: string): { body: string; found: boolean } {
  const person = base || CT_CAST_SEED;
  const body = person
    .replace(CT_CAST_PAY_PERSON_RE, CT_CAST_PAY_BIZ)
    .replace(/(<td\b[^>]*>\s*\{\{\s*amount\s*\}\})(\s*<\/td>)/, "$1 (부가세 별도)$2");
  return { body, found: CT_CAST_PAY_PERSON_RE.test(person) };
}

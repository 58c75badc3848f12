import { fmtPhone } from "../../base/contact";
import { dayOf, newerFirst, timeOf } from "../../base/dates";
import { countBy } from "../../base/numbers";
import { canMoney, isPM } from "../../core/access";
import { DB } from "../../core/store";
import { daysFrom, doneActs } from "../../domain/acts";
import { exportedColumns } from "../../domain/brands/columns";
import { contactLog } from "../../domain/brands/contacts";
import { ppSum } from "../../domain/proposals/pricing";
import { ratesInOrder } from "../../domain/proposals/rates";
import { scFilledOf } from "../../domain/scripts/scenes";
import { neverLeft } from "../../domain/sending/never-left";
import { ACT_META, PROP_STATUS } from "../../domain/words";
import { sheet, stName } from "./sheet";

const crm = sheet(
  "광고주 · 고객관리",
  "단계 · 접촉 이력 · 집행 규모",
  () => DB.crm,
  () => {
    const contacts = contactLog();
    const projects = countBy(DB.projects, (project) => project.crm);
    return {
      ...exportedColumns({ staff: DB.staff, money: canMoney() }),
      "접촉 횟수": ({ id }) => contacts(id).count,
      "최근 접촉일": ({ id }) => dayOf(contacts(id).lastAt),
      "무접촉 일수": ({ id }) => daysFrom(contacts(id).lastAt),
      "연결 프로젝트": ({ id }) => projects(id),
    };
  },
);

const acts = {
  ...sheet(
    "고객관리 활동 기록",
    "전화 · 메일 · 미팅 타임라인",
    () => doneActs().toSorted((a, b) => newerFirst(b, a)),
    ({ crmName }) => ({
      일시: ({ at }) => `${dayOf(at ?? "")} ${timeOf(at)}`.trim(),
      유형: ({ type }) => ACT_META[type]?.[1] ?? type,
      광고주: (act) => crmName(act.crm),
      내용: ({ title }) => title,
      상세: ({ desc }) => desc,
      기록자: ({ by }) => stName(by),
    }),
  ),
  count: () => doneActs().length,
};

const rates = sheet("단가표", "채널 그룹 · 상품 · 금액", ratesInOrder, () => ({
  그룹: ({ group }) => group,
  상품: ({ item }) => item,
  사양: ({ spec }) => spec,
  금액: ({ price }) => price,
  비고: ({ note }) => note,
}));

const titles = (blocks: readonly { title: string }[] | undefined): string | undefined =>
  blocks?.map(({ title }) => title).join(" / ");

const proposals = sheet(
  "제안서",
  "광고주 · 콘텐츠 구성 · 금액",
  () => DB.proposals,
  ({ crmName }) => ({
    업체명: ({ brand }) => brand,
    "광고주(고객관리)": (proposal) => crmName(proposal.crm),
    담당자: ({ owner }) => stName(owner),
    상태: ({ status }) => PROP_STATUS[status]?.[0],
    작성일: ({ at }) => at,
    수정일: ({ updated }) => updated,
    콘텐츠: ({ blocks }) => titles(blocks),
    편수: ({ blocks }) => blocks?.length ?? 0,
    "콘텐츠 금액": (proposal) => ppSum(proposal).blocks,
    "커머스 옵션": ({ commerce }) => commerce?.join(" "),
    "패키지 할인": (proposal) => ppSum(proposal).dis,
    공급가액: (proposal) => ppSum(proposal).sup,
    "합계(VAT 포함)": (proposal) => ppSum(proposal).tot,
  }),
);

const scripts = sheet(
  "대본",
  "광고주 · 프로그램 · 씬 진행도",
  () => DB.scripts,
  ({ crmName }) => ({
    브랜드: ({ brand }) => brand,
    "광고주(고객관리)": (script) => crmName(script.crm),
    제품: ({ product }) => product,
    프로그램: ({ blocks }) => titles(blocks),
    "채운 씬": (script) => scFilledOf(script).fil,
    담당: ({ owner }) => stName(owner),
    작성일: ({ at }) => at,
    수정일: ({ updated }) => updated,
  }),
);

const mails = sheet(
  "메일 발송 이력",
  "수신 브랜드 · 제목 · 첨부 · 발송자",
  () => {
    const unsent = neverLeft();
    return DB.mails.filter(({ id }) => !unsent.has(id));
  },
  () => ({
    발송일: ({ at }) => dayOf(at ?? ""),
    브랜드: ({ brand }) => brand,
    "받는 사람": ({ to }) => to,
    제목: ({ subject }) => subject,
    첨부: ({ att }) => att?.join(" / "),
    발송자: ({ by }) => stName(by),
  }),
);

const influencers = sheet(
  "인플루언서",
  "팔로워 · 단가 · 진행 · 담당",
  () => DB.influencers,
  () => {
    // The columns stay for everybody, so that nothing shifts when the table comes back.
    const all = isPM();
    return {
      이름: ({ name }) => name,
      인스타: ({ instagram }) => instagram,
      팔로워: ({ followers }) => followers,
      단가: ({ price }) => price,
      담당자: ({ manager }) => stName(manager),
      진행: ({ progress }) => progress,
      성별: ({ gender }) => gender,
      // Spreadsheets take bare digits for a number, and drop the zero in front.
      연락처: ({ phone }) => (all ? fmtPhone(phone) : ""),
      주소: ({ address }) => (all ? address : ""),
      컨택: ({ contacted, contactedAt }) => (contacted ? dayOf(contactedAt ?? "") || "Y" : ""),
      "메일 대상": ({ mailing }) => (mailing ? "Y" : ""),
      비고: ({ note }) => note,
      등록일: ({ added }) => added,
    };
  },
);

export const businessSheets = { crm, acts, rates, proposals, scripts, mails, influencers };

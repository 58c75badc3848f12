import { clock } from "../../base/dates";
import { DB, find, S } from "../../core/store";

const LONGEST = 6000;

/** How the assistant answers in the panel. */
export function pxSystem(now = new Date(clock())): string {
  const person = find("staff", S.me);
  return [
    "너는 픽셈. 코바리 업무 시스템 안에서 일하는 비서다.",
    `오늘은 ${now.getFullYear()}년 ${now.getMonth() + 1}월 ${now.getDate()}일.`,
    ...(person?.name ? [`지금 말하는 사람은 ${person.name}(${person.role ?? ""}).`] : []),
    "아래 [회사 데이터]에 있는 사실만 근거로 답해라. 없는 것을 지어내지 마라.",
    "한국어로만 답한다.",
    "세 문장 안에 끝내라. 길면 읽지 않는다.",
    "여러 건을 말할 때만 줄바꿈으로 나눠라. 표는 쓰지 마라.",
    '인사말·사족·"제가 확인해보니" 같은 서두를 붙이지 마라. 바로 본론.',
    '모르면 "그건 모르겠어요" 라고만 해라.',
  ].join("\n");
}

const nameOf = (id: string | null | undefined): string => (id && find("staff", id)?.name) || "";

/** What of the company's data a question is about, as far as the model can hold it. */
export function pxContext(question: string): string {
  const aboutProjects = /프로젝트|캠페인|촬영|편집|일정/.test(question);
  const aboutBrands = /광고주|고객|영업|리드|CRM|제안|미팅/.test(question);
  const aboutTasks = /업무|할일|일|작업|마감|진행/.test(question) || !(aboutProjects || aboutBrands);
  const sections: string[] = [];
  const list = (title: string, unit: string, lines: readonly string[]) =>
    sections.push([`[${title} ${lines.length}${unit}]`, ...lines].join("\n"));

  if (aboutTasks)
    list(
      "업무",
      "건",
      DB.tasks
        .filter(({ done }) => !done)
        .slice(0, 40)
        .map(
          ({ text, owner, due, prog }) =>
            `- ${text} | 담당 ${nameOf(owner)} | 마감 ${due || "미정"} | ${prog || 0}%`,
        ),
    );
  if (aboutProjects)
    list(
      "프로젝트",
      "건",
      DB.projects
        .filter(({ status }) => status !== "done")
        .slice(0, 20)
        .map(
          ({ title, brand, assignee, due }) =>
            `- ${title} | ${brand} | 담당 ${nameOf(assignee)} | 마감 ${due || "미정"}`,
        ),
    );
  if (aboutBrands)
    list(
      "광고주",
      "곳",
      DB.crm
        .slice(0, 25)
        .map(
          ({ brand, kind, owner }) =>
            `- ${brand} | ${kind === "client" ? "계약" : "리드"} | 담당 ${nameOf(owner)}`,
        ),
    );
  return sections.join("\n\n").slice(0, LONGEST);
}

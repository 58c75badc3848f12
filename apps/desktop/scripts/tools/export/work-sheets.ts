import type { Task } from "../../../../../contracts";
import { dayOf, today } from "../../base/dates";
import { countBy } from "../../base/numbers";
import { fileSight } from "../../core/access";
import { DB } from "../../core/store";
import { chanOf, FILE_KINDS, type FileKind, PLATS, STATUS } from "../../domain/words";
import { sheet, stName } from "./sheet";

function stateOf({ done, due }: Task, now: string): string {
  if (done) return "완료";
  return due && due < now ? "기한 초과" : "진행 중";
}

const tasks = sheet(
  "업무",
  "담당자 · 기한 · 진행률 · 연기 이력",
  () => DB.tasks,
  ({ projName }) => {
    const now = today();
    return {
      업무: ({ text }) => text,
      담당자: ({ owner }) => stName(owner),
      지정자: ({ by }) => stName(by),
      생성일: ({ created }) => created,
      시작일: ({ start }) => start,
      마감일: ({ due }) => due,
      완료일: ({ done }) => done,
      진행률: ({ prog }) => `${prog ?? 0}%`,
      상태: (task) => stateOf(task, now),
      우선순위: ({ prio }) => prio ?? "normal",
      "연기 횟수": ({ pushes }) => pushes ?? 0,
      "연기 일수": ({ pushDays }) => pushDays ?? 0,
      "조기/지연(일)": ({ done, earlyDays }) => (done ? earlyDays : null),
      프로젝트: ({ proj }) => projName(proj),
      공유: ({ shared }) => (shared ? "Y" : "N"),
    };
  },
);

const projects = sheet(
  "프로젝트",
  "브랜드 · 담당 · 마감 · 상태",
  () => DB.projects,
  ({ crmName }) => {
    const all = countBy(DB.tasks, ({ proj }) => proj);
    const done = countBy(
      DB.tasks.filter((task) => task.done),
      ({ proj }) => proj,
    );
    return {
      프로젝트: ({ title }) => title,
      브랜드: ({ brand }) => brand,
      담당자: ({ assignee }) => stName(assignee),
      상태: ({ status }) => STATUS[status]?.[0] ?? status,
      시작일: ({ start }) => start,
      마감일: ({ due }) => due,
      광고주: ({ crm }) => crmName(crm),
      "하위 업무": ({ id }) => all(id),
      "완료 업무": ({ id }) => done(id),
    };
  },
);

const files = sheet(
  "파일함",
  "분류 · 연결 · 태그",
  () => DB.files.filter(fileSight()),
  ({ projName, crmName }) => {
    const texts = new Map(DB.tasks.map(({ id, text }) => [id, text]));
    return {
      파일명: ({ name }) => name,
      분류: ({ kind }) => FILE_KINDS[kind as FileKind]?.n ?? kind,
      업로드일: ({ at }) => dayOf(at ?? ""),
      "올린 사람": ({ by }) => stName(by),
      "연결 프로젝트": ({ proj }) => projName(proj),
      "연결 업무": ({ task }) => texts.get(task ?? ""),
      "연결 광고주": ({ crm }) => crmName(crm),
      태그: ({ tags }) => tags?.join(" "),
    };
  },
);

const channels = sheet(
  "채널",
  "플랫폼 · 그룹 · 주소",
  () => DB.channels,
  ({ crmName }) => ({
    채널명: ({ name }) => name,
    플랫폼: ({ plat }) => PLATS[plat]?.n ?? plat,
    구분: ({ kind }) => (kind === "client" ? "고객" : "자사"),
    그룹: ({ group }) => group,
    주소: ({ url }) => url,
    "연결 광고주": ({ crm }) => crmName(crm),
  }),
);

const uploads = sheet(
  "발행 큐",
  "채널 · 상태 · 요청자",
  () => DB.uploads,
  ({ projName }) => ({
    제목: ({ title }) => title,
    채널: ({ chan }) => chanOf(chan)?.name ?? chan,
    프로젝트: ({ proj }) => projName(proj),
    상태: ({ state }) => state,
    요청일: ({ at }) => dayOf(at ?? ""),
    요청자: ({ by }) => stName(by),
  }),
);

export const workSheets = { tasks, projects, files, channels, uploads };

import { timeOf } from "../../base/dates";
import { MENU_LABEL, PERMS } from "../../core/access";
import { attendOf, PRES } from "../../core/frame/presence";
import { DB, find } from "../../core/store";
import { capacities } from "../../domain/team/capacity";
import { sheet } from "./sheet";

const attend = sheet(
  "근태 기록",
  "출근 · 퇴근 · 근무 시간",
  () => DB.staff.map(({ id, name }) => ({ id, name, pres: find("presence", id) })),
  () => ({
    이름: ({ name }) => name,
    날짜: ({ pres }) => pres?.day,
    "현재 상태": ({ pres }) => pres && PRES[pres.state]?.n,
    출근: ({ pres }) => timeOf(pres?.inAt ?? ""),
    퇴근: ({ pres }) => timeOf(pres?.outAt ?? ""),
    "근무 시간(분)": ({ id }) => attendOf(id)?.mins,
    "상태 변경 이력": ({ pres }) =>
      pres?.log?.map(({ at, state }) => `${timeOf(at)} ${PRES[state]?.n ?? state}`).join(" / "),
  }),
);

const loads = () => {
  const capacityOf = capacities();
  return DB.staff.map(({ id, name, dept }) => ({ name, dept, ...capacityOf(id) }));
};

const capacity = {
  ...sheet("팀원 업무 현황", "업무량 · 달성률 · 지연 성향", loads, () => ({
    이름: ({ name }) => name,
    부서: ({ dept }) => dept,
    "진행 중": ({ open }) => open.length,
    "기한 초과": ({ overdue }) => overdue.length,
    "최근 7일 완료": ({ recent }) => recent.length,
    "평균 진행률": ({ progress }) => (progress === null ? "" : `${progress}%`),
    "조기 완료": ({ kept }) => kept.early.length,
    "정시 완료": ({ kept }) => kept.onTime.length,
    "지연 완료": ({ kept }) => kept.late.length,
    "조기 완료율": ({ kept }) => `${kept.earlyRate}%`,
    "지연 완료율": ({ kept }) => `${kept.lateRate}%`,
    "기한 연기 횟수": ({ kept }) => kept.pushTotal,
    "연기 총일수": ({ kept }) => kept.pushDays,
    "담당 프로젝트": ({ projects }) => projects.length,
    "담당 광고주": ({ brands }) => brands.length,
  })),
  count: () => DB.staff.length,
};

const menuLabel = (key: string): string => MENU_LABEL[key as keyof typeof MENU_LABEL] ?? key;

const staff = sheet(
  "팀 · 권한",
  "역할 · 접근 권한",
  () => DB.staff,
  () => ({
    사번: ({ id }) => id,
    이름: ({ name }) => name,
    부서: ({ dept }) => dept,
    역할: ({ role }) => role,
    권한: ({ perm }) => PERMS[perm] ?? perm,
    "접근 메뉴": ({ menus }) => menus?.map(menuLabel).join(" "),
    "접근 폴더": ({ folders }) => folders?.join(" "),
  }),
);

export const peopleSheets = { attend, capacity, staff };

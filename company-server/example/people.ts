/*
 * Seeds the staff of the example company and everything that hangs on a staff number: org chart,
 * leaves, working hours and presence. STAFF is the source for people; the role lists, the org
 * units and the leaves repeat its numbers by hand, so a changed number has to be changed there
 * too. Leaves, hours, presence and joining dates are computed from the Days passed to fillPeople,
 * so they move with it. The exported role lists also let the other example modules assign sellers,
 * makers and scouts.
 */
import { MAIL_DOMAIN } from "../../contracts/settings";
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { at, type Days } from "./days";

/**
 * There are fewer colours than staff, so the lookup by staff index runs past the end of this list
 * and relies on `at` to return an entry.
 */
const COLORS = ["#0071e3", "#30a46c", "#f07f26", "#8e4ec6", "#d6409f", "#12a594", "#e8590c", "#0ca678"];

/** Number, name, account, job, department, permission, years in the company. */
const STAFF = [
  ["100001", "윤가람", "garam", "대표", "대표실", "pm", 9],
  ["100002", "서도현", "dohyeon", "세일즈본부장", "세일즈본부", "pm", 7],
  ["100003", "한지유", "jiyu", "콘텐츠본부장", "콘텐츠본부", "pm", 6],
  ["100004", "민서준", "seojun", "광고영업팀장", "광고영업팀", "lead", 5],
  ["100005", "강하린", "harin", "광고 매니저", "광고영업팀", "member", 3],
  ["100006", "오태린", "taerin", "광고 매니저", "광고영업팀", "member", 2],
  ["100007", "조은결", "eungyeol", "광고 매니저", "광고영업팀", "member", 1],
  ["100008", "문시아", "sia", "크리에이터팀장", "크리에이터팀", "lead", 4],
  ["100009", "백이든", "ideun", "섭외 매니저", "크리에이터팀", "member", 2],
  ["100010", "류나은", "naeun", "섭외 매니저", "크리에이터팀", "member", 1],
  ["100011", "신우람", "uram", "제작팀장", "제작팀", "lead", 5],
  ["100012", "임다온", "daon", "PD", "제작팀", "member", 3],
  ["100013", "표하늘", "haneul", "PD", "제작팀", "member", 2],
  ["100014", "고은솔", "eunsol", "촬영 감독", "제작팀", "member", 4],
  ["100015", "유새벽", "saebyeok", "편집자", "제작팀", "member", 1],
  ["100016", "진아름", "areum", "매거진팀장", "매거진팀", "lead", 4],
  ["100017", "배소율", "soyul", "에디터", "매거진팀", "member", 2],
  ["100018", "남기쁨", "gippeum", "디자이너", "매거진팀", "member", 3],
  ["100019", "정별하", "byeolha", "경영지원팀장", "경영지원팀", "lead", 6],
  ["100020", "차미르", "mireu", "경영지원 매니저", "경영지원팀", "member", 1],
] as const;

/**
 * Keeps the order of STAFF, and position matters: it picks the shift in schedulesOf and the state
 * and arrival time in presenceOf. A person inserted in the middle shifts these for everybody after
 * them.
 */
export const PEOPLE = STAFF.map(([id]) => id);
export const CEO = "100001";
/**
 * The same three people hold the "pm" permission in STAFF. Nothing derives one from the other, so
 * keep them in step.
 */
export const HEADS = [CEO, "100002", "100003"];
/** Who looks after advertisers, who after performers, and who makes the content. */
export const SELLERS = ["100004", "100005", "100006", "100007"];
/**
 * The members of the creator team in STAFF; fillPerformers picks each performer's manager from
 * here, save for those it leaves without one.
 */
export const SCOUTS = ["100008", "100009", "100010"];
/**
 * Orders take their maker from this list by index, so its order decides who gets which video. The
 * freelancer is among them.
 */
export const MAKERS = ["100011", "100012", "100013", "100014", "100015"];
export const EDITORS = ["100016", "100017", "100018"];
export const OFFICE = ["100019", "100020"];

/**
 * Also listed in MAKERS. This number turns the employment into "part" and swaps the five full days
 * of schedulesOf for three afternoons.
 */
const FREELANCER = "100015";

type Unit = Seed<"org">;
/**
 * Builds one org unit and numbers its jobs from 1 under the unit's id. The first person named in a
 * job becomes its pm, so the order of `who` carries meaning: in "org-ads" the second job gets the
 * id "org-ads-2" and is led by 100007, not 100005. A job with nobody in it gets a null pm.
 */
const unit = (
  id: string,
  parent: string | null,
  n: string,
  jobs: [string, string[]][],
  ranks: Unit["ranks"],
): Unit => ({
  id,
  parent,
  n,
  perm: "member",
  ranks: ranks ?? {},
  jobs: jobs.map(([name, who], index) => ({ id: `${id}-${index + 1}`, n: name, who, pm: who[0] ?? null })),
});

/**
 * Each parent id must match the id of another unit; here parents come before their children, and
 * the root has null. Ranks are keyed by staff number and are separate from the jobs, so a person
 * can be in two jobs of a team, as 100005 and 100013 are, without a rank.
 */
const ORG: Unit[] = [
  unit("org-ceo", null, "대표실", [["회사 총괄", [CEO]]], { [CEO]: "ceo" }),
  unit("org-sales", "org-ceo", "세일즈본부", [["본부 총괄", ["100002"]]], { "100002": "head" }),
  unit(
    "org-ads",
    "org-sales",
    "광고영업팀",
    [
      ["광고주 상담", ["100004", "100005", "100006"]],
      ["신규 제안", ["100007", "100005"]],
    ],
    { "100004": "lead" },
  ),
  unit(
    "org-creators",
    "org-sales",
    "크리에이터팀",
    [
      ["섭외", ["100008", "100009"]],
      ["정산 확인", ["100010"]],
    ],
    { "100008": "lead" },
  ),
  unit("org-content", "org-ceo", "콘텐츠본부", [["본부 총괄", ["100003"]]], { "100003": "head" }),
  unit(
    "org-video",
    "org-content",
    "제작팀",
    [
      ["기획 · 연출", ["100011", "100012", "100013"]],
      ["촬영", ["100014"]],
      ["편집", ["100015", "100013"]],
    ],
    { "100011": "lead" },
  ),
  unit(
    "org-magazine",
    "org-content",
    "매거진팀",
    [
      ["편집", ["100016", "100017"]],
      ["디자인", ["100018"]],
    ],
    { "100016": "lead" },
  ),
  unit("org-office", "org-ceo", "경영지원팀", [["계약 · 정산", ["100019", "100020"]]], { "100019": "lead" }),
];

/**
 * Covers the states a leave can be in here. "wait1" has no approval yet, "wait2" carries ok1By
 * from the lead of the asker's team, and "ok" carries that and okBy from the CEO. The refused one
 * has okBy and a reason but no ok1By. A request to delete a granted leave sits in `change` with
 * its own status and approvals, while the leave itself stays "ok".
 */
const leavesOf = ({ workday, time }: Days): Seed<"leaves">[] => {
  const asked = (offset: number, staff: string) => ({ staff, by: staff, at: time(offset, "10:20") });
  return [
    {
      id: "leave-001",
      ...asked(-1, "100005"),
      kind: "연차",
      from: workday(9),
      to: workday(10),
      status: "wait1",
      note: "가족 여행",
    },
    {
      id: "leave-002",
      ...asked(-2, "100012"),
      kind: "반차",
      half: "pm",
      from: workday(4),
      to: workday(4),
      status: "wait1",
      note: "병원 진료",
    },
    {
      id: "leave-003",
      ...asked(-3, "100009"),
      kind: "연차",
      from: workday(6),
      to: workday(6),
      status: "wait2",
      note: "이사",
      ok1By: "100008",
      ok1At: time(-2, "14:05"),
    },
    {
      id: "leave-004",
      ...asked(-8, "100017"),
      kind: "연차",
      from: workday(0),
      to: workday(1),
      status: "ok",
      note: "휴식",
      ok1By: "100016",
      ok1At: time(-7, "11:00"),
      okBy: CEO,
      okAt: time(-6, "09:30"),
    },
    {
      id: "leave-005",
      ...asked(-12, "100006"),
      kind: "연차",
      from: workday(12),
      to: workday(14),
      status: "ok",
      note: "여행",
      ok1By: "100004",
      ok1At: time(-11, "11:00"),
      okBy: CEO,
      okAt: time(-10, "09:30"),
      change: {
        kind: "del",
        by: "100006",
        at: time(-1, "17:40"),
        why: "촬영 일정이 잡혀서요",
        status: "wait1",
      },
    },
    {
      id: "leave-006",
      ...asked(-15, "100013"),
      kind: "연차",
      from: workday(-3),
      to: workday(-3),
      status: "no",
      note: "개인 사정",
      okBy: "100011",
      okAt: time(-14, "16:00"),
      reject: "납품일이라 다른 날로 부탁해요",
    },
    {
      id: "leave-007",
      ...asked(-40, "100020"),
      kind: "공가",
      from: workday(-30),
      to: workday(-30),
      status: "ok",
      note: "예비군 훈련",
      ok1By: "100019",
      ok1At: time(-39, "10:00"),
      okBy: CEO,
      okAt: time(-38, "10:00"),
    },
    {
      id: "leave-008",
      ...asked(-5, "100014"),
      kind: "반차",
      half: "am",
      from: workday(-4),
      to: workday(-4),
      status: "ok",
      note: "은행 업무",
      ok1By: "100011",
      ok1At: time(-5, "11:00"),
      okBy: CEO,
      okAt: time(-5, "13:00"),
    },
    {
      id: "leave-009",
      ...asked(-1, "100018"),
      kind: "긴급 휴가",
      from: workday(-1),
      to: workday(-1),
      status: "ok",
      note: "몸살",
      ok1By: "100016",
      ok1At: time(-1, "08:40"),
      okBy: CEO,
      okAt: time(-1, "08:55"),
    },
    {
      id: "leave-010",
      ...asked(-20, "100010"),
      kind: "연차",
      from: workday(15),
      to: workday(15),
      status: "ok",
      note: "결혼식",
      ok1By: "100008",
      ok1At: time(-19, "10:00"),
      okBy: CEO,
      okAt: time(-18, "10:00"),
      change: {
        kind: "del",
        by: "100010",
        at: time(-2, "09:10"),
        why: "식이 다음 달로 미뤄졌어요",
        status: "wait2",
        ok1By: "100008",
        ok1At: time(-1, "10:10"),
      },
    },
  ];
};

/**
 * Makes one row per person and working day. The id joins staff number and day, so a day may occur
 * once per person.
 */
const schedulesOf = ({ monday }: Days): Seed<"schedules">[] =>
  PEOPLE.flatMap((staff, person) => {
    const isFree = staff === FREELANCER;
    // Every third person, counted from position 0, works from 09:00 to 18:00 and the others from
    // 10:00 to 19:00. The freelancer's hours are settled first, whatever their position.
    const hours = isFree
      ? { start: "13:00", end: "18:00" }
      : { start: person % 3 ? "10:00" : "09:00", end: person % 3 ? "19:00" : "18:00" };
    // The freelancer's rows are tied to the week of monday(0); the others carry null instead of a
    // week.
    const week = isFree ? monday(0) : null;
    return (isFree ? [0, 2, 4] : [0, 1, 2, 3, 4]).map((day) => ({
      id: `hours-${staff}-${day}`,
      staff,
      day,
      week,
      ...hours,
    }));
  });

/**
 * Covers the first 16 of PEOPLE; the last four have no presence row.
 */
const presenceOf = ({ day, time }: Days): Seed<"presence">[] =>
  PEOPLE.slice(0, 16).map((id, index) => {
    // Position 3 is in the field and position 5 is away within the first six. Later positions rely
    // on `at` for an index beyond the list.
    const state = at(["in", "in", "in", "field", "in", "away"] as const, index);
    // The hour is 8 or 9, so the literal leading zero holds, and the minutes run from 40 to at
    // most 58, so they stay two valid digits. Position 0 gives 08:40 and position 15 gives 09:55.
    const inAt = time(0, `0${8 + (index % 2)}:${40 + (index % 19)}`);
    return { id, state, day: day(0), at: inAt, inAt, outAt: null, log: [{ at: inAt, state: "in" }] };
  });

/** The staff of the example company with its org chart, working hours, leaves and who is in. */
export function fillPeople(company: Company, days: Days): void {
  // The joining date goes back the full years plus 20 to 319 days. That stays under another year,
  // so the years completed match the number in STAFF. For 100020, at index 19 with 1 year, 19 * 53
  // % 300 is 107, which gives 365 + 20 + 107 = 492 days ago.
  const staff = STAFF.map(([id, name, account, role, dept, perm, years], index): Seed<"staff"> => {
    const email = `${account}@${MAIL_DOMAIN}`;
    // One person has an explicit list of menus; null stands for everybody else.
    const menus = id === "100020" ? ["sched", "files", "guide", "roster", "contract"] : null;
    return {
      id,
      name,
      role,
      dept,
      perm,
      menus,
      color: at(COLORS, index),
      workEmail: email,
      googleEmail: email,
      emp: id === FREELANCER ? "part" : "full",
      joinDate: days.day(-365 * years - 20 - ((index * 53) % 300)),
      leaveAdj: id === "100004" ? 1.5 : 0,
    };
  });
  // Passes each joining date as the row's time, with the CEO as the one who made the entry.
  seed(company, "staff", staff, { at: ({ joinDate }) => joinDate, by: CEO });
  seed(company, "org", ORG);
  seed(company, "leaves", leavesOf(days), { at: (leave) => leave.at });
  seed(company, "schedules", schedulesOf(days));
  seed(company, "presence", presenceOf(days));
}

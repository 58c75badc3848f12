/*
 * Builds the working life of the example company and seeds it into six collections. `fillWork`
 * derives projects from the orders first, since the tasks point to them by id and take over their
 * brand and advertiser. The other builders need only the days, and the log of contacts also the
 * advertisers. Dates are offsets from today, so the mix of late, current and coming work moves
 * along with the calendar. Most variety comes from the position of a person or text in its list,
 * so reordering a list changes the result.
 */
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import type { Brand } from "./brands";
import { at, type Days, dice, numbered } from "./days";
import type { Order } from "./orders";
import { EDITORS, HEADS, MAKERS, OFFICE, PEOPLE, SCOUTS, SELLERS } from "./people";
import { finishedOf, projectsOf, type Titled } from "./projects";

/** What each team does: every second text goes with a project, the fourth is a meeting outside. */
const TEXTS: readonly (readonly [people: readonly string[], texts: readonly string[]])[] = [
  [HEADS, ["제안 방향 검토", "분기 목표 다듬기", "견적 승인", "협력사 미팅", "계약 조건 확인"]],
  [
    SELLERS,
    [
      "제안서 초안 보내기",
      "회신 없는 곳 다시 연락",
      "견적 다시 맞추기",
      "신규 광고주 미팅",
      "계약 조건 정리",
      "미팅 자료 준비",
    ],
  ],
  [
    SCOUTS,
    ["출연자 후보 추리기", "섭외 회신 정리", "출연 일정 확인", "새 출연자 미팅", "출연 계약서 보내기"],
  ],
  [
    MAKERS,
    ["대본 1차 쓰기", "장비 점검", "1차 편집본 올리기", "촬영 장소 답사", "자막 검수", "썸네일 시안 고르기"],
  ],
  [EDITORS, ["카드 구성안 짜기", "표지 시안 만들기", "아이템 사진 보정", "브랜드 취재"]],
  [OFFICE, ["세금계산서 발행", "비품 주문", "출연료 지급 확인", "세무 상담", "계약서 원본 정리"]],
];

const EVERYBODYS = ["주간 보고 쓰기", "다음 달 일정 정리"];

/** About eight tasks each: some late, some for today, some ahead and some done. */
function tasksOf(projects: readonly Titled[], { day, workday, time }: Days): Seed<"tasks">[] {
  // One `roll` serves all tasks. Some draws are skipped, such as the one for progress when a task
  // is done, so the number of draws differs from task to task.
  const roll = dice(21);
  const ofClients = projects.filter(({ crm, status }) => crm && status !== "done");
  const magazine = projects.filter(({ bm }) => bm === "magazine");
  // The first team in TEXTS that contains a person decides the texts, which puts HEADS before the
  // others. The two texts for everybody follow, so `index` counts through both: a seller gets 6 +
  // 2 = 8 tasks, an editor 4 + 2 = 6. Somebody in no team gets just the last two.
  const usual = PEOPLE.flatMap((id, person) =>
    (TEXTS.find(([people]) => people.includes(id))?.[1] ?? [])
      .concat(EVERYBODYS)
      .map((text, index): Seed<"tasks"> => {
        // Two days lie between one task and the next, and `person % 3` keeps colleagues from
        // sharing the same dates. For person 1 the first task has offset -3, the third 1 and the
        // eighth 11.
        const due = index * 2 - 4 + (person % 3);
        // The first two tasks have an offset of at most 2 - 4 + 2 = 0, so nothing is marked done
        // that is due ahead.
        const isDone = index < 2 && roll(3) > 0;
        // The check for EVERYBODYS matters for short lists: an editor's weekly report stands at
        // index 4, which is even, and would otherwise get a project.
        const hasProject = index % 2 === 0 && !EVERYBODYS.includes(text);
        const own = EDITORS.includes(id) ? magazine : ofClients;
        // Stays undefined for texts without a project, and `proj` and `crm` then become null. The
        // factor 3 gives neighbours different projects: person 2 asks for number 6 with the first
        // text, person 3 for number 9.
        const project = hasProject ? at(own, person * 3 + index) : undefined;
        // Goes by position alone: the fourth text of every team has to be an appointment. Putting
        // a text before it would turn another one into a meeting with a time of day.
        const isMeeting = index === 3;
        const other = at(PEOPLE, person + 3);
        // Creation lies six days before the due offset but never ahead of today: an offset of 1
        // gives -5, one of 11 gives 0. Progress of open tasks moves in steps of 25 and stays 0 for
        // meetings and whatever is due in more than two days. The fifth task is shared with a
        // colleague.
        return {
          id: `task-${id}-${index + 1}`,
          text: project?.brand ? `${project.brand} ${text}` : text,
          owner: id,
          by: id,
          owners: index === 4 && !EVERYBODYS.includes(text) ? [id, other] : [id],
          created: day(Math.min(0, due - 6)),
          start: workday(isMeeting ? due : due - 2),
          due: workday(due),
          done: isDone ? day(Math.min(0, due)) : null,
          prog: isDone ? 100 : roll(4) * (due > 2 || isMeeting ? 0 : 25),
          proj: project?.id ?? null,
          crm: project?.crm ?? null,
          prio: at(["normal", "normal", "high", "low", "urgent"] as const, roll(5)),
          time: isMeeting ? `1${roll(8)}:00` : null,
          kind: isMeeting ? "meet" : null,
          shared: true,
          subs:
            index === 2
              ? [
                  { t: "자료 모으기", done: true },
                  { t: "한 장으로 정리하기", done: false },
                  { t: "확인 받기", done: false },
                ]
              : [],
          memo: index === 0 ? "주간 회의 전에 끝내기" : "",
        };
      }),
  );
  const shoot: Seed<"tasks"> = {
    id: "task-shoot",
    text: "공동 촬영: 스튜디오 A",
    owner: "100011",
    owners: ["100011", "100012", "100014"],
    by: "100011",
    created: day(-5),
    start: workday(1),
    due: workday(1),
    time: "13:00",
    kind: "shoot",
    prio: "high",
  };
  const meeting: Seed<"tasks"> = {
    id: "task-meeting",
    text: "세일즈 주간 회의",
    owner: "100002",
    owners: ["100002", ...SELLERS],
    by: "100002",
    kind: "conf",
    created: day(-3),
    start: workday(0),
    due: workday(0),
    time: "11:00",
    minutes: { body: "이번 주 신규 제안 12곳, 계약 2건 진행 중", by: "100004", at: time(0, "11:40") },
  };
  // Sets both `private` and `shared: false`, whereas the usual tasks are shared, and names the
  // owner as the sole participant.
  const secret = (id: string, owner: string, text: string): Seed<"tasks"> => ({
    id,
    text,
    owner,
    owners: [owner],
    by: owner,
    private: true,
    shared: false,
    created: day(-2),
    start: workday(3),
    due: workday(3),
  });
  return [
    ...usual,
    shoot,
    meeting,
    secret("task-private-1", "100005", "건강검진 예약"),
    secret("task-private-2", "100001", "연봉 협의 준비"),
  ];
}

function requestsOf({ workday, time }: Days): Seed<"taskreqs">[] {
  // `index` drives the id, the due day and the age together: request 4 was asked four days ago and
  // is due at workday offset 5. `more` is spread last, so it can replace the waiting status with
  // an answer.
  const ask = (
    index: number,
    by: string,
    to: string,
    text: string,
    more: Partial<Seed<"taskreqs">> = {},
  ): Seed<"taskreqs"> => ({
    id: numbered("req", index),
    by,
    to,
    text,
    due: workday(index + 1),
    at: time(-index, "14:10"),
    status: "wait",
    ...more,
  });
  return [
    ask(0, "100005", "100012", "루담 대본 초안 먼저 볼 수 있을까요", {
      prio: "high",
      memo: "광고주 미팅 전에 필요해요",
    }),
    ask(1, "100004", "100009", "20대 여성 출연자 후보 세 명", { memo: "팔로워 5만 이상" }),
    ask(2, "100016", "100018", "다음 호 표지 시안 두 가지"),
    ask(3, "100002", "100005", "이번 분기 제안 현황 표로 정리"),
    ask(4, "100008", "100019", "출연료 지급일 확인", { status: "ok", okAt: time(-3, "16:00") }),
    ask(5, "100011", "100014", "예비 배터리 챙겨 주세요", { status: "no", reject: "이미 창고에 있어요" }),
  ];
}

function logOf(brands: readonly Brand[], { time }: Days): Seed<"acts">[] {
  const WORDS = [
    ["mail", "메일 발송", "첫 제안 메일을 보냈습니다"],
    ["call", "통화", "예산은 다음 달에 확정된다고 합니다"],
    ["meet", "미팅", "담당자 두 분과 제품 방향을 맞췄습니다"],
    ["memo", "메모", "경쟁 제품과 함께 나오는 건 피해 달라고 함"],
    ["deal", "협상", "2편 패키지로 견적을 다시 보내기로"],
  ] as const;
  const FIRST = ["memo", "메모", "홈페이지에서 제품과 담당자를 찾아봤습니다"] as const;
  // Most were spoken to lately; every twelfth waits for a call.
  const lastTalk = (index: number) => (index % 12 === 0 ? 16 + (index % 40) : index % 12);
  return brands.flatMap((brand, index) => {
    const isNew = brand.stage === "new";
    return Array.from({ length: isNew ? 1 : 1 + (index % 3) }, (_, step): Seed<"acts"> => {
      const [type, title, desc] = isNew ? FIRST : at(WORDS, index + step);
      // Step 0 is the latest contact and every further step lies four days earlier, so ids count
      // back in time. Advertiser 5 has three entries, 5, 9 and 13 days ago, at 15:30, 16:30 and
      // 17:30. Advertiser 12 was last spoken to 16 + 12 = 28 days ago.
      const when = time(-lastTalk(index) - step * 4, `1${(index + step) % 8}:30`);
      return {
        id: `act-${brand.id}-${step + 1}`,
        at: when,
        type,
        title,
        desc,
        crm: brand.id,
        by: brand.owner ?? null,
      };
    });
  });
}

function noticesOf({ time }: Days): Seed<"notes">[] {
  const WORDS = [
    ["업무 요청이 왔어요", "오늘 안에 확인해 주세요", "tasks"],
    ["프로젝트 마감이 사흘 남았어요", "진행률을 확인해 주세요", "sched"],
    ["회사 공지", "이번 달 경비는 금요일까지 올려 주세요", "dash"],
  ] as const;
  // Everybody gets the same three notices. Today's at 09:10 is unread, and the two from the days
  // before are read.
  return PEOPLE.flatMap((id) =>
    WORDS.map(([title, desc, go], index) => ({
      id: `note-${id}-${index + 1}`,
      to: id,
      title,
      desc,
      go,
      at: time(-index, `09:${10 + index}`),
      read: index > 0,
    })),
  );
}

function sketchesOf({ time }: Days): Seed<"sketches">[] {
  const TEXTS = [
    "가방 속 소지품 시리즈 — 직업별로",
    "촬영장 간식 바꾸기",
    "광고주가 좋아한 컷 모음집",
    "주말 특집은 물가에서",
  ];
  // Notes stand in columns 240 apart and alternate between two rows, with the rows swapped for
  // every second person. The second note of the first person is at x 320, y 250 with `r` 0.
  return ["100001", "100003", "100005", "100012"].flatMap((by, person) =>
    TEXTS.map((t, index) => ({
      id: `sketch-${by}-${index + 1}`,
      t,
      by,
      at: time(-index - person, "18:20"),
      x: 80 + index * 240,
      y: 90 + ((index + person) % 2) * 160,
      r: (index % 3) - 1,
    })),
  );
}

/** What people work on: projects, tasks, requests, the log of each advertiser, notices and notes. */
export function fillWork(
  company: Company,
  brands: readonly Brand[],
  orders: readonly Order[],
  days: Days,
): void {
  const projects = projectsOf(orders, days);
  const tasks = [...tasksOf(projects, days), ...finishedOf(orders, days)];
  seed(company, "projects", projects, { at: ({ start }) => start, by: "100002" });
  seed(company, "tasks", tasks, { at: ({ created }) => created });
  seed(company, "taskreqs", requestsOf(days));
  seed(company, "acts", logOf(brands, days));
  seed(company, "notes", noticesOf(days));
  seed(company, "sketches", sketchesOf(days));
}

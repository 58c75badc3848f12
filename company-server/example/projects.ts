/*
 * Turns orders into projects and the live ones into finished tasks, and adds two projects of the
 * company's own. Dates are day offsets from the order's upload, passed through workday. Projects
 * keep the ids of the order, its client and its proposal, and tasks point back through the same
 * project id. The two exported functions are independent, so a caller has to give both the same
 * orders for the links to hold.
 */
import type { Seed } from "../seed";
import type { Days } from "./days";
import type { Order } from "./orders";

/**
 * Makes sure the title is a string, whatever the seed type alone allows, so code that receives
 * these projects can use it directly.
 */
export type Titled = Seed<"projects"> & { title: string };

/** A project for each order of a client, from planned to done. */
const clientProjectsOf = (orders: readonly Order[], { workday, time }: Days): Titled[] =>
  orders.map(({ index, client, product, format, upload, status, maker, seller, project, proposal }) => {
    // Work starts 24 days before the upload. An upload 24 days ahead starts today and is still
    // "plan"; one 20 days ahead started at -4 and is "edit". Live orders are tested first and
    // become "done", and an order on hold is "plan" whatever its dates. Comments need a start in
    // the past: a start of -12 puts both of them at -9.
    const start = upload - 24;
    return {
      id: project,
      title: `${product} ${format.word}`,
      brand: client.brand,
      crm: client.id,
      bm: "vantu",
      channel: format.place,
      assignee: maker,
      pm: seller,
      status: status === "live" ? "done" : start >= 0 || status === "hold" ? "plan" : "edit",
      start: workday(start),
      due: workday(upload),
      fromProp: proposal,
      note: index % 3 ? "" : "브랜드 로고는 마지막 컷에만",
      comments:
        index % 4 === 0 && start < 0
          ? [
              {
                by: maker,
                text: "1차 편집본은 금요일 오전에 올릴게요",
                at: time(Math.min(-1, start + 3), "15:20"),
              },
              {
                by: seller,
                text: "광고주께 먼저 보여드리고 싶어요",
                at: time(Math.min(-1, start + 3), "16:05"),
              },
            ]
          : [],
    };
  });

/** What the company makes for itself. */
const ownProjectsOf = ({ workday }: Days): Titled[] => [
  {
    id: "proj-magazine",
    title: "매거진 다음 호",
    brand: "",
    bm: "magazine",
    channel: "mag-web",
    assignee: "100016",
    pm: "100003",
    status: "edit",
    start: workday(-8),
    due: workday(6),
  },
  {
    id: "proj-format",
    title: "새 숏폼 포맷 실험",
    brand: "",
    bm: "vantu",
    channel: "yt-shorts",
    assignee: "100012",
    pm: "100003",
    status: "plan",
    start: null,
    due: null,
  },
];

/** What had to be done for each video that is out. */
export const finishedOf = (orders: readonly Order[], { workday }: Days): Seed<"tasks">[] =>
  orders
    .filter(({ status }) => status === "live")
    .flatMap(({ client, project, maker, seller, upload }) =>
      (
        [
          ["대본 확정", maker, 20],
          ["촬영", maker, 14],
          ["최종본 올리기", seller, 1],
        ] as const
      ).map(([text, owner, before], index) => ({
        id: `task-${project}-${index + 1}`,
        text: `${client.brand} ${text}`,
        owner,
        owners: [owner],
        by: seller,
        created: workday(upload - before - 5),
        start: workday(upload - before - 2),
        due: workday(upload - before),
        done: workday(upload - before),
        prog: 100,
        proj: project,
        crm: client.id,
        kind: text === "촬영" ? "shoot" : null,
        shared: true,
      })),
    );

/**
 * Client projects come first, in the order of the orders, then the company's own, whose fixed ids
 * do not depend on any order.
 */
export const projectsOf = (orders: readonly Order[], days: Days): Titled[] => [
  ...clientProjectsOf(orders, days),
  ...ownProjectsOf(days),
];

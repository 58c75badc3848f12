/** What a record of the page cannot do without beside its id, kind by kind. */
export const NEEDED: Readonly<Record<string, object>> = {
  tasks: { created: "2026-08-11" },
  taskreqs: { to: "100001", at: "2026-08-11" },
  schedules: { staff: "100001", start: "09:00", end: "18:00" },
  leaves: { staff: "100001", kind: "연차", from: "2026-08-11", to: "2026-08-11", at: "2026-08-11" },
  notes: { to: "100001", at: "2026-08-11" },
  acts: { at: "2026-08-11", type: "memo" },
  sketches: { at: "2026-08-11" },
  presence: { at: "2026-08-11", day: "2026-08-11" },
  staff: { color: "#8e4ec6" },
  guides: { url: "https://docs.example.com/d" },
  publicLinks: { title: "소개", path: "/deck", group: "소개" },
  mails: { at: "2026-08-11" },
  inquiries: { at: "2026-08-11" },
};

import type { Seed } from "../company-server/seed";
import type { PageRecords } from "../contracts";

export const HARIN = "100001";
export const DOYUN = "100002";

/** The PM of a small company. */
export const harin: Seed<"staff"> = {
  id: HARIN,
  name: "윤하린",
  perm: "pm",
  workEmail: "harin@kovarin.example",
};
/** A member beside her. */
export const doyun: Seed<"staff"> = {
  id: DOYUN,
  name: "서도윤",
  perm: "member",
  workEmail: "doyun@kovarin.example",
};

export const THURSDAY = "2026-08-06";

/** Her task for that day. `more` says what is different. */
export const task = (id: string, text: string, more: Partial<PageRecords["tasks"]> = {}) => ({
  id,
  text,
  owner: HARIN,
  owners: [more.owner ?? HARIN],
  by: HARIN,
  created: "2026-08-03",
  shared: true,
  start: THURSDAY,
  due: THURSDAY,
  dueSetAt: "2026-08-06T00:00:00.000Z",
  ...more,
});

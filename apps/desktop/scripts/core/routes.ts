/** One key a screen. The address, the menus and the rights all go by it. */
export const ROUTES = [
  "dash",
  "tasks",
  "sketch",
  "sched",
  "capacity",
  "channels",
  "prop",
  "campaign",
  "script",
  "contract",
  "mag",
  "upload",
  "crm",
  "mail",
  "sms",
  "inf",
  "files",
  "guide",
  "staff",
  "master",
  "roster",
] as const;

export type Route = (typeof ROUTES)[number];

export const isRoute = (key: unknown): key is Route => ROUTES.includes(key as Route);

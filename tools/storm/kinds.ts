import type { Fields, Office, Page } from "../../tests/office";
import type { Chance } from "./chance";
import type { Witness } from "./witness";

export const PM = "100001";

/** The collections of the stories, with the fields that people write in. */
export const STORY_KINDS = {
  crm: ["memo", "contact"],
  projects: ["title", "note"],
  tasks: ["text", "memo"],
  files: ["name", "url"],
  influencers: ["name", "instagram", "note"],
  acts: ["title", "desc"],
  schedules: ["start", "end"],
  proposals: ["brand", "foot"],
} as const satisfies Record<string, readonly string[]>;
export type Name = keyof typeof STORY_KINDS;

interface List {
  field: string;
  item(text: string, by: string, at: string): unknown;
}

/** Lists within records. Their items are told apart by wording, by who wrote when, or by all they say. */
export const LISTS: Partial<Record<string, List>> = {
  tasks: { field: "subs", item: (t) => ({ t, done: false }) },
  projects: { field: "comments", item: (text, by, at) => ({ by, at, text }) },
  files: { field: "tags", item: (text) => text },
};
export const textOf = (item: unknown): string => {
  const { t, text } = Object(item) as { t?: string; text?: string };
  return t ?? text ?? String(item);
};

/** A value that the server refuses, and one that it takes. */
export const WRONG: Partial<Record<Name, readonly [field: string, wrong: unknown, right: unknown]>> = {
  crm: ["budget", -5, 5],
  tasks: ["prog", 500, 50],
};

/** What all seats of a story share. */
export interface Story {
  office: Office;
  chance: Chance;
  witness: Witness;
  names: readonly Name[];
  say(line: string): void;
  /** A number that was not given before. */
  number(): number;
  /** What was thrown away, each with its page. */
  removed: { name: Name; record: Fields; page: Page }[];
}
